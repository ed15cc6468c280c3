#pragma once

#include "player/camera/film.h"
#include "player/camera/sound_gaps.h"
#include "player/robot/ck_kova.h"

namespace VIDEOCTRL1 {

/// Records what the robot sees and hears into films, at a steady 15 frames a second however its
/// pictures come. Both are held back for a second, so that a time-lapse which changes to full rate
/// still gets the moment that caused it; at a stop that second is dropped.
///
/// It belongs to the user-interface thread, which never waits here for the disk.
class VIDEOCTRL : public KOVACTRLMANAGER1::CK_KOVA {
public:
    ~VIDEOCTRL() override { Stop(); }

    void Init(const CK_KOVA& robot) { Attach(robot); }
    /// By the robot's modes. Pictures of another size are not recorded. False while another one
    /// runs, and when it cannot begin at all; what goes wrong later is told by `GetFailure`.
    bool StartPreset(int microphoneMode, int cameraMode, const FilmOptions& options);
    bool Start(const RobotSoundFormat& sound, SIZE size, const FilmOptions& options);
    /// Its films are completed afterwards. With a failure when that is the reason.
    void Stop(int failure = 0);

    void SetIntervalMode(bool isTimeLapse);
    void SetOverlayOption(bool on);
    /// Whether the first film has been opened.
    bool IsOpen() const { return film_ && film_->isOpen(); }
    /// The first `RecordFailure` since the start, or 0. It goes on until its owner stops it.
    int GetFailure() const { return film_ ? film_->getFailure() : 0; }

    /// Once for each stopped recording, when all that there is of it lies in its folder: its first
    /// failure, or 0.
    std::optional<int> TakeFinished();
    /// Waits until all are finished, but not for a disk that stands still. Before the end of the
    /// program, which would cut them off.
    void Finish();

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    int lateBy(bool& hasBegun, int lengthMs);
    void OnCameraFrame();
    void WriteSound(std::span<const uint8_t> block);
    void fillGap(const SoundGaps::Gap& gap, int64_t blockMicros);

    std::shared_ptr<Film> film_; ///< that runs
    std::vector<std::shared_ptr<Film>> stopped_;
    bool hasMarks_ = true, hasGivenUp_ = false;

    // Of the one that runs.
    RobotSoundFormat sound_ = {};
    bool isSilent_ = false;
    std::vector<uint8_t> heldSound_;
    SoundGaps gaps_;
    bool hasPictureBegun_ = false, hasSoundBegun_ = false;
    uint32_t begunAt_ = 0; ///< whichever came first
};

} // namespace VIDEOCTRL1
