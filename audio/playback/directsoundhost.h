#pragma once
// The heart beat of all sound: a loop of equal blocks on the loudspeaker, another one on the
// microphone, and one call for each block that has been played.

#include "audio/playback/sample_block.h"
#include "audio/playback/sound_lists.h"
#include "base/thread.h"
#include "platform/core/types.h"
#include "platform/media/sound_device.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

/// One block of samples as the device has them.
using BLOCK_CALLBACK = void (*)(void* data, uint32_t bytes, void* context);
/// One array a channel, each of `frames` samples. `in` is null without a microphone, `out` without
/// playback channels. `out` holds what it held before.
using AUDIO_CALLBACK = void (*)(float** in, float** out, int frames, void* context);

/// One direction. Its thread hands on every block that the device has left.
class DirectSoundDevice : protected THREAD_thread1 {
public:
    ~DirectSoundDevice() override { Close(); }

    /// The default device comes first; where there is none, it is a silent one.
    void Enumerate();
    int32_t GetDeviceCount() const { return int32_t(devices_.size()); }
    int32_t GetDefaultDevice() const { return devices_.empty() ? -1 : 0; }
    WSTRING GetDeviceDescription(int32_t index) const;

    /// -1 is the default device. The loop is silent at first.
    bool Open(int32_t device, const platform::SoundFormat& format, uint32_t blockBytes,
              uint32_t blockCount, BLOCK_CALLBACK callback, void* context);
    bool StartThread();
    void StopThread();
    void Close();
    bool IsOpen() const { return loop_.isOpen(); }

protected:
    explicit DirectSoundDevice(platform::SoundDirection direction) : direction_(direction) {}

    platform::SoundFormat format_;
    uint32_t blockBytes_ = 0, blockCount_ = 0;
    std::atomic<double> fillTimeMs_ = 0;

private:
    void Run() override;
    void handle(uint32_t block);

    const platform::SoundDirection direction_;
    SOUND_DEVICE_LIST devices_;
    platform::SoundLoop loop_;
    std::vector<uint8_t> block_;
    BLOCK_CALLBACK callback_ = nullptr;
    void* context_ = nullptr;
    std::atomic<bool> stop_ = false;
};

class DSOUND_PLAYBACK : public DirectSoundDevice {
public:
    DSOUND_PLAYBACK() : DirectSoundDevice(platform::SoundDirection::Play) {}

    /// How long the last block took to fill.
    double GetFillTimeMs() const { return fillTimeMs_; }
    /// The same in percent of the time that it plays.
    double GetCpuLoad() const;

    // Formats to choose from; no device is asked.
    static PCM_FORMAT_LIST ListFormats();
    static PCM_FORMAT_LIST ListFormatsWide();
};

class DSOUND_CAPTURE : public DirectSoundDevice {
public:
    DSOUND_CAPTURE() : DirectSoundDevice(platform::SoundDirection::Capture) {}

    static PCM_FORMAT_LIST ListFormats();
};

/// Plays and records on the default devices. Controlled by one thread.
class DIRECTSOUNDHOST {
public:
    enum class Microphone {
        Always,
        OnDemand, ///< its device stays free, and the input silent, until `SetCapturing`
    };

    ~DIRECTSOUNDHOST() { Close(); }

    /// Without capture channels there is no microphone. `window` is the one that plays.
    bool Open(HWND window, int captureChannels, int playbackChannels, int bits, int rate,
              int blockCount, int blockFrames, Microphone microphone = Microphone::Always);
    /// Before `Start`. The call comes on the thread that plays, which must not wait for anybody.
    void SetCallback(AUDIO_CALLBACK callback, void* context);
    bool Start();
    void Stop();
    void Close();
    /// For `OnDemand`: takes the microphone's device, or gives it back. Returns at once.
    void SetCapturing(bool on);

    const DSOUND_PLAYBACK& GetPlayback() const { return playback_; }

private:
    struct Channels {
        std::vector<FLOAT_BUFFER> buffers;
        std::vector<float*> pointers;
        void resize(int count, int frames);
        float** get() { return pointers.empty() ? nullptr : pointers.data(); }
    };

    bool open(DirectSoundDevice& device, int channels, BLOCK_CALLBACK callback);
    bool openCapture();
    void followDemand(std::stop_token stop);
    void onPlayed(uint8_t* block);
    void onCaptured(const uint8_t* block);

    DSOUND_PLAYBACK playback_;
    DSOUND_CAPTURE capture_;
    int blockFrames_ = 0, blockCount_ = 0, bits_ = 0, rate_ = 0;
    Microphone microphone_ = Microphone::Always;
    Channels input_, output_, captured_;
    std::mutex mutex_; // guards the next three
    std::vector<SAMPLE_BLOCK> rings_;
    bool hasCaptured_ = false; ///< since the microphone was opened
    bool wantsCapture_ = false;
    std::condition_variable_any demandChanged_;
    std::jthread switcher_;
    AUDIO_CALLBACK callback_ = nullptr;
    void* context_ = nullptr;
};
