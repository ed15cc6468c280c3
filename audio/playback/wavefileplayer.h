#pragma once

#include "audio/pcm/resampler_channel.h"
#include "audio/pcm/wavefilereader.h"
#include "base/lock.h"

#include <array>
#include <atomic>

namespace WAVEFILEPLAYER1 {

/// Adds the sound of one WAVE file to a mix. It closes the file at its end, by which its owner
/// learns that it is over.
class WAVEFILEPLAYER {
public:
    virtual ~WAVEFILEPLAYER() = default;

    /// Counts from the next `Open` on.
    void SetOutputRate(uint32_t hz) { outputRate_ = hz; }
    void Reset() {}
    /// Takes the place of what is playing, also when it fails.
    bool Open(const WSTRING& path);
    void Close();
    bool IsOpen() const { return isOpen_; }

    /// For the thread that plays: adds the next `frames` to both channels, and never waits for a
    /// file that is being opened. True when nothing is left to play.
    bool Read(float* const* out, int frames);
    static void FillSilence(float* const* out, int frames);

private:
    static constexpr int kChunk = 1024; ///< frames

    bool readResampled(float* const* out, int frames);

    EVENTOBJ file_; ///< held while the file changes or is read
    WAVEFILEREADER reader_;
    std::atomic<bool> isOpen_ = false;
    std::array<RESAMPLER_CHANNEL, 2> resamplers_;
    std::vector<FLOAT_BUFFER> source_; ///< one for each channel of the file
    std::atomic<uint32_t> outputRate_ = 44100;
};

} // namespace WAVEFILEPLAYER1
