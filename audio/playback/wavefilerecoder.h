#pragma once

#include "base/wstring.h"

#include <cstdint>
#include <memory>
#include <mutex>

namespace WAVEFILERECODER1 {

/// Records sound into a WAVE file. The thread that plays only leaves its sound here; another one
/// writes it, and is left alone with a disk that does not answer.
class WAVEFILERECODER {
public:
    ~WAVEFILERECODER() { Stop(); }

    /// `frameLimit` ends the recording; -1 for none. `ringFrames` is how far the disk may fall
    /// behind before sound is lost.
    bool Start(const WSTRING& path, int channels, int bits, int rate, int frameLimit,
               int ringFrames);
    /// Does nothing while no recording runs. Channels that are missing, or all of them where `in`
    /// is null, are silent.
    void Feed(const float* const* in, int channels, int frames);
    /// What was fed so far still gets into the file; without any there is none. False when some of
    /// it could not be written.
    bool Stop();

    uint32_t GetRecordedFrames() const;
    /// True when the recording is complete, or has failed. `fraction` is of the limit, 0 without
    /// one.
    bool GetProgress(double* fraction) const;

private:
    struct Recording;

    std::mutex mutex_;                     ///< between the thread that plays and a start
    std::shared_ptr<Recording> recording_; ///< the last one; its writer has a share
};

} // namespace WAVEFILERECODER1
