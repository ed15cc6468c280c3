#include "player/speech/wavefiles.h"

namespace RSSWAVEFILES1 {

bool WAVEFILES::Start(const WSTRING& text, const VOICE_PARAMS& params, const WSTRING& engine) {
    Cancel();
    order_ = {engine, params, folder_, prefix_};
    text_ = text;
    paths_.clear();
    cancel_ = false;
    return THREAD_thread1::Start();
}

void WAVEFILES::Cancel() {
    cancel_ = true;
    Wait();
}

WSTRING WAVEFILES::GetFilePath(int index) const {
    return index >= 0 && index < GetFileCount() ? paths_[size_t(index)] : WSTRING();
}

void WAVEFILES::Run() {
    SPEECH_VOICES voices; // they belong to the thread that made them
    paths_ = writeSpokenPieces(voices, order_, text_, cancel_);
}

} // namespace RSSWAVEFILES1
