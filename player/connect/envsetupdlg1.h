#pragma once

#include "base/transmachine.h"
#include "player/camera/audioinctrl.h"
#include "player/connect/robot_dialog.h"
#include "player/library/player_settings.h"
#include "player/sound/streamctrl.h"
#include "ui/core/postmessagewnd1.h"

namespace ENVSETUPDLG1 {

/// Brings the connected robot in line with changed settings: camera, microphone and speaker, one
/// after the other. It shows only when one of them has to be started anew.
class XS_ENVSETUPDLG : public RobotDialog, private AUDIOINCTRL1::CK_AUDIOINCTRL {
public:
    static constexpr int kKeepVolume = -1;

    XS_ENVSETUPDLG();

    void Init(const PLAYER_SETTINGS& before, const PLAYER_SETTINGS& after, const CK_KOVA& robot,
              AudioInHandle& audioIn, StreamHandle& sound, int volume);
    void Run(HINSTANCE instance, const WndParent& owner);

private:
    enum class Awaited { Nothing, Image, Microphone, SpeakerStop, SpeakerStart };

    void begin() override { goOn(); }
    /// Each further step would wait for a silent robot too, and hold the window still meanwhile.
    void timeIsUp() override { finish(); }
    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override;
    void OnAudioInEvent(int notice) override;

    void ApplyImmediateSettings();
    bool isImageOutdated();
    bool isMicrophoneOutdated();
    bool isSpeakerOutdated();

    void StepImage();
    void StepMicrophone();
    void StepSpeakerStop();
    void StepSpeakerStart();
    void StepClose() { finish(); }
    /// Makes the request and waits for its answer, or goes on when it is refused.
    template <class Request>
    bool ask(Awaited answer, Request request);
    void answered(Awaited answer);
    void goOn();

    TRANS_MACHINE<XS_ENVSETUPDLG> steps_{this};
    XS_POSTMESSAGEWND_postmessagewnd1 later_;
    PLAYER_SETTINGS before_, after_;
    StreamHandle sound_;
    int volume_ = kKeepVolume;
    Awaited awaited_ = Awaited::Nothing;
    bool restartsSpeaker_ = false;
};

} // namespace ENVSETUPDLG1
