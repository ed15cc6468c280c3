#include "player/camera/film.h"

#include "base/aside.h"
#include "base/filepath.h"
#include "base/folders.h"
#include "base/program.h"

namespace VIDEOCTRL1 {

namespace {

constexpr int kTextMarkerFace = 201000;
constexpr int64_t kSecond = 10'000'000; ///< in the writer's steps
constexpr uint64_t kNoSizeLimit = 0x0FFF'FFFF'FFFF'FFFF;
constexpr int kHeldFrames =
    GetRecorderConstants().intervalMs * GetRecorderConstants().framesPerSecond / 1000;
/// That waits while the disk stands still. More than the frames that are made up for afterwards.
constexpr int kMostSoundSeconds = 10;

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

QZVW_PARAMS paramsOf(const RobotSoundFormat& sound, SIZE size, const FilmOptions& options) {
    QZVW_PARAMS params = {};
    params.sizelimit = kNoSizeLimit;
    params.timelimit = options.segmentSeconds * kSecond;
    params.synctolerance = GetRecorderConstants().duration;
    params.flags = QZVWF_FEEDRGB24 | (options.isWmv ? QZVWF_WRITEASF : 0) |
                   (options.hasMarker ? QZVWF_DRAWMARKER : 0);
    params.audio = {sound.channels, sound.rate, sound.bits, 0};
    params.video = {{0, 0}, size, size, kSecond / Film::kFramesPerSecond};

    const int markerHeight = lookOf(size).markerHeight;
    params.marker.position = {2, size.cy - markerHeight - 1};
    params.marker.backcolor = RGB(0, 0, 0);
    params.marker.forecolor = RGB(255, 255, 255);
    LOGFONTW& font = params.marker.logfont;
    font.lfHeight = markerHeight;
    GetMessageText(kTextMarkerFace).view().copy(font.lfFaceName, std::size(font.lfFaceName) - 1);
    return params;
}

} // namespace

// --- for the user-interface thread -------------------------------------------------------------

Film::Film(const RobotSoundFormat& sound, SIZE size, const FilmOptions& options)
    : sound_(sound),
      intervalSeconds_(options.intervalSeconds),
      recordings_(options.recordings),
      info_(options.info),
      params_(paramsOf(sound, size, options)),
      heldFrames_(kHeldFrames) {
    const OverlayStyle style = lookOf(size).style;
    OverlaySkin::Get(style); // decoded here: the first frames would be late by it
    overlay_.SetStyle(style);
    overlay_.SetSize(size.cx, size.cy);
    surface_.Create(nullptr, 0, size.cx, size.cy);
}

Film::~Film() {
    if (writer_)
        writer_->Release();
}

std::shared_ptr<Film> Film::start(const RobotSoundFormat& sound, SIZE size,
                                  const FilmOptions& options) {
    const std::shared_ptr<Film> film(new Film(sound, size, options));
    if (FAILED(QZVideoWriterCreate(&film->writer_)))
        return nullptr;
    film->setTimeLapse(options.isTimeLapse);
    return runAside([film] { film->run(); }) ? film : nullptr;
}

void Film::setTimeLapse(bool isTimeLapse) {
    {
        const std::scoped_lock lock(lock_);
        ticks_ = 0;
        ticksPerFrame_ = isTimeLapse ? intervalSeconds_ * kFramesPerSecond : 1;
    }
    writer_->PutActive(!isTimeLapse);
}

void Film::addPicture(CameraFrame picture, int extraCopies) {
    const std::scoped_lock lock(lock_);
    pending_.picture = std::move(picture);
    pending_.extraCopies += extraCopies;
}

void Film::addNotice(const FRAME_NOTICE& notice) {
    const std::scoped_lock lock(lock_);
    pending_.notices.push_back(notice);
}

void Film::addSound(std::span<const uint8_t> bytes) {
    const size_t most = size_t(sound_.frameSize()) * size_t(sound_.rate) * kMostSoundSeconds;
    const std::scoped_lock lock(lock_);
    dueSound_.insert(dueSound_.end(), bytes.begin(), bytes.end());
    if (dueSound_.size() <= most)
        return;
    const size_t surplus = dueSound_.size() - most;
    dueSound_.erase(dueSound_.begin(), dueSound_.begin() + std::ptrdiff_t(surplus));
    droppedSound_ += surplus;
}

void Film::fail(int failure) {
    int none = 0;
    failure_.compare_exchange_strong(none, failure);
}

// --- what may wait for the disk ----------------------------------------------------------------

void Film::run() {
    open();
    if (failure_ == 0) {
        isOpen_ = true;
        pacer_.Start(kFramesPerSecond, [this](int skippedFrames) { onTick(skippedFrames); });
        isStopped_.acquire();
        pacer_.Stop(); // first: a frame for a closed writer would count as an error
    }
    check(writer_->Close(), kRecordCannotWrite);
    if (folder_) {
        folder_->SetRunning(false);
        folder_->RemoveIfEmpty();
        RemoveFolder(FILEPATH(folder_->GetPath()).GetFolderText()); // of the day
    }
    isFinished_ = true;
}

void Film::open() {
    folder_ = RecordingFolder::Create(recordings_);
    if (!folder_)
        return fail(kRecordNoFolder);
    folder_->WriteInfo(info_); // the films are worth having without it
    check(writer_->Open(folder_->GetMoviesFolder(), folder_->GetThumbnailsFolder(), &params_,
                        nullptr),
          kRecordCannotOpen);
}

void Film::check(HRESULT result, RecordFailure otherwise) {
    if (FAILED(result))
        fail(result == kWriterDiskFull ? kRecordDiskFull : otherwise);
}

void Film::onTick(int skippedFrames) {
    writeSound(skippedFrames);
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
    for (int i = 0; i < count && failure_ == 0; ++i)
        check(writer_->WriteBuffer(QZVW_STREAMID_VIDEO, dib_.GetData(), int32_t(dib_.GetSize())),
              kRecordCannotWrite);
}

/// Frames that the disk has cost take their sound with them.
void Film::writeSound(int skippedFrames) {
    std::vector<uint8_t> sound;
    size_t lost =
        size_t(int64_t(skippedFrames) * sound_.rate / kFramesPerSecond * sound_.frameSize());
    {
        const std::scoped_lock lock(lock_);
        sound.swap(dueSound_);
        lost -= std::min(lost, std::exchange(droppedSound_, 0));
    }
    if (lost < sound.size())
        check(writer_->WriteBuffer(QZVW_STREAMID_AUDIO, sound.data() + lost,
                                   int32_t(sound.size() - lost)),
              kRecordCannotWrite);
}

int Film::framesDue(int extraCopies) {
    const std::scoped_lock lock(lock_);
    if (++ticks_ < ticksPerFrame_)
        return 0;
    ticks_ = 0;
    return ticksPerFrame_ == 1 ? 1 + extraCopies : 1;
}

} // namespace VIDEOCTRL1
