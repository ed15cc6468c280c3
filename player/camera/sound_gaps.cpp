#include "player/camera/sound_gaps.h"

#include <utility>

namespace {

constexpr int64_t kLeastGap = 90'000; ///< nobody sees a smaller lag
/// A block is a third of a second, so the recorder still holds these when the gap is told.
constexpr int kBlocksToBeSure = 4;

} // namespace

std::optional<SoundGaps::Gap> SoundGaps::onBlock(int64_t now, int64_t length) {
    soundEnd_ = soundEnd_ ? *soundEnd_ + length : now;
    const int64_t lag = now - *soundEnd_;
    if (lag < kLeastGap) {
        suspected_.reset();
        return std::nullopt;
    }
    if (!suspected_ || lag < suspected_->length) { // it may still be catching up
        suspected_ = Gap{.length = lag};
        blocksBehind_ = 0;
    }
    suspected_->age += length;
    if (++blocksBehind_ < kBlocksToBeSure)
        return std::nullopt;
    *soundEnd_ += suspected_->length;
    return std::exchange(suspected_, std::nullopt);
}
