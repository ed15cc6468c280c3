#pragma once
// Sound devices as rings of memory that a loudspeaker plays round and round, or a microphone
// fills. Who writes or reads follows the cursors, which move with the device. Where there is no
// device, a silent one stands in; its cursors follow the clock of the system. A device that
// is missing, or goes away while it is open, is taken up as soon as it is there.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform {

struct SoundFormat {
    int rate = 44100;
    int bits = 16; ///< 8: unsigned, 16: signed
    int channels = 2;
    size_t frameSize() const { return size_t(channels) * size_t(bits) / 8; }
    size_t bytesPerSecond() const { return frameSize() * size_t(rate); }
};

enum class SoundDirection { Play, Capture };

/// How much sound the device takes at once, and so holds in hand against a busy machine.
enum class SoundReserve {
    Short, ///< about 10 ms, for sound that is passed on as it arrives
    Ample, ///< 80 ms, at most a quarter of the ring: for music and speech that are written ahead
};

/// Names of the devices that are there; empty when there is none. The first is not always the
/// default one, which has no name of its own here: an empty name opens it.
std::vector<std::string> soundDevices(SoundDirection direction);
/// While sound is played to a device that has gone away or never came. Microphones do not count.
bool isSoundDeviceLost();

class SoundLoop {
public:
    SoundLoop();
    ~SoundLoop();
    SoundLoop(const SoundLoop&) = delete;
    SoundLoop& operator=(const SoundLoop&) = delete;

    /// `size` is rounded up to whole frames. The ring is filled with silence and stands still.
    /// False for a format that no device knows; a missing device is no failure.
    bool open(SoundDirection direction, const std::string& device, const SoundFormat& format,
              size_t size, SoundReserve reserve = SoundReserve::Short);
    void close();
    bool isOpen() const;
    /// True when nothing can be heard.
    bool isSilent() const;
    size_t size() const;

    /// From the start of the ring on.
    void start();
    void stop();
    bool isRunning() const;

    /// Offset of the byte that is played or recorded now; all before it is done with.
    size_t cursor() const;
    /// Play: from here on it is safe to write, what lies between has left for the device. Capture:
    /// the same as `cursor`.
    size_t safeCursor() const;

    /// Both wrap at the end of the ring; at most its size. From any thread.
    void write(size_t offset, std::span<const uint8_t> bytes);
    void read(size_t offset, std::span<uint8_t> bytes) const;

private:
    struct State;
    std::unique_ptr<State> state_;
};

} // namespace platform
