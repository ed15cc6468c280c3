#include "player/camera/videoctrl.h"

#include "base/aside.h"
#include "platform/core/clock.h"
#include "platform/files/log.h"
#include "platform/media/film_writer.h"

namespace VIDEOCTRL1 {

namespace {

constexpr int64_t kSecond = 10'000'000; ///< in the writer's steps
constexpr int kDelayMs = GetRecorderConstants().intervalMs;
constexpr int kToleranceMs = int(GetRecorderConstants().duration * 1000 / kSecond);

constexpr int64_t kMicrosPerSecond = 1'000'000, kMicrosPerMs = 1000;

size_t bytesOf(const RobotSoundFormat& sound, int64_t micros) {
    return size_t(micros * sound.rate / kMicrosPerSecond * sound.frameSize());
}

uint8_t silenceOf(const RobotSoundFormat& sound) {
    return sound.bits == 8 ? 0x80 : 0; // 8-bit samples have no sign
}

} // namespace

bool VIDEOCTRL::StartPreset(int microphoneMode, int cameraMode, const FilmOptions& options) {
    const RobotSoundFormat* sound = soundFormat(microphoneMode);
    return sound && size_t(cameraMode) < std::size(kCameraSizes) &&
           Start(*sound, kCameraSizes[cameraMode], options);
}

bool VIDEOCTRL::Start(const RobotSoundFormat& sound, SIZE size, const FilmOptions& options) {
    if (film_)
        return false;
    hasGivenUp_ = false;
    film_ = Film::start(sound, size, options);
    if (!film_)
        return false;
    sound_ = sound;
    isSilent_ = options.isSilent;
    heldSound_.clear();
    gaps_ = {};
    hasPictureBegun_ = hasSoundBegun_ = false;
    film_->setMarks(hasMarks_);
    if (const int value = GetLastSemanticValue(); value >= 0)
        film_->addNotice({FRAME_NOTICE::kCaptionValue, value});
    return true;
}

void VIDEOCTRL::Stop(int failure) {
    if (!film_)
        return;
    if (failure)
        film_->fail(failure);
    film_->stop();
    stopped_.push_back(std::move(film_));
}

std::optional<int> VIDEOCTRL::TakeFinished() {
    const auto film = std::ranges::find_if(stopped_, &Film::isFinished);
    if (film == stopped_.end())
        return std::nullopt;
    const int failure = (*film)->getFailure();
    stopped_.erase(film);
    return failure;
}

void VIDEOCTRL::Finish() {
    const auto isDone = [this] { return std::ranges::all_of(stopped_, &Film::isFinished); };
    if (hasGivenUp_ ||
        awaitWhileItMoves(isDone, platform::FilmWriter::written, std::chrono::seconds(2)))
        return;
    hasGivenUp_ = true;
    platform::logError("camera", "a recording is left unfinished: its disk is too slow");
}

void VIDEOCTRL::SetIntervalMode(bool isTimeLapse) {
    if (film_)
        film_->setTimeLapse(isTimeLapse);
}

void VIDEOCTRL::SetOverlayOption(bool on) {
    hasMarks_ = on;
    if (film_)
        film_->setMarks(on);
}

void VIDEOCTRL::OnKovaEvent(int event, int, int value, intptr_t data, const int32_t* values,
                            const int32_t*) {
    if (!film_)
        return;
    // What comes while the disk still opens the film is left out: only the sound would be kept
    // whole.
    const bool isOpen = film_->isOpen();
    if (event == kKovaImageFrame) {
        if (isOpen)
            OnCameraFrame();
    } else if (event == kKovaSoundInBlock) {
        const auto* block = reinterpret_cast<const AUDIO_IN_BLOCK*>(data);
        if (isOpen && !isSilent_) // the writer fills up with silence
            WriteSound({block->raw, size_t(block->rawSize)});
    } else if (const auto notice = FRAME_NOTICE::OfEvent(event, value, data, values)) {
        film_->addNotice(*notice);
    }
}

/// The writer lays the first picture and the first sound at the same moment, but camera and
/// microphone take their own times to start. For the first data of the later one: the milliseconds
/// to fill before them. Beyond its tolerance the writer has filled them itself.
int VIDEOCTRL::lateBy(bool& hasBegun, int lengthMs) {
    if (hasBegun)
        return 0;
    const uint32_t start = GetTickCount() - uint32_t(lengthMs);
    if (!hasPictureBegun_ && !hasSoundBegun_)
        begunAt_ = start;
    hasBegun = true;
    return std::clamp(int(start - begunAt_), 0, kDelayMs + kToleranceMs);
}

void VIDEOCTRL::OnCameraFrame() {
    CameraFrame frame;
    if (frame.ReadFrom(*this) && frame.size == film_->getSize())
        film_->addPicture(std::move(frame),
                          lateBy(hasPictureBegun_, 0) * Film::kFramesPerSecond / 1000);
}

void VIDEOCTRL::WriteSound(std::span<const uint8_t> block) {
    const int64_t micros =
        int64_t(block.size()) / sound_.frameSize() * kMicrosPerSecond / sound_.rate;
    const int lateMs = lateBy(hasSoundBegun_, int(micros / kMicrosPerMs));
    heldSound_.insert(heldSound_.end(), bytesOf(sound_, lateMs * kMicrosPerMs), silenceOf(sound_));
    heldSound_.insert(heldSound_.end(), block.begin(), block.end());
    if (const auto gap = gaps_.onBlock(platform::clock().steadyMicros(), micros))
        fillGap(*gap, micros);

    const size_t held = bytesOf(sound_, kDelayMs * kMicrosPerMs);
    if (heldSound_.size() <= held)
        return;
    const size_t due = heldSound_.size() - held;
    film_->addSound({heldSound_.data(), due});
    heldSound_.erase(heldSound_.begin(), heldSound_.begin() + std::ptrdiff_t(due));
}

/// Else the film's sound would run ahead of its pictures. Beyond its tolerance, of which the
/// wait for a block takes some, the writer has filled the gap itself.
void VIDEOCTRL::fillGap(const SoundGaps::Gap& gap, int64_t blockMicros) {
    const int64_t most = std::max<int64_t>(kToleranceMs * kMicrosPerMs - blockMicros, 0);
    const size_t since = std::min(bytesOf(sound_, gap.age), heldSound_.size());
    heldSound_.insert(heldSound_.end() - std::ptrdiff_t(since),
                      bytesOf(sound_, std::min(gap.length, most)), silenceOf(sound_));
}

} // namespace VIDEOCTRL1
