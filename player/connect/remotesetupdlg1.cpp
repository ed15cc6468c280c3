#include "player/connect/remotesetupdlg1.h"

namespace REMOTESETUPDLG1 {
namespace {
constexpr int kCode = 100;
}

void XS_REMOTESETUPDLG::Init(Mode mode, const PLAYER_SETTINGS& settings, StreamHandle& sound,
                             const CK_KOVA& robot) {
    mode_ = mode;
    settings_ = settings;
    sound.EnsureCreated();
    sound_ = sound;
    Attach(robot);
}

bool XS_REMOTESETUPDLG::Run(HINSTANCE instance, const WndParent& owner) {
    hasChanged_ = false;
    show(u"BASE_REMOTESETUPDLG1", instance, owner);
    return hasChanged_;
}

void XS_REMOTESETUPDLG::begin() {
    waitAtMost(kControlLimitMs);
    if (!(mode_ == Mode::On ? RemoteStart(kCode) : RemoteEnd()))
        finish();
}

void XS_REMOTESETUPDLG::openSpeaker() {
    hasChanged_ = true;
    waitAtMost(kStepLimitMs);
    if (!AudioOutStart(settings_.soundOutMode, sound_->GetSampleRate(), settings_.soundOutFlag))
        finish();
}

void XS_REMOTESETUPDLG::OnKovaEvent(int event, int code, int, intptr_t, const int32_t*,
                                    const int32_t*) {
    if (!isAtWork())
        return;
    if (isLinkLost(event)) {
        hasChanged_ = false;
        finish();
    } else if (mode_ == Mode::Off) {
        hasChanged_ = event == kKovaRemoteOff;
        if (hasChanged_ || event == kKovaRemoteKept)
            finish();
    } else if (hasChanged_) {
        if (event == kKovaSoundOutPlaying || event == kKovaSoundOutFailed)
            finish();
    } else if (event == kKovaRemoteGranted && code == kCode) {
        openSpeaker();
    } else if (event == kKovaRemoteRefused && code == kCode) {
        finish();
    }
}

} // namespace REMOTESETUPDLG1
