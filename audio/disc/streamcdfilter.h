#pragma once

#include "audio/disc/streamcd.h"
#include "platform/media/sound_source.h"

namespace STREAMCDFILTER1 {

/// One track of an audio disc as the source of a playback graph.
class STREAMCD_streamcdfilter1 : public platform::SoundSource {
public:
    STREAMCD_streamcdfilter1();
    ~STREAMCD_streamcdfilter1() override;

    int32_t GetDriveCount() { return readAhead_.GetQuery().GetDriveCount(); }
    void SelectDrive(int32_t drive);
    /// Of the drive that `drive` names. A drive that is not there changes nothing; a track that is
    /// not there plays nothing.
    void SelectTrack(const CD_DRIVE_INFO& drive, int32_t track);
    bool IsDriveReady();
    void RefreshTracks();
    int32_t GetTrackCount() { return readAhead_.GetQuery().GetAudioTrackCount(); }
    double GetTrackSeconds(int32_t track) { return readAhead_.GetQuery().GetTrackSeconds(track); }
    /// Another one of the same drive, from its start.
    void SetTrack(int32_t track);
    /// `fill`: how much of what can be read ahead is there, 0 to 1.
    void GetPlayState(int32_t* trackFrames, int32_t* position, double* fill);
    void SeekFraction(double fraction);

    int rate() const override { return 44100; }
    int read(int16_t* frames, int max) override;
    bool seek(double seconds) override;
    void interrupt(bool isSet) override { isInterrupted_ = isSet; }
    double duration() const override { return seconds_; }
    bool canSeek() const override { return seconds_ > 0; }

private:
    enum class Block { Sound, Wait, End };
    Block readBlock(int16_t* frames, uint32_t max, uint32_t* got);

    XS_STREAMCD_streamcd1 readAhead_;
    std::atomic<bool> isInterrupted_ = false;
    std::atomic<double> seconds_ = 0;

    std::mutex mutex_; // guards what follows
    CD_DRIVE_INFO drive_;
    int32_t track_ = -1, seekFrame_ = 0;
    bool trackRequested_ = false, seekRequested_ = false;
    bool isRefilling_ = false; ///< after a request, until enough is there
    XS_STREAMCD_streamcd1::Status status_;
};

} // namespace STREAMCDFILTER1
