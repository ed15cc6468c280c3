#include "player/camera/frame_pacer.h"

#include "platform/core/clock.h"

namespace {

constexpr int kPeriodMs = 30;
constexpr int kLongestLag = 45; ///< frames
constexpr int64_t kSecond = 1'000'000;

} // namespace

bool FRAME_PACER::Start(int framesPerSecond, std::function<void(int skipped)> frame) {
    Stop();
    framesPerSecond_ = framesPerSecond;
    frame_ = std::move(frame);
    startMicros_ = platform::clock().steadyMicros();
    next_ = 0;
    isRunning_ = true;
    return timer_.Start(kPeriodMs, [this] { Tick(); });
}

void FRAME_PACER::Stop() {
    isRunning_ = false;
    timer_.Stop();
}

void FRAME_PACER::Tick() {
    while (isRunning_) {
        const int64_t elapsed = platform::clock().steadyMicros() - startMicros_;
        const int64_t due = (elapsed * framesPerSecond_ + kSecond / 2) / kSecond;
        if (due < next_)
            return;
        const int64_t skipped = due - next_ > kLongestLag ? due - next_ : 0;
        next_ += skipped;
        frame_(int(skipped));
        ++next_;
    }
}
