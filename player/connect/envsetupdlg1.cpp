#include "player/connect/envsetupdlg1.h"

#include "base/program.h"

namespace ENVSETUPDLG1 {
namespace {
constexpr int kGoOn = 0;
}

XS_ENVSETUPDLG::XS_ENVSETUPDLG() {
    using Self = XS_ENVSETUPDLG;
    const auto handlers = {&Self::StepImage, &Self::StepMicrophone, &Self::StepSpeakerStop,
                           &Self::StepSpeakerStart, &Self::StepClose};
    steps_.SetStateCount(int(handlers.size()) + 1);
    for (int state = 0; const auto handler : handlers) {
        steps_.AddRow(state, kGoOn, state + 1, handler);
        ++state;
    }
}

void XS_ENVSETUPDLG::Init(const PLAYER_SETTINGS& before, const PLAYER_SETTINGS& after,
                          const CK_KOVA& robot, AudioInHandle& audioIn, StreamHandle& sound,
                          int volume) {
    later_.Register(
        GetInstanceHandle(),
        [](void* self) { static_cast<XS_ENVSETUPDLG*>(self)->answered(Awaited::Microphone); },
        this);
    later_.Create();
    before_ = before;
    after_ = after;
    volume_ = volume;
    sound.EnsureCreated();
    sound_ = sound;
    CK_KOVA::Attach(robot);
    CK_AUDIOINCTRL::Attach(audioIn);
}

void XS_ENVSETUPDLG::Run(HINSTANCE instance, const WndParent& owner) {
    ApplyImmediateSettings();
    if (isImageOutdated() || isSpeakerOutdated() || isMicrophoneOutdated())
        show(u"BASE_ENVSETUPDLG1", instance, owner);
}

void XS_ENVSETUPDLG::ApplyImmediateSettings() {
    if (after_.sensorSkipRate != before_.sensorSkipRate)
        SetSensorSkipRate(after_.sensorSkipRate);
    if (volume_ != kKeepVolume)
        SetVolume(volume_);
}

bool XS_ENVSETUPDLG::isImageOutdated() {
    return after_.imageMode != before_.imageMode && IsImageRunning();
}

bool XS_ENVSETUPDLG::isMicrophoneOutdated() {
    return after_.micMode != before_.micMode && IsAudioInRunning();
}

bool XS_ENVSETUPDLG::isSpeakerOutdated() {
    return (after_.soundOutMode != before_.soundOutMode ||
            after_.soundOutFlag != before_.soundOutFlag) &&
           IsAudioOutPlaying();
}

template <class Request>
bool XS_ENVSETUPDLG::ask(Awaited answer, Request request) {
    awaited_ = answer; // it may come from within the request
    waitAtMost(kStepLimitMs);
    const bool isAccepted = request();
    if (!isAccepted)
        answered(answer);
    return isAccepted;
}

void XS_ENVSETUPDLG::answered(Awaited answer) {
    if (answer == awaited_)
        goOn();
}

void XS_ENVSETUPDLG::goOn() {
    awaited_ = Awaited::Nothing;
    if (isAtWork())
        steps_.PostEvent(kGoOn);
}

void XS_ENVSETUPDLG::StepImage() {
    ask(Awaited::Image, [&] { return isImageOutdated() && ImageChangeMode(after_.imageMode); });
}

void XS_ENVSETUPDLG::StepMicrophone() {
    ask(Awaited::Microphone, [&] { return isMicrophoneOutdated() && Restart(); });
}

void XS_ENVSETUPDLG::StepSpeakerStop() {
    restartsSpeaker_ =
        ask(Awaited::SpeakerStop, [&] { return isSpeakerOutdated() && AudioOutStop(); });
}

void XS_ENVSETUPDLG::StepSpeakerStart() {
    ask(Awaited::SpeakerStart, [&] {
        return restartsSpeaker_ &&
               AudioOutStart(after_.soundOutMode, sound_->GetSampleRate(), after_.soundOutFlag);
    });
}

void XS_ENVSETUPDLG::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (!isAtWork())
        return;
    if (isLinkLost(event))
        return finish();
    if (event == kKovaImageModeChanged)
        answered(Awaited::Image);
    else if (event == kKovaSoundOutEnded)
        answered(Awaited::SpeakerStop);
    else if (event == kKovaSoundOutPlaying)
        answered(Awaited::SpeakerStart);
    else if (event == kKovaSoundOutFailed)
        answered(awaited_ == Awaited::SpeakerStop ? Awaited::SpeakerStop : Awaited::SpeakerStart);
}

void XS_ENVSETUPDLG::OnAudioInEvent(int notice) {
    if (notice == AUDIOINCTRL1::kAudioInRestarted)
        later_.Post();
}

} // namespace ENVSETUPDLG1
