#pragma once

#include "base/thread.h"
#include "player/speech/spoken_pieces.h"

namespace RSSWAVEFILES1 {

/// A worker that turns one text into wave files, piece by piece. Its owner plays them.
class WAVEFILES : private THREAD_thread1 {
public:
    WAVEFILES() : prefix_(u"rss") {}
    explicit WAVEFILES(const WSTRING& folder) : folder_(folder) {}
    ~WAVEFILES() override { Cancel(); }

    /// Both count from the next `Start` on. The folder has to exist.
    void SetFolder(const WSTRING& folder) { folder_ = folder; }
    void SetPrefix(const WSTRING& prefix) { prefix_ = prefix; }

    /// Cancels a run that is still going. Files of earlier runs are overwritten, never deleted.
    bool Start(const WSTRING& text, const VOICE_PARAMS& params, const WSTRING& engine);
    using THREAD_thread1::IsFinished;
    /// Waits for the piece that is being spoken.
    void Cancel();

    /// The files of the last run, in order, once it has finished; none until then.
    int GetFileCount() const { return IsFinished() ? int(paths_.size()) : 0; }
    /// Empty for a bad index.
    WSTRING GetFilePath(int index) const;

private:
    void Run() override;

    WSTRING folder_, prefix_;
    // The worker's while it runs.
    PieceOrder order_;
    WSTRING text_;
    STRINGLIST paths_;
    std::atomic<bool> cancel_ = false;
};

} // namespace RSSWAVEFILES1
