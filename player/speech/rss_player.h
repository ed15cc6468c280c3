#pragma once

#include "audio/playback/wavefileplayer.h"
#include "base/array.h"
#include "base/thread.h"
#include "player/speech/spoken_pieces.h"

namespace RSSPLAYER1 {

/// Reads a list of texts aloud into a mix: a worker turns each text into wave files, the next one
/// while one is heard, and the sound thread takes their samples.
class RSS_PLAYER : private THREAD_thread1 {
public:
    ~RSS_PLAYER() override { Stop(); }

    /// Where the wave files go, from the next `Start` on. The folder has to exist.
    void SetFolder(const WSTRING& folder) { folder_ = folder; }
    void SetFolderAndRate(const WSTRING& folder, uint32_t outputRate);

    /// Stops what is being read. A name that no preset has stands for the default voice.
    bool Start(const STRINGLIST& texts, const WSTRING& presetName, const VOICE_PARAMS& params);
    bool IsPlaying() const { return !IsFinished(); }
    /// Waits for the piece that is being turned into sound, at most.
    void Stop();
    bool IsStopRequested() const { return stop_; }

    /// For the sound thread, which it never keeps waiting: adds the next `frames` to both channels.
    /// True when no file is left to play just now.
    bool Read(float* const* out, int frames) { return player_.Read(out, frames); }

private:
    void Run() override;
    void awaitEndOfPiece();

    WSTRING folder_;
    WAVEFILEPLAYER1::WAVEFILEPLAYER player_;
    // The worker's while it runs.
    STRINGLIST texts_;
    PieceOrder order_;
    std::atomic<bool> stop_ = false;
};

} // namespace RSSPLAYER1
