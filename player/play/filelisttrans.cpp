#include "player/play/filelisttrans.h"

#include "player/play/play_texts.h"

namespace FILELISTTRANS2 {

void FILELIST_TRANS::Play(const STRINGLIST& paths) {
    paths_ = paths;
    post(EV_START);
}

void FILELIST_TRANS::Step() {
    file_.Step();
    post(EV_STEP);
}

WSTRING FILELIST_TRANS::GetTitle() const {
    return GetMessageText(kTextFileListPrefix).Concat(file_.GetTitle());
}

void FILELIST_TRANS::OnStep() {
    if (file_.IsIdle())
        playAt(loops_ && !has(current_ + 1) ? 0 : current_ + 1);
}

void FILELIST_TRANS::playAt(int index) {
    if (!has(index))
        return post(EV_FINISHED);
    current_ = index;
    file_.Play(FILETRANS2::MakeFileItem(paths_[size_t(index)]));
}

void FILELIST_TRANS::skipTo(int index) {
    if (!has(index))
        return;
    file_.Stop();
    playAt(index);
}

} // namespace FILELISTTRANS2
