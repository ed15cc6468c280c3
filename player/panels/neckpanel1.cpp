#include "player/panels/neckpanel1.h"

#include "platform/window/controls.h"
#include "player/album/albumwnd.h"
#include "player/paths/limits.h"

#include <algorithm>

namespace NECKPANEL1 {
namespace {

constexpr int kPadId = 104, kPhotoKey = 300;
constexpr int kCodeTurn = 100, kCodeHead = 101;
constexpr double kHeadStep = 0.5;
constexpr double kKnobRest = 0.04; ///< smaller moves of the head leave the knob where it is

constexpr int kTextPhotoFailed = 154004, kTextCannotTurn = 154010, kTextCannotHear = 154011,
              kTextTalkOn = 154013, kTextTalkOff = 154014, kTextDayIsFull = 154015,
              kTextPad = 154016, kTextPhotoNotSaved = 154017;

struct ButtonRow {
    const char16_t* picture;
    int id;
    ImageButtonKind kind;
    POINT place;
    int tip;
};
constexpr ButtonRow kButtons[XS_NECKPANEL::kButtonCount] = {
    {u"PHOTO_BUTTON_NECKPANEL1", 100, ImageButtonKind::Push, {19, 107}, 154000},
    {u"ALBUM_BUTTON_NECKPANEL1", 101, ImageButtonKind::Push, {66, 107}, 154001},
    {u"TALK_BUTTON_NECKPANEL1", 102, ImageButtonKind::Toggle, {19, 3}, 154002},
    {u"HEAR_BUTTON_NECKPANEL1", 103, ImageButtonKind::Toggle, {66, 3}, 154003},
    {u"DANCE_BUTTON_NECKPANEL1", 105, ImageButtonKind::Toggle, {113, 3}, 154005},
    {u"ROTATE_BUTTON_NECKPANEL1", 106, ImageButtonKind::Push, {139, 57}, 154006},
    {u"MOVIE_BUTTON_NECKPANEL1", 107, ImageButtonKind::Toggle, {113, 107}, 154012},
};

/// By the number that the robot gives for a trigger: none, then ever more sensitive.
struct Trigger {
    bool isOn;
    int level;
};
constexpr Trigger kTriggers[] = {{false, 1}, {true, 2}, {true, 1}, {true, 0}};

} // namespace

XS_NECKPANEL::XS_NECKPANEL() {
    using Self = XS_NECKPANEL;
    takeFocusOnClicks();
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCommandCallback(kPhotoKey, kAnyCode, &Self::onPhoto);
    void (Self::*const handlers[kButtonCount])() = {&Self::onPhoto, &Self::onAlbum, &Self::onTalk,
                                                    &Self::onHear,  &Self::onDance, &Self::onRotate,
                                                    &Self::onMovie};
    for (int i = 0; i < kButtonCount; ++i)
        AddCommandCallback(kButtons[i].id, kAnyCode, handlers[i]);
}

void XS_NECKPANEL::Register(HINSTANCE instance, PanelServices& services,
                            NECKPANEL1::INTERFACECTRL* owner) {
    LoadSkin();
    owner_ = owner;
    services_ = &services;
    CK_KOVA::Attach(services.robot);
    CK_AUDIOINCTRL::Attach(services.audioIn);
    pad_.RegisterClass(instance, this, RGB(149, 149, 149), RGB(200, 200, 200), {5, 5, 5, 5});
    RegisterClass(instance, u"NeckPanel1");
}

bool XS_NECKPANEL::LoadSkin() {
    constexpr int kPadStates = 4;
    if (!loadGround(u"BASE_NECKPANEL1"))
        return false;
    for (int i = 0; i < 2 * kPadStates; ++i) {
        const ui::Image image = LoadSkinImage(SkinKey(u"XYCTRL_%d_NECKPANEL1", i));
        if (image.empty())
            return false;
        if (i < kPadStates)
            pad_.SetBaseImage(i, image.ref());
        else
            pad_.SetKnobImage(i - kPadStates, image.ref());
    }
    for (int i = 0; i < kButtonCount; ++i)
        if (!buttons_[i].LoadSkin(kButtons[i].picture,
                                  KOVACOMMONCTRLMANAGER1::BUTTON::Sheet::TwoColumnsShaped))
            return false;
    return true;
}

void XS_NECKPANEL::onCreate() {
    keys_.set(GetHwnd(), {{0, FunctionKey(9), kPhotoKey}});
    pad_.Create(0, kShownChild, 34, 45, this, kPadId);
    SetToolTip(pad_.GetHwnd(), GetMessageText(kTextPad));
    pad_.Enable(false);
    for (int i = 0; i < kButtonCount; ++i) {
        const ButtonRow& row = kButtons[i];
        buttons_[i].Create(this, row.kind, GetMessageText(row.tip), row.place.x, row.place.y,
                           row.id);
        buttons_[i].Enable(i == kAlbum);
    }
    buttons_[kDance].SetCheck(true);
}

// --- photo and film ---

void XS_NECKPANEL::onPhoto() {
    if (!buttons_[kPhoto].IsEnabled())
        return;
    switch (owner_->TakePhoto()) {
    case PhotoResult::Taken:
        return ShowNewPhoto();
    case PhotoResult::UnderWay:
        return;
    case PhotoResult::DayIsFull:
        return ShowInformation(this, GetLimitText(kTextDayIsFull, GetNeckPanelLimit()));
    case PhotoResult::NotSaved:
        return ShowInformation(this, GetMessageText(kTextPhotoNotSaved));
    case PhotoResult::Failed:
        return ShowInformation(this, GetMessageText(kTextPhotoFailed));
    }
}

void XS_NECKPANEL::ShowNewPhoto() {
    services_->album.RefreshPhotos(true);
}

void XS_NECKPANEL::onAlbum() {
    services_->album.Show(true);
}

bool XS_NECKPANEL::IsRecording() const {
    return buttons_[kMovie].IsEnabled() && buttons_[kMovie].GetCheck();
}

void XS_NECKPANEL::SetRecording(bool on) {
    if (!buttons_[kMovie].IsEnabled())
        return;
    buttons_[kMovie].SetCheck(on);
    onMovie();
}

void XS_NECKPANEL::onMovie() {
    if (!buttons_[kMovie].GetCheck()) {
        services_->recorder->StopRecording();
    } else if (!services_->recorder->StartRecording()) {
        buttons_[kMovie].SetCheck(false);
    }
}

void XS_NECKPANEL::SetRecordingState(int state) {
    if (state == VIDEOPLAYCTRL1::kRecordStarted) {
        buttons_[kMovie].SetCheck(true);
    } else if (state == VIDEOPLAYCTRL1::kRecordStopped) {
        buttons_[kMovie].SetCheck(false);
    } else if (state == VIDEOPLAYCTRL1::kRecordFinished) {
        services_->album.RefreshMovies(true);
    }
}

void XS_NECKPANEL::ApplyRecordRequest() {
    if (!isConnected_)
        return;
    bool isAsked = false;
    int movement = 0, sound = 0;
    GetPatternState(&isAsked, &movement, &sound);
    if (!isAsked)
        return services_->recorder->StopRobotRequested();
    const auto isKnown = [](int number) { return number >= 0 && number < std::ssize(kTriggers); };
    if (!services_->database->GetPlayerSettings().recLimitOn || !isKnown(movement) ||
        !isKnown(sound))
        return;
    // The recorder's report checks the button, and a start that fails leaves it alone.
    services_->recorder->StartRobotRequested(kTriggers[movement].isOn, kTriggers[sound].isOn,
                                             kTriggers[movement].level, kTriggers[sound].level);
}

// --- talking and hearing ---

void XS_NECKPANEL::onTalk() {
    const bool on = buttons_[kTalk].GetCheck();
    owner_->Talk(on);
    owner_->note(on ? kTextTalkOn : kTextTalkOff);
}

/// A disabled button could not close the microphone any more.
void XS_NECKPANEL::endTalk() {
    buttons_[kTalk].SetCheck(false);
    owner_->Talk(false);
}

void XS_NECKPANEL::onHear() {
    if (!buttons_[kHear].GetCheck()) {
        CK_AUDIOINCTRL::Stop(); // one that comes too early is carried out later
    } else if (!CK_AUDIOINCTRL::Start()) {
        buttons_[kHear].SetCheck(false);
        owner_->failure(kTextCannotHear);
    }
}

void XS_NECKPANEL::hear(const AUDIO_IN_BLOCK& block) {
    const float* const samples[] = {block.channel0, block.channel1};
    if (buttons_[kHear].GetCheck() && block.frames != 0 && block.channels != 0)
        services_->stream->QueueRobotSound(block.channels, block.frames, samples);
}

void XS_NECKPANEL::OnAudioInEvent(int notice) {
    if (notice == AUDIOINCTRL1::kAudioInEnded)
        buttons_[kHear].SetCheck(false);
}

NeckSwitches XS_NECKPANEL::GetSwitchState() const {
    NeckSwitches state{buttons_[kTalk].GetCheck(), buttons_[kHear].GetCheck(), {}};
    services_->recorder->GetRecordingState(&state.recording);
    return state;
}

void XS_NECKPANEL::SetSwitchState(const NeckSwitches& state) {
    if (state.hears && !buttons_[kHear].GetCheck()) {
        buttons_[kHear].SetCheck(true);
        onHear();
    }
    if (state.talks && !buttons_[kTalk].GetCheck() && buttons_[kTalk].IsEnabled()) {
        buttons_[kTalk].SetCheck(true);
        onTalk();
    }
    services_->recorder->RestoreRecordingState(state.recording);
}

// --- the head ---

void XS_NECKPANEL::moveHead(double x, double y) {
    ChangeHeadAngleNormalized(kCodeHead, x, y, kHeadSpeed);
}

void XS_NECKPANEL::MoveHeadStep(int step) {
    if (!pad_.IsEnabled() || !IsEnabled() || step < kHeadUp || step > kHeadCenter)
        return;
    double x = 0, y = 0;
    if (step != kHeadCenter)
        pad_.GetPosition(&x, &y);
    x = std::clamp(x + kHeadStep * ((step == kHeadRight) - (step == kHeadLeft)), -1.0, 1.0);
    y = std::clamp(y + kHeadStep * ((step == kHeadUp) - (step == kHeadDown)), -1.0, 1.0);
    pad_.SetPosition(x, y, kKnobRest, kKnobRest, true);
    moveHead(x, y);
}

void XS_NECKPANEL::followHead() {
    double x, y;
    if (GetHeadPositionNormalized(&x, &y))
        pad_.SetPosition(x, y, kKnobRest, kKnobRest, true);
}

void XS_NECKPANEL::onRotate() {
    int pan = 0;
    GetHeadAngle(&pan, nullptr);
    if (!TurnBody(kCodeTurn, pan))
        owner_->failure(kTextCannotTurn);
}

// --- the robot ---

void XS_NECKPANEL::enableHeadControls(bool enable) {
    pad_.Enable(enable);
    buttons_[kRotate].Enable(enable);
    buttons_[kTalk].Enable(enable);
}

void XS_NECKPANEL::setConnected(bool isConnected) {
    isConnected_ = isConnected;
    for (const Button button : {kPhoto, kHear, kMovie})
        buttons_[button].Enable(isConnected);
}

void XS_NECKPANEL::OnKovaEvent(int event, int, int, intptr_t data, const int32_t*, const int32_t*) {
    switch (event) {
    case kKovaConnectionSetUp:
        return setConnected(true);
    case kKovaDisconnected:
        setConnected(false);
        [[fallthrough]];
    case kKovaRemoteOff:
    case kKovaFunctionOn: // it plays no sound meanwhile
        endTalk();
        return enableHeadControls(false);
    case kKovaRemoteOn:
    case kKovaFunctionOff:
        return enableHeadControls(true);
    case kKovaSoundInBlock:
        return hear(*reinterpret_cast<const AUDIO_IN_BLOCK*>(data));
    case kKovaSensorData:
    case kKovaStatus:
        return followHead();
    case kKovaActivity:
        return ApplyRecordRequest();
    }
}

} // namespace NECKPANEL1
