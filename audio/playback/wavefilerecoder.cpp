#include "audio/playback/wavefilerecoder.h"

#include "audio/pcm/wavefilewriter.h"
#include "audio/playback/sample_block.h"
#include "base/aside.h"
#include "base/folders.h"

#include <atomic>
#include <chrono>
#include <future>
#include <thread>

namespace WAVEFILERECODER1 {
namespace {

constexpr int kChunk = 1024; ///< frames
constexpr std::chrono::milliseconds kIdle(40), kPatience(1000);

} // namespace

struct WAVEFILERECODER::Recording {
    void feed(const float* const* in, int channels, int frames);
    void write(const WSTRING& path, int channels, int rate, int bits);
    void writeSound();
    int takeChunk();

    WAVEFILEWRITER writer;
    std::vector<FLOAT_BUFFER> chunk;
    int frameLimit = -1;
    std::atomic<uint32_t> written = 0;
    std::atomic<bool> isStopped = false, hasFailed = false;
    std::promise<void> opening, writing;
    std::future<void> hasOpened = opening.get_future(), hasEnded = writing.get_future();

    std::mutex mutex; // guards what follows
    std::vector<SAMPLE_BLOCK> rings;
};

bool WAVEFILERECODER::Start(const WSTRING& path, int channels, int bits, int rate, int frameLimit,
                            int ringFrames) {
    Stop();
    {
        const std::lock_guard lock(mutex_);
        recording_.reset();
    }
    if (ringFrames < 1 || channels < 1)
        return false;
    const auto recording = std::make_shared<Recording>();
    recording->frameLimit = frameLimit;
    recording->chunk.assign(size_t(channels), FLOAT_BUFFER(kChunk));
    recording->rings.assign(size_t(channels), SAMPLE_BLOCK(ringFrames));
    if (!runAside([=] { recording->write(path, channels, rate, bits); }))
        return false;
    recording->hasOpened.wait_for(kPatience);
    if (recording->hasFailed)
        return false;
    const std::lock_guard lock(mutex_);
    recording_ = recording;
    return true;
}

void WAVEFILERECODER::Feed(const float* const* in, int channels, int frames) {
    const std::lock_guard lock(mutex_);
    if (recording_ && !recording_->isStopped && frames > 0)
        recording_->feed(in, channels, frames);
}

bool WAVEFILERECODER::Stop() {
    if (!recording_)
        return true;
    recording_->isStopped = true;
    const auto isWriting = [this] {
        return recording_->hasEnded.wait_for(kPatience) != std::future_status::ready;
    };
    for (uint32_t before = GetRecordedFrames(); isWriting() && GetRecordedFrames() != before;)
        before = GetRecordedFrames(); // it is only slow
    return !recording_->hasFailed;
}

uint32_t WAVEFILERECODER::GetRecordedFrames() const {
    return recording_ ? recording_->written.load() : 0;
}

bool WAVEFILERECODER::GetProgress(double* fraction) const {
    *fraction = 0;
    if (!recording_)
        return false;
    const double limit = recording_->frameLimit, written = recording_->written;
    if (limit > 0)
        *fraction = written / limit;
    return recording_->hasFailed || (limit >= 0 && written >= limit);
}

void WAVEFILERECODER::Recording::feed(const float* const* in, int channels, int frames) {
    const std::lock_guard lock(mutex);
    for (size_t i = 0; i < rings.size(); ++i) {
        if (in && int(i) < channels)
            rings[i].Write(in[i], frames);
        else
            rings[i].WriteSilence(frames);
    }
}

void WAVEFILERECODER::Recording::write(const WSTRING& path, int channels, int rate, int bits) {
    const bool isOpen = writer.Create(path, channels, rate, bits);
    hasFailed = !isOpen;
    opening.set_value();
    writeSound();
    if (!writer.Close())
        hasFailed = true;
    if (isOpen && written == 0)
        RemoveFile(path);
    writing.set_value();
}

void WAVEFILERECODER::Recording::writeSound() {
    while (!hasFailed) {
        const bool isLast = isStopped;
        const int count = takeChunk();
        if (count == 0) {
            if (isLast)
                return;
            std::this_thread::sleep_for(kIdle);
            continue;
        }
        if (writer.WriteChannels(chunk))
            written += uint32_t(count);
        else
            hasFailed = true;
    }
}

/// 0 when nothing is there, or no more wanted.
int WAVEFILERECODER::Recording::takeChunk() {
    const std::lock_guard lock(mutex);
    int count = std::min(rings[0].GetCount(), kChunk);
    if (frameLimit >= 0)
        count = std::min(count, frameLimit - int(written));
    for (size_t i = 0; i < rings.size() && count > 0; ++i) {
        chunk[i].resize(size_t(count));
        rings[i].Read(chunk[i].data(), count);
    }
    return std::max(count, 0);
}

} // namespace WAVEFILERECODER1
