#pragma once

#include "control/sound_format.h"
#include "player/camera/frame_pacer.h"
#include "player/camera/inforender.h"
#include "player/camera/sound_gaps.h"
#include "player/robot/ck_kova.h"

#include <deque>

class IQZVideoWriter;

namespace VIDEOCTRL1 {

enum class StartResult { Recording, CannotOpen, DiskFull, Refused };
enum class WriteError { None, DiskFull, Other };

struct FilmOptions {
    bool isWmv = false;
    int64_t segmentSeconds = 600;
    int intervalSeconds = 10; ///< between two frames of a time-lapse
    bool hasMarker = true;    ///< date and time on the frames
    bool isSilent = false;    ///< sound that comes all the same is written as silence
    bool isTimeLapse = false; ///< at the start
    WSTRING moviesFolder, thumbnailsFolder;
};

/// Writes what the robot sees and hears into films, at a steady 15 frames a second however its
/// pictures come. Both are held back for a second, so that a time-lapse which changes to full rate
/// still gets the moment that caused it; at a stop that second is dropped.
///
/// It belongs to the user-interface thread. Frames are drawn and written on the pacer's.
class VIDEOCTRL : public KOVACTRLMANAGER1::CK_KOVA {
public:
    ~VIDEOCTRL() override;

    bool Init(const CK_KOVA& robot);
    /// By the robot's modes. Pictures of another size are not recorded.
    StartResult StartPreset(int microphoneMode, int cameraMode, const FilmOptions& options);
    StartResult Start(const RobotSoundFormat& sound, SIZE size, const FilmOptions& options);
    void Stop();

    void SetIntervalMode(bool isTimeLapse);
    void SetOverlayOption(bool on) { overlay_.SetOption(on); }
    /// The first since the start. The recording goes on until its owner stops it.
    WriteError GetWriteError() const { return writeError_; }

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    /// What came between two ticks.
    struct RECORD_FRAME {
        std::optional<CameraFrame> picture;
        std::vector<FRAME_NOTICE> notices;
        int extraCopies = 0; ///< of the first picture, for the time that it came after the sound
    };

    StartResult open(const FilmOptions& options);
    int lateBy(bool& hasBegun, int lengthMs);
    void OnCameraFrame();
    void WriteSound(const uint8_t* bytes, size_t count);
    void fillGap(const SoundGaps::Gap& gap, int64_t blockMicros);
    void OnFrameTick();
    int framesDue(int extraCopies);

    IQZVideoWriter* writer_ = nullptr;
    bool isRecording_ = false;
    RobotSoundFormat sound_ = {};
    SIZE size_;
    bool isSilent_ = false;
    int intervalSeconds_ = 10;
    std::vector<uint8_t> heldSound_;
    SoundGaps gaps_;
    bool hasPictureBegun_ = false, hasSoundBegun_ = false;
    uint32_t begunAt_ = 0; ///< whichever came first

    std::mutex lock_; ///< guards the next three
    RECORD_FRAME pending_;
    int ticks_ = 0, ticksPerFrame_ = 1;
    std::atomic<WriteError> writeError_ = WriteError::None;

    // The pacer's own while it runs.
    std::deque<RECORD_FRAME> heldFrames_;
    INFORENDER1::INFORENDER overlay_;
    XS_VIDEO_video3 surface_;
    MEMBUF dib_;
    FRAME_PACER pacer_;
};

} // namespace VIDEOCTRL1
