#include "player/camera/videoctrl.h"

#include "base/program.h"
#include "platform/core/clock.h"
#include "player/paths/limits.h"
#include "videowriter/qzvw.h"

namespace VIDEOCTRL1 {

namespace {

constexpr int kTextMarkerFace = 201000;
constexpr int64_t kSecond = 10'000'000; ///< in the writer's steps
constexpr uint64_t kNoSizeLimit = 0x0FFF'FFFF'FFFF'FFFF;
constexpr int kFramesPerSecond = GetRecorderConstants().framesPerSecond;
constexpr int kDelayMs = GetRecorderConstants().intervalMs;
constexpr int kToleranceMs = int(GetRecorderConstants().duration * 1000 / kSecond);

constexpr int64_t kMicrosPerSecond = 1'000'000, kMicrosPerMs = 1000;

size_t bytesOf(const RobotSoundFormat& sound, int64_t micros) {
    return size_t(micros * sound.rate / kMicrosPerSecond * sound.frameSize());
}

uint8_t silenceOf(const RobotSoundFormat& sound) {
    return sound.bits == 8 ? 0x80 : 0; // 8-bit samples have no sign
}

struct SizeLook {
    SIZE size;
    OverlayStyle style;
    int markerHeight;
};
constexpr SizeLook kLooks[] = {{kCameraSizes[2], kStyleSmall, 10},
                               {kCameraSizes[1], kStyleMedium, 12},
                               {kCameraSizes[0], kStyleLarge, 18}};

SizeLook lookOf(SIZE size) {
    const auto* look = std::ranges::find(kLooks, size, &SizeLook::size);
    return look != std::end(kLooks) ? *look : SizeLook{size, kStyleWindow, 12};
}

} // namespace

VIDEOCTRL::~VIDEOCTRL() {
    Stop();
    if (writer_)
        writer_->Release();
}

bool VIDEOCTRL::Init(const CK_KOVA& robot) {
    Attach(robot);
    return writer_ || SUCCEEDED(QZVideoWriterCreate(&writer_));
}

StartResult VIDEOCTRL::StartPreset(int microphoneMode, int cameraMode, const FilmOptions& options) {
    const RobotSoundFormat* sound = soundFormat(microphoneMode);
    if (!sound || size_t(cameraMode) >= std::size(kCameraSizes))
        return StartResult::Refused;
    return Start(*sound, kCameraSizes[cameraMode], options);
}

StartResult VIDEOCTRL::Start(const RobotSoundFormat& sound, SIZE size, const FilmOptions& options) {
    if (isRecording_ || !writer_)
        return StartResult::Refused;
    sound_ = sound;
    size_ = size;
    isSilent_ = options.isSilent;
    intervalSeconds_ = options.intervalSeconds;
    writeError_ = WriteError::None;
    SetIntervalMode(options.isTimeLapse);
    if (const StartResult result = open(options); result != StartResult::Recording)
        return result;

    heldFrames_.resize(kDelayMs * kFramesPerSecond / 1000);
    const OverlayStyle style = lookOf(size).style;
    OverlaySkin::Get(style); // decoded here: the first frames would be late by it
    overlay_.SetStyle(style);
    overlay_.SetSize(size.cx, size.cy);
    if (const int value = GetLastSemanticValue(); value >= 0)
        overlay_.SetCaptionValue(value);
    surface_.Create(nullptr, 0, size.cx, size.cy);

    isRecording_ = true;
    if (pacer_.Start(kFramesPerSecond, [this] { OnFrameTick(); }))
        return StartResult::Recording;
    Stop();
    return StartResult::CannotOpen;
}

StartResult VIDEOCTRL::open(const FilmOptions& options) {
    QZVW_PARAMS params = {};
    params.sizelimit = kNoSizeLimit;
    params.timelimit = options.segmentSeconds * kSecond;
    params.synctolerance = GetRecorderConstants().duration;
    params.flags = QZVWF_FEEDRGB24 | (options.isWmv ? QZVWF_WRITEASF : 0) |
                   (options.hasMarker ? QZVWF_DRAWMARKER : 0);
    params.audio = {sound_.channels, sound_.rate, sound_.bits, 0};
    params.video = {{0, 0}, size_, size_, kSecond / kFramesPerSecond};

    const int markerHeight = lookOf(size_).markerHeight;
    params.marker.position = {2, size_.cy - markerHeight - 1};
    params.marker.backcolor = RGB(0, 0, 0);
    params.marker.forecolor = RGB(255, 255, 255);
    LOGFONTW& font = params.marker.logfont;
    font.lfHeight = markerHeight;
    GetMessageText(kTextMarkerFace).view().copy(font.lfFaceName, std::size(font.lfFaceName) - 1);

    const HRESULT result =
        writer_->Open(options.moviesFolder, options.thumbnailsFolder, &params, nullptr);
    if (SUCCEEDED(result))
        return StartResult::Recording;
    return result == kWriterDiskFull ? StartResult::DiskFull : StartResult::CannotOpen;
}

void VIDEOCTRL::Stop() {
    if (!std::exchange(isRecording_, false))
        return;
    pacer_.Stop(); // first: a frame for a closed writer would count as an error
    writer_->Close();
    pending_ = {};
    heldFrames_.clear();
    heldSound_.clear();
    gaps_ = {};
    hasPictureBegun_ = hasSoundBegun_ = false;
    overlay_.Reset();
}

void VIDEOCTRL::SetIntervalMode(bool isTimeLapse) {
    {
        const std::scoped_lock lock(lock_);
        ticks_ = 0;
        ticksPerFrame_ = isTimeLapse ? intervalSeconds_ * kFramesPerSecond : 1;
    }
    if (writer_)
        writer_->PutActive(!isTimeLapse);
}

void VIDEOCTRL::OnKovaEvent(int event, int, int value, intptr_t data, const int32_t* values,
                            const int32_t*) {
    if (!isRecording_)
        return;
    if (event == kKovaImageFrame) {
        OnCameraFrame();
    } else if (event == kKovaSoundInBlock) {
        const auto* block = reinterpret_cast<const AUDIO_IN_BLOCK*>(data);
        WriteSound(block->raw, size_t(block->rawSize));
    } else if (const auto notice = FRAME_NOTICE::OfEvent(event, value, data, values)) {
        const std::scoped_lock lock(lock_);
        pending_.notices.push_back(*notice);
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
    if (!frame.ReadFrom(*this) || frame.size != size_)
        return;
    const std::scoped_lock lock(lock_);
    pending_.picture = std::move(frame);
    pending_.extraCopies += lateBy(hasPictureBegun_, 0) * kFramesPerSecond / 1000;
}

void VIDEOCTRL::WriteSound(const uint8_t* bytes, size_t count) {
    const uint8_t silence = silenceOf(sound_);
    const int64_t micros = int64_t(count) / sound_.frameSize() * kMicrosPerSecond / sound_.rate;
    const int lateMs = lateBy(hasSoundBegun_, int(micros / kMicrosPerMs));
    heldSound_.insert(heldSound_.end(), bytesOf(sound_, lateMs * kMicrosPerMs), silence);
    if (isSilent_)
        heldSound_.insert(heldSound_.end(), count, silence);
    else
        heldSound_.insert(heldSound_.end(), bytes, bytes + count);
    if (const auto gap = gaps_.onBlock(platform::clock().steadyMicros(), micros))
        fillGap(*gap, micros);

    const int due = int(heldSound_.size()) - sound_.frameSize() * sound_.rate * kDelayMs / 1000;
    if (due <= 0)
        return;
    // Where this fails, the next frame fails too.
    writer_->WriteBuffer(QZVW_STREAMID_AUDIO, heldSound_.data(), due);
    heldSound_.erase(heldSound_.begin(), heldSound_.begin() + due);
}

/// Else the film's sound would run ahead of its pictures. Beyond its tolerance, of which the
/// wait for a block takes some, the writer has filled the gap itself.
void VIDEOCTRL::fillGap(const SoundGaps::Gap& gap, int64_t blockMicros) {
    const int64_t most = std::max<int64_t>(kToleranceMs * kMicrosPerMs - blockMicros, 0);
    const size_t since = std::min(bytesOf(sound_, gap.age), heldSound_.size());
    heldSound_.insert(heldSound_.end() - std::ptrdiff_t(since),
                      bytesOf(sound_, std::min(gap.length, most)), silenceOf(sound_));
}

/// Never waits for the user-interface thread, which waits for it in `Stop`.
void VIDEOCTRL::OnFrameTick() {
    {
        const std::scoped_lock lock(lock_);
        heldFrames_.push_back(std::exchange(pending_, {}));
    }
    const RECORD_FRAME frame = std::move(heldFrames_.front());
    heldFrames_.pop_front();
    if (frame.picture)
        overlay_.SetFrame(*frame.picture);
    for (const FRAME_NOTICE& notice : frame.notices)
        overlay_.Show(notice);
    overlay_.Step();
    const int count = framesDue(frame.extraCopies);
    if (count == 0 || !overlay_.Draw(surface_))
        return;

    surface_.CopyToDib24(&dib_);
    HRESULT result = S_OK;
    for (int i = 0; i < count && SUCCEEDED(result); ++i)
        result = writer_->WriteBuffer(QZVW_STREAMID_VIDEO, dib_.GetData(), int32_t(dib_.GetSize()));
    if (FAILED(result) && writeError_ == WriteError::None)
        writeError_ = result == kWriterDiskFull ? WriteError::DiskFull : WriteError::Other;
}

int VIDEOCTRL::framesDue(int extraCopies) {
    const std::scoped_lock lock(lock_);
    if (++ticks_ < ticksPerFrame_)
        return 0;
    ticks_ = 0;
    return ticksPerFrame_ == 1 ? 1 + extraCopies : 1;
}

} // namespace VIDEOCTRL1
