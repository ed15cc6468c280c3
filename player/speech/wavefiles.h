#pragma once

#include "base/array.h"
#include "base/thread.h"
#include "player/speech/spoken_pieces.h"

#include <mutex>

namespace RSSWAVEFILES1 {

/// A worker that turns one text into wave files, piece by piece. Its owner plays them, and can
/// begin with the first one at once.
class WAVEFILES : private THREAD_thread1 {
public:
    WAVEFILES() : prefix_(u"rss") {}
    explicit WAVEFILES(const WSTRING& folder) : folder_(folder) {}
    ~WAVEFILES() override { Cancel(); }

    /// Both count from the next `Start` on. The folder has to exist.
    void SetFolder(const WSTRING& folder) { folder_ = folder; }
    void SetPrefix(const WSTRING& prefix) { prefix_ = prefix; }

    /// Cancels the run before it.
    bool Start(const WSTRING& text, const VOICE_PARAMS& params, const WSTRING& engine);
    using THREAD_thread1::IsFinished;
    /// Waits for the piece that is being spoken, and deletes the files of the run.
    void Cancel();

    /// Those that are written so far. No more come when it had finished before.
    int GetFileCount() const;
    /// In order. Empty for a bad index.
    WSTRING GetFilePath(int index) const;

private:
    void Run() override;

    WSTRING folder_, prefix_;
    // The worker's while it runs.
    PieceOrder order_;
    WSTRING text_;
    std::atomic<bool> cancel_ = false;

    mutable std::mutex mutex_;
    STRINGLIST paths_;
};

} // namespace RSSWAVEFILES1
