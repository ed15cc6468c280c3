#include "linkclient/sound_stream.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <system_error>
#include <utility>

#include "audio/pcm/wavefilereader.h"
#include "platform/core/messages.h"

std::optional<RobotSound> readRobotSound(const std::string& path) {
    WAVEFILEREADER file;
    int channels = 0, rate = 0, bits = 0;
    if (!file.Open(WSTRING::ConstructFromAnsi(path.c_str())))
        return {};
    file.GetFormat(&channels, &rate, &bits);
    const bool wide = rate == 16000 && bits == 16;
    if (channels != 1 || (!wide && !(rate == 8000 && bits == 8)))
        return {};
    RobotSound sound{wide ? 3 : 15, {}};
    if (!file.ReadRaw(int(std::min<int64_t>(file.GetFrameCount(), INT32_MAX)), sound.samples))
        return {};
    return sound;
}

bool SoundStream::start(RobotSound sound, std::function<void(const char*, int)> send,
                        std::function<void()> ended) {
    stop();
    stopping_ = false;
    endEvent_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    try {
        thread_ = std::thread(
            [this, sound = std::move(sound), send = std::move(send), ended = std::move(ended)] {
                run(sound, send);
                if (!stopping_)
                    ended();
                eventfd_write(endEvent_, 1);
            });
    } catch (const std::system_error&) {
        close(std::exchange(endEvent_, -1));
        return false;
    }
    return true;
}

void SoundStream::run(const RobotSound& sound, const std::function<void(const char*, int)>& send) {
    using std::chrono::steady_clock;
    const auto period = std::chrono::milliseconds(sound.mode == 3 ? 32 : 128);
    auto due = steady_clock::now();
    for (size_t at = 0; at < sound.samples.size() && !stopping_; at += kChunk) {
        due += period; // counted from the start, so that no delay adds up
        while (!stopping_ && steady_clock::now() < due)
            std::this_thread::sleep_for(std::min<steady_clock::duration>(
                due - steady_clock::now(), std::chrono::milliseconds(20)));
        if (!stopping_)
            send(&sound.samples[at], int(std::min<size_t>(kChunk, sound.samples.size() - at)));
    }
}

void SoundStream::stop() {
    if (!thread_.joinable())
        return;
    stopping_ = true;
    platform::waitServingSent(endEvent_);
    thread_.join();
    close(std::exchange(endEvent_, -1));
}
