#pragma once

#include "control/sound_format.h"
#include "player/camera/frame_pacer.h"
#include "player/camera/inforender.h"
#include "player/camera/recording_folder.h"
#include "player/paths/limits.h"
#include "videowriter/qzvw.h"

#include <deque>
#include <memory>
#include <semaphore>
#include <span>

namespace VIDEOCTRL1 {

enum RecordFailure : int {
    kRecordCannotOpen = 1,
    kRecordDiskFull = 2,
    kRecordNoFolder = 3,
    kRecordCameraFailed = 4,
    kRecordCannotWrite = 5,
    kRecordCameraStopped = 6, ///< also when the robot is gone
};

struct FilmOptions {
    bool isWmv = false;
    int64_t segmentSeconds = 600;
    int intervalSeconds = 10; ///< between two frames of a time-lapse
    bool hasMarker = true;    ///< date and time on the frames
    bool isSilent = false;    ///< also while somebody listens to the robot
    bool isTimeLapse = false; ///< at the start
    WSTRING recordings;       ///< the folder that holds the days
    MOVIE_INFO info;
};

/// One recording on its way to the disk, which may be slow or stand still. So its folder is made,
/// its frames are drawn and written, and its films are finished on threads of its own, and nobody
/// waits for them.
class Film {
public:
    static constexpr int kFramesPerSecond = GetRecorderConstants().framesPerSecond;

    /// Begins at once. Null when there is no writer or no thread for it.
    static std::shared_ptr<Film> start(const RobotSoundFormat& sound, SIZE size,
                                       const FilmOptions& options);
    ~Film();

    /// Once. What has reached the writer is still completed; then `isFinished`.
    void stop() { isStopped_.release(); }
    bool isOpen() const { return isOpen_; }
    bool isFinished() const { return isFinished_; }
    /// The first `RecordFailure`, or 0. It goes on all the same until it is stopped.
    int getFailure() const { return failure_; }
    void fail(int failure);

    SIZE getSize() const { return params_.video.size; }
    void setTimeLapse(bool isTimeLapse);
    void setMarks(bool on) { overlay_.SetOption(on); }
    /// Of the film's size. The copies are those beyond the one that each frame has.
    void addPicture(CameraFrame picture, int extraCopies);
    void addNotice(const FRAME_NOTICE& notice);
    void addSound(std::span<const uint8_t> bytes);

private:
    /// What came between two ticks.
    struct RECORD_FRAME {
        std::optional<CameraFrame> picture;
        std::vector<FRAME_NOTICE> notices;
        int extraCopies = 0;
    };

    Film(const RobotSoundFormat& sound, SIZE size, const FilmOptions& options);
    void run();
    void open();
    void check(HRESULT result, RecordFailure otherwise);
    void onTick(int skippedFrames);
    void writeSound(int skippedFrames);
    int framesDue(int extraCopies);

    const RobotSoundFormat sound_;
    const int intervalSeconds_;
    const WSTRING recordings_;
    const MOVIE_INFO info_;
    QZVW_PARAMS params_ = {};
    IQZVideoWriter* writer_ = nullptr;
    std::optional<RecordingFolder> folder_;
    std::binary_semaphore isStopped_{0};
    std::atomic<bool> isOpen_ = false, isFinished_ = false;
    std::atomic<int> failure_ = 0;

    std::mutex lock_; ///< guards the next five
    RECORD_FRAME pending_;
    std::vector<uint8_t> dueSound_;
    size_t droppedSound_ = 0; ///< bytes, since the last tick
    int ticks_ = 0, ticksPerFrame_ = 1;

    // The pacer's own while it runs.
    std::deque<RECORD_FRAME> heldFrames_;
    INFORENDER1::INFORENDER overlay_;
    XS_VIDEO_video3 surface_;
    MEMBUF dib_;
    FRAME_PACER pacer_;
};

} // namespace VIDEOCTRL1
