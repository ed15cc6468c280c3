#include "audio/playback/directsoundhost.h"

#include "audio/pcm/conversion.h"
#include "platform/text/unicode.h"

#include <chrono>
#include <thread>
#include <utility>

namespace {

constexpr std::chrono::milliseconds kPoll(10);
/// The sound of the microphone comes so many blocks late, which bridges two devices with clocks of
/// their own; the rings keep some more.
constexpr int kLatencyBlocks = 2, kSpareBlocks = 10;

PCM_FORMAT_LIST formats(std::initializer_list<uint32_t> rates) {
    PCM_FORMAT_LIST list;
    for (const uint32_t rate : rates)
        for (const uint32_t bits : {8, 16})
            for (const uint32_t channels : {1, 2})
                list.push_back({rate, bits, channels});
    return list;
}

} // namespace

void DirectSoundDevice::Enumerate() {
    devices_.SetCount(0);
    devices_.Append();
    for (const std::string& name : platform::soundDevices(direction_)) {
        const WSTRING text = platform::toWide(name);
        devices_[size_t(devices_.Append())] = {text, text};
    }
}

WSTRING DirectSoundDevice::GetDeviceDescription(int32_t index) const {
    return index >= 0 && index < GetDeviceCount() ? devices_[size_t(index)].description : WSTRING();
}

bool DirectSoundDevice::Open(int32_t device, const platform::SoundFormat& format,
                             uint32_t blockBytes, uint32_t blockCount, BLOCK_CALLBACK callback,
                             void* context) {
    Close();
    const std::string name = device > 0 && device < GetDeviceCount()
                                 ? platform::toUtf8(devices_[size_t(device)].module.view())
                                 : std::string();
    const auto reserve = direction_ == platform::SoundDirection::Play
                             ? platform::SoundReserve::Ample
                             : platform::SoundReserve::Short;
    if (!loop_.open(direction_, name, format, size_t(blockBytes) * blockCount, reserve))
        return false;
    format_ = format;
    blockBytes_ = blockBytes;
    blockCount_ = blockCount;
    callback_ = callback;
    context_ = context;
    block_.assign(blockBytes, 0);
    return true;
}

bool DirectSoundDevice::StartThread() {
    if (!loop_.isOpen() || !IsFinished())
        return false;
    stop_ = false;
    loop_.start();
    return Start();
}

void DirectSoundDevice::StopThread() {
    stop_ = true;
    Wait();
    loop_.stop();
}

void DirectSoundDevice::Close() {
    StopThread();
    loop_.close();
}

void DirectSoundDevice::Run() {
    bool hasBegun = false;
    for (uint32_t next = 0; !stop_;) {
        std::this_thread::sleep_for(kPoll);
        const size_t cursor = loop_.cursor();
        hasBegun = hasBegun || cursor > blockBytes_;
        while (hasBegun && next != cursor / blockBytes_ && !stop_) {
            handle(next);
            next = (next + 1) % blockCount_;
        }
    }
}

void DirectSoundDevice::handle(uint32_t block) {
    if (!callback_)
        return;
    PERF_STOPWATCH watch;
    watch.Start();
    const size_t offset = size_t(block) * blockBytes_;
    if (direction_ == platform::SoundDirection::Capture)
        loop_.read(offset, block_);
    callback_(block_.data(), blockBytes_, context_);
    if (direction_ == platform::SoundDirection::Play)
        loop_.write(offset, block_);
    watch.Stop();
    fillTimeMs_ = watch.GetElapsedMs();
}

double DSOUND_PLAYBACK::GetCpuLoad() const {
    if (blockBytes_ == 0)
        return 0;
    const double frames = double(blockBytes_) / double(format_.frameSize());
    return fillTimeMs_ * 100 / (frames / format_.rate * 1000);
}

PCM_FORMAT_LIST DSOUND_PLAYBACK::ListFormats() {
    return formats({22050, 44100, 48000, 96000});
}

PCM_FORMAT_LIST DSOUND_PLAYBACK::ListFormatsWide() {
    return formats({8000, 11025, 16000, 22050, 44100, 48000, 96000});
}

PCM_FORMAT_LIST DSOUND_CAPTURE::ListFormats() {
    PCM_FORMAT_LIST list = formats({22050, 44100, 48000, 96000});
    for (size_t i = 0; i < 8; i += 4) // the lower two rates have their own order
        std::swap(list[i + 1], list[i + 2]);
    return list;
}

void DIRECTSOUNDHOST::Channels::resize(int count, int frames) {
    buffers.assign(size_t(count), FLOAT_BUFFER(size_t(frames)));
    pointers.clear();
    for (FLOAT_BUFFER& buffer : buffers)
        pointers.push_back(buffer.data());
}

