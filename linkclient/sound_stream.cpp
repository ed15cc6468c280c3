#include "linkclient/sound_stream.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <system_error>
#include <utility>

#include "platform/core/messages.h"

bool SoundStream::start(lumex::RobotSound sound, std::function<void(const char*, int)> send,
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

void SoundStream::run(const lumex::RobotSound& sound,
                      const std::function<void(const char*, int)>& send) {
    using std::chrono::steady_clock;
    const auto period = std::chrono::milliseconds(sound.chunkMs());
    auto due = steady_clock::now();
    for (size_t at = 0; at < sound.samples.size() && !stopping_; at += sound.kChunk) {
        due += period; // counted from the start, so that no delay adds up
        while (!stopping_ && steady_clock::now() < due)
            std::this_thread::sleep_for(std::min<steady_clock::duration>(
                due - steady_clock::now(), std::chrono::milliseconds(20)));
        if (!stopping_)
            send(&sound.samples[at],
                 int(std::min<size_t>(sound.kChunk, sound.samples.size() - at)));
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
