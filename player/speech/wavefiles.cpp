#include "player/speech/wavefiles.h"

#include "base/folders.h"

#include <utility>

namespace RSSWAVEFILES1 {

bool WAVEFILES::Start(const WSTRING& text, const VOICE_PARAMS& params, const WSTRING& engine) {
    Cancel();
    order_ = {engine, params, folder_, prefix_};
    text_ = text;
    cancel_ = false;
    return THREAD_thread1::Start();
}

void WAVEFILES::Cancel() {
    cancel_ = true;
    Wait();
    for (const WSTRING& path : std::exchange(paths_, {}))
        RemoveFile(path);
}

int WAVEFILES::GetFileCount() const {
    const std::lock_guard lock(mutex_);
    return int(paths_.size());
}

WSTRING WAVEFILES::GetFilePath(int index) const {
    const std::lock_guard lock(mutex_);
    return index >= 0 && size_t(index) < paths_.size() ? paths_[size_t(index)] : WSTRING();
}

void WAVEFILES::Run() {
    SPEECH_VOICES voices; // they belong to the thread that made them
    writeSpokenPieces(voices, order_, text_, cancel_, [&](const WSTRING& path) {
        const std::lock_guard lock(mutex_);
        paths_.push_back(path);
    });
}

} // namespace RSSWAVEFILES1