bool DIRECTSOUNDHOST::Open(HWND, int captureChannels, int playbackChannels, int bits, int rate,
                           int blockCount, int blockFrames, Microphone microphone) {
    Close();
    capture_.Enumerate();
    playback_.Enumerate();
    if (blockFrames < 1 || blockCount < 1 || playbackChannels < 0 || captureChannels < 0)
        return false;
    blockFrames_ = blockFrames;
    blockCount_ = blockCount;
    bits_ = bits;
    rate_ = rate;
    microphone_ = microphone;
    input_.resize(captureChannels, blockFrames);
    captured_.resize(captureChannels, blockFrames);
    output_.resize(playbackChannels, blockFrames);
    rings_.assign(size_t(captureChannels),
                  SAMPLE_BLOCK((kLatencyBlocks + kSpareBlocks) * blockFrames));
    hasCaptured_ = false;

    const bool isOpen =
        open(playback_, playbackChannels,
             [](void* block, uint32_t, void* self) {
                 static_cast<DIRECTSOUNDHOST*>(self)->onPlayed(static_cast<uint8_t*>(block));
             }) &&
        (captureChannels == 0 || microphone == Microphone::OnDemand || openCapture());
    if (!isOpen)
        Close();
    return isOpen;
}

bool DIRECTSOUNDHOST::open(DirectSoundDevice& device, int channels, BLOCK_CALLBACK callback) {
    const platform::SoundFormat format{rate_, bits_, channels};
    return device.Open(device.GetDefaultDevice(), format,
                       uint32_t(format.frameSize() * size_t(blockFrames_)), uint32_t(blockCount_),
                       callback, this);
}

bool DIRECTSOUNDHOST::openCapture() {
    return open(capture_, int(rings_.size()), [](void* block, uint32_t, void* self) {
        static_cast<DIRECTSOUNDHOST*>(self)->onCaptured(static_cast<const uint8_t*>(block));
    });
}

void DIRECTSOUNDHOST::SetCallback(AUDIO_CALLBACK callback, void* context) {
    callback_ = callback;
    context_ = context;
}

bool DIRECTSOUNDHOST::Start() {
    if (!playback_.StartThread())
        return false;
    if (microphone_ == Microphone::Always)
        return !capture_.IsOpen() || capture_.StartThread();
    switcher_ = std::jthread([this](std::stop_token stop) { followDemand(stop); });
    return true;
}

void DIRECTSOUNDHOST::Stop() {
    switcher_ = {};
    capture_.StopThread();
    playback_.StopThread();
}

void DIRECTSOUNDHOST::Close() {
    switcher_ = {};
    capture_.Close();
    playback_.Close();
}

void DIRECTSOUNDHOST::SetCapturing(bool on) {
    const std::lock_guard lock(mutex_);
    wantsCapture_ = on;
    demandChanged_.notify_one();
}

/// On a thread of its own: opening waits for the sound server, and closing for the microphone's
/// next sound, which a suspended one never brings.
void DIRECTSOUNDHOST::followDemand(std::stop_token stop) {
    const auto waitFor = [&](bool wanted) {
        std::unique_lock lock(mutex_);
        demandChanged_.wait(lock, stop, [&] { return wantsCapture_ == wanted; });
        return !stop.stop_requested();
    };
    while (waitFor(true)) {
        if (openCapture())
            capture_.StartThread();
        waitFor(false);
        capture_.StopThread();
        {
            const std::lock_guard lock(mutex_);
            hasCaptured_ = false;
        }
        capture_.Close();
    }
}

void DIRECTSOUNDHOST::onPlayed(uint8_t* block) {
    {
        const std::lock_guard lock(mutex_);
        // Both channels or none; without new sound the last one is heard again.
        for (size_t i = 0; i < rings_.size(); ++i)
            if (!hasCaptured_)
                std::fill_n(input_.pointers[i], blockFrames_, 0.0f);
            else if (!rings_[i].Read(input_.pointers[i], blockFrames_))
                break;
    }
    if (callback_)
        callback_(input_.get(), output_.get(), blockFrames_, context_);

    const std::vector<float*>& out = output_.pointers;
    auto* words = reinterpret_cast<int16_t*>(block);
    if (out.size() == 2 && bits_ == 16)
        FloatToStereoS16Clip(words, out[0], out[1], blockFrames_);
    else if (out.size() == 2)
        FloatToStereoU8Clip(block, out[0], out[1], blockFrames_);
    else if (bits_ == 16)
        FloatToS16Saturate(words, out[0], blockFrames_);
    else
        FloatToU8Clip(block, out[0], blockFrames_);
}

void DIRECTSOUNDHOST::onCaptured(const uint8_t* block) {
    const std::lock_guard lock(mutex_);
    const std::vector<float*>& to = captured_.pointers;
    const auto* words = reinterpret_cast<const int16_t*>(block);
    if (to.size() == 2 && bits_ == 16)
        StereoS16ToFloat(to[0], to[1], words, blockFrames_);
    else if (to.size() == 2)
        StereoU8ToFloat(to[0], to[1], block, blockFrames_);
    else if (bits_ == 16)
        S16ToFloat(to[0], words, blockFrames_);
    else
        U8ToFloat(to[0], block, blockFrames_);
    // The lead is counted from the first block, since a microphone takes its time to wake up.
    if (!std::exchange(hasCaptured_, true))
        for (SAMPLE_BLOCK& ring : rings_)
            ring.Reset((kLatencyBlocks - 1) * blockFrames_, (kSpareBlocks + 1) * blockFrames_);
    for (size_t i = 0; i < rings_.size(); ++i)
        rings_[i].Write(to[i], blockFrames_);
}
