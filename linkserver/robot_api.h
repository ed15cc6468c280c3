#pragma once
// All that the requests of a slot can do with its robot: the connection, its pictures and its
// sound.

#include <memory>
#include <optional>

#include "linkserver/link_manager.h"
#include "linkserver/media/audio_channel.h"
#include "linkserver/media/image_channel.h"
#include "protocol/link/robot_sound.h"

enum MediaResult : int {
    kImageNotOpened = -102,
    kNoImageChannel = -103,
    kAudioNotOpened = -202,
    kNoAudioChannel = -203,
    kSpeakerClosed = -207,
    kNoSensorService = -330,
};

class CRobotAPI {
public:
    CRobotAPI(ServerContext& server, int slot);

    CLinkManager& manager() { return manager_; }

    int Contents(uint32_t code, bool wait);
    int NetService(int service);
    int SensorStart();
    int SensorStop();

    int ImageInit();
    int ImageOpen();
    int ImageClose();
    bool hasImageChannel() const { return image_ != nullptr; }

    int AudioInit();
    int MicrophoneOpen();
    int SpeakerOpen();
    int AudioClose();
    int SpeakerData(Bytes sound);
    /// Plays a sound file of this computer, in place of one that plays.
    int PlayFile(const std::string& path);
    /// From a timer of a few milliseconds while a file plays; false when it has ended.
    bool playOn();

    /// With the robot gone, its pictures and sound are gone too.
    void closeMedia();

private:
    void deliverPicture(const CITPChannel::Frame& frame);
    void deliverSound(Bytes block);
    ClientRecord& record() { return server_.state.slot(slot_); }
    WPARAM slotWord() const { return WPARAM(slot_) << 16; }

    ServerContext& server_;
    const int slot_;
    CLinkManager manager_;
    std::unique_ptr<CITPChannel> image_;
    std::unique_ptr<CATPChannel> audio_;
    bool speakerLoops_ = false;
    std::optional<lumex::RobotSound> file_;
    size_t fileSent_ = 0;
    int64_t fileBegan_ = 0; ///< clock, microseconds
};
