#include "player/play/recodetrans.h"

#include "player/play/play_texts.h"
#include "player/sound/streamctrl.h"

namespace RECODETRANS2 {

void RECODE_TRANS::Start(const char16_t* path) {
    path_ = path;
    post(EV_START);
}

WSTRING RECODE_TRANS::GetTitle() const {
    return IsIdle() ? kNoTitle : GetMessageText(kTextRecording);
}

void RECODE_TRANS::OnStart() {
    postIf(!stream_->StartRecording(path_), EV_FINISHED);
}

void RECODE_TRANS::OnStep() {
    double progress = 0;
    postIf(stream_->CheckRecordingLimit(&progress), EV_FINISHED);
}

void RECODE_TRANS::OnStop() {
    stream_->StopRecording();
}

} // namespace RECODETRANS2
