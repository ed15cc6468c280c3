#pragma once
// Where sound comes from: a file, a stream or a disc.

#include <cstdint>

namespace platform {

/// Gives 16-bit stereo, left before right. One thread reads and seeks; `interrupt` may come from
/// any other.
class SoundSource {
public:
    virtual ~SoundSource() = default;

    virtual int rate() const = 0;
    /// Up to `max` frames; 0 at the end. Waits for a source that is slow.
    virtual int read(int16_t* frames, int max) = 0;
    /// The next read goes on from there.
    virtual bool seek(double seconds) = 0;
    /// While it is set, a running read or seek ends at once, and so does every new one.
    virtual void interrupt(bool isSet) = 0;

    /// Seconds; 0 when it is not known, as for a radio station.
    virtual double duration() const = 0;
    virtual bool canSeek() const = 0;
};

} // namespace platform
