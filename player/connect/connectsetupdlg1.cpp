#include "player/connect/connectsetupdlg1.h"

#include "components/commonctrl/kovacommonctrlmanager1.h"

namespace CONNECTSETUPDLG1 {
namespace {

constexpr int kCodeLinkOnly = 100, kCodeTakeControl = 101;
constexpr int kErrorNoLinkServer = 1;
constexpr uint32_t kMessageLeft = WM_USER + 9;
constexpr POINT kCancelPlace{161, 24};

} // namespace

XS_CONNECTSETUPDLG::XS_CONNECTSETUPDLG() {
    AddCallback(WM_USER, &XS_CONNECTSETUPDLG::onUserMessage);
}

void XS_CONNECTSETUPDLG::Init(Mode mode, const PLAYER_SETTINGS& settings, StreamHandle& sound,
                              const CK_KOVA& robot, bool disconnectFirst) {
    mode_ = mode;
    settings_ = settings;
    step_ = disconnectFirst ? Step::Leaving : Step::Left;
    sound.EnsureCreated();
    sound_ = sound;
    Attach(robot);
}

Result XS_CONNECTSETUPDLG::Run(HINSTANCE instance, const WndParent& owner) {
    for (int state = 0; state < ui::ImageButton::kStates; ++state)
        SetCloseButtonImage(state,
                            LoadSkinImage(SkinKey(u"CLOSE_%d_CONNECTSETUPDLG1", state)).ref());
    SetCloseButtonPosition(kCancelPlace);
    ShowCloseButton(true);
    SetCloseOnClick(false);
    SetQuiet(mode_ == Mode::LinkOnly);
    return show(u"BASE_CONNECTSETUPDLG1", instance, owner) ? result_ : Result::Ended;
}

void XS_CONNECTSETUPDLG::begin() {
    if (step_ == Step::Left)
        return requestConnect();
    waitAtMost(kStepLimitMs);
    // The link may have ended by itself while the dialog was fading in.
    if (IsDisconnected())
        requestConnect();
    else if (!StopAndDisconnect(*this))
        end(Result::NoLinkServer);
}

void XS_CONNECTSETUPDLG::onUserMessage() {
    if (GetMessageId() == kMessageLeft && isAtWork())
        requestConnect();
}

void XS_CONNECTSETUPDLG::requestConnect() {
    WSTRING address;
    if (!settings_.connection.GetSelectedAddress(&address))
        return end(Result::NoLinkServer);
    step_ = Step::Linking;
    waitWithoutLimit(); // the link gives up by itself, and the owner may be typing a login
    const bool hasLogin = settings_.webLoginOn;
    int error = 0;
    if (Connect(mode_ == Mode::LinkOnly ? kCodeLinkOnly : kCodeTakeControl, address,
                hasLogin ? settings_.webUser.GetText() : nullptr,
                hasLogin ? settings_.webPassword.GetText() : nullptr, &error))
        return;
    end(Result::Refused);
    if (error == kErrorNoLinkServer) // says more than the failure that was told within the request
        result_ = Result::NoLinkServer;
}

void XS_CONNECTSETUPDLG::takeControl() {
    step_ = Step::TakingControl;
    waitAtMost(kControlLimitMs);
    if (!RemoteStart(kCodeTakeControl))
        end(Result::NoControl);
}

void XS_CONNECTSETUPDLG::openSpeaker() {
    step_ = Step::OpeningSpeaker;
    waitAtMost(kStepLimitMs);
    if (!AudioOutStart(settings_.soundOutMode, sound_->GetSampleRate(), settings_.soundOutFlag))
        end(Result::NoSpeaker);
}

void XS_CONNECTSETUPDLG::OnKovaEvent(int event, int code, int, intptr_t, const int32_t*,
                                     const int32_t*) {
    if (!isAtWork())
        return;
    if (isLinkLost(event))
        return onLinkLost(event);
    if (isCancelled_)
        return;
    switch (step_) {
    case Step::Linking:
        if (event == kKovaConnected && code == kCodeLinkOnly)
            end(Result::Connected);
        else if (event == kKovaConnected && code == kCodeTakeControl)
            takeControl();
        break;
    case Step::TakingControl:
        if (event == kKovaRemoteGranted && code == kCodeTakeControl)
            openSpeaker();
        else if (event == kKovaRemoteRefused && code == kCodeTakeControl)
            end(Result::NoControl);
        break;
    case Step::OpeningSpeaker:
        if (event == kKovaSoundOutPlaying)
            end(Result::Connected);
        else if (event == kKovaSoundOutFailed)
            end(Result::NoSpeaker);
        break;
    case Step::Leaving:
    case Step::Left:
        break;
    }
}

void XS_CONNECTSETUPDLG::onLinkLost(int event) {
    if (step_ == Step::Left)
        return;
    if (step_ != Step::Leaving || event != kKovaDisconnected || isCancelled_)
        return end(Result::Failed);
    step_ = Step::Left;
    PostMessage(GetHwnd(), kMessageLeft, 0, 0); // the old link is still being taken down
}

bool XS_CONNECTSETUPDLG::CanClose() {
    if (std::exchange(isCancelled_, true))
        return false;
    waitAtMost(kStepLimitMs);
    const bool isLeavingAlready = isAtWork() && step_ == Step::Leaving;
    if (!isLeavingAlready && (!isAtWork() || IsDisconnected() || !StopAndDisconnect(*this)))
        end(Result::Failed);
    return false;
}

void XS_CONNECTSETUPDLG::timeIsUp() {
    end(isCancelled_                    ? Result::Failed
        : step_ == Step::TakingControl  ? Result::NoControl
        : step_ == Step::OpeningSpeaker ? Result::NoSpeaker
                                        : Result::Failed);
}

void XS_CONNECTSETUPDLG::end(Result result) {
    if (result_ == Result::Ended) // a failure may be told inside the request that is then refused
        result_ = result;
    finish();
}

} // namespace CONNECTSETUPDLG1
