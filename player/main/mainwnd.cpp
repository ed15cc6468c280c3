// The start: the splash, the services, and the window with its children.

#include "player/main/mainwnd.h"

#include "platform/window/controls.h"
#include "platform/window/dialogs.h"
#include "platform/window/lost_display.h"
#include "platform/window/session_events.h"
#include "player/main/first_copy.h"
#include "player/main/texts.h"
#include "player/paths/limits.h"
#include "ui/window/mainloop1.h"

namespace {
constexpr int kMusicSplashTexts = 5;
constexpr int kDisabledLook = 1;
} // namespace

struct MAINWND::ShellButton {
    BUTTON& button;
    int id;
    ImageButtonKind kind;
    POINT place;
    const char16_t* picture;
    BUTTON::Sheet sheet;
    int tip;
};

std::vector<MAINWND::ShellButton> MAINWND::shellButtons() {
    using enum ImageButtonKind;
    using enum BUTTON::Sheet;
    // clang-format off
    return {
        {viewButtons_[0], kFirstViewId,     StaysDown, {26, 186},  u"NAVI_BUTTON_WINMAIN1",      Shaped,     kTipRobotView},
        {viewButtons_[1], kFirstViewId + 1, StaysDown, {26, 229},  u"PLAYER_BUTTON_WINMAIN1",    Shaped,     kTipMediaView},
        {viewButtons_[2], kFirstViewId + 2, StaysDown, {26, 272},  u"SCHEDULE_BUTTON_WINMAIN1",  Shaped,     kTipDiaryView},
        {minimizeButton_, kMinimizeId,       Push,      {600, 41},  u"MIN_BUTTON_WINMAIN1",       Plain,      kTipMinimize},
        {closeButton_,    kCloseId,          Push,      {624, 41},  u"CLOSE_BUTTON_WINMAIN1",     Plain,      kTipClose},
        {logoButton_,     kLogoId,           Push,      {152, 48},  u"LOGO_BUTTON_WINMAIN1",      Plain,      kTipVersion},
        {settingsButton_, kSettingsId,       Push,      {638, 78},  u"PROPERTY_BUTTON_WINMAIN1",  Plain,      kTipSettings},
        {helpButton_,     kHelpId,           Push,      {669, 78},  u"HELP_BUTTON_WINMAIN1",      Plain,      kTipHelp},
        {computerSound_,  kComputerSoundId, Toggle,    {275, 434}, u"PC_VOLUME_BUTTON_WINMAIN1", TwoColumns, kTipComputerSound},
    };
    // clang-format on
}

struct MAINWND::RobotButton {
    ImageButton& button;
    int id;
    ImageButtonKind kind;
    POINT place;
    const char16_t* picture;
    int looks;
    int tip;
};

std::vector<MAINWND::RobotButton> MAINWND::robotButtons() {
    using enum ImageButtonKind;
    // clang-format off
    return {
        {robotSound_, kRobotSoundId, Toggle,    {313, 434}, u"KOVA_VOLUME_BUTTON_WINMAIN1", 2, kTipRobotSound},
        {station_,    kStationId,     Toggle,    {549, 434}, u"STATION_BUTTON_WINMAIN1",     3, kTipStation},
        {connect_,    kConnectId,     Toggle,    {118, 76},  u"CONNECT_BUTTON_WINMAIN1",     1, kTipConnect},
        {remoteOn_,   kRemoteOnId,   StaysDown, {151, 76},  u"REMOTE_BUTTON_WINMAIN1",      2, kTipRemoteOn},
        {remoteOff_,  kRemoteOffId,  StaysDown, {206, 76},  u"AUTO_BUTTON_WINMAIN1",        2, kTipRemoteOff},
    };
    // clang-format on
}

MAINWND::MAINWND() : dataFile_(services_.stream, services_.database) {
    services_.audioIn.EnsureCreated();
    services_.recorder.EnsureCreated();
    services_.diary = std::make_shared<DIARYCTRL1::DIARYCTRL>();
    keyHook_ = AddKeyHook(
        [](void* self, const MSG& message) {
            static_cast<MAINWND*>(self)->OnKeyHook(message);
            return false;
        },
        this);
    messageHook_ = AddMessageHook(
        [](void* self, const MSG& message) { static_cast<MAINWND*>(self)->OnMessageHook(message); },
        this);

    AddCallback(WM_CREATE, &MAINWND::OnCreate);
    AddCallback(WM_SIZE, &MAINWND::OnSize);
    AddCallback(WM_MOVE, &MAINWND::OnMove);
    AddCallback(WM_ACTIVATEAPP, &MAINWND::OnActivateApp);
    AddCallback(WM_ENABLE, &MAINWND::UpdateKeyboardDrive);
    AddCallback(WM_CANCELMODE, &MAINWND::letGoOfKeys);
    AddCallback(WM_TIMER, &MAINWND::OnTimer);
    AddCallback(WM_CLOSE, &MAINWND::RequestClose);
    AddCallback(WM_QUERYENDSESSION, &MAINWND::OnQueryEndSession);
    AddCallback(WM_ENDSESSION, &MAINWND::OnEndSession);
    AddCallback(WM_POWERBROADCAST, &MAINWND::OnPowerBroadcast);
    AddCallback(WM_DROPFILES, &MAINWND::OnDropFiles);
    AddCallback(WM_USER, &MAINWND::OnUserMessage);
    AddCallback(FirstCopy::showMessage(), &MAINWND::showAndRaise);
    AddCallback(WM_DESTROY, &MAINWND::OnDestroy);
    addCommands();
}

MAINWND::~MAINWND() {
    RemoveKeyHook(keyHook_);
    RemoveMessageHook(messageHook_);
    DestroyWindow();
}

int MAINWND::Run(HINSTANCE instance, FirstCopy& firstCopy) {
    showSplash();
    CK_KOVA::Register();
    splash_.SetText(GetMessageText(kSplashSkin));
    LoadSkin(instance);
    splash_.SetText(GetMessageText(kSplashLibrary));
    services_.database->BuildLibrary(this, MEDIALISTER1::HelperRun::OneSecond);
    splash_.SetText(GetMessageText(kSplashSound));
    prepareServices(instance);

    splash_.SetText(GetMessageText(kSplashWindow));
    RegisterClass(instance, u"WinMain1");
    CreateMain(WS_EX_ACCEPTFILES, u"Quillon", WS_POPUP | WS_SYSMENU | WS_MINIMIZEBOX);
    RECT place;
    GetWindowRect(&place);
    RestorePlacement(u"MainWnd1", 0, SW_SHOWNORMAL, place.left, place.top, place.right,
                     place.bottom);
    setCommandKeys();
    splash_.Close();
    Update();
    SetFocus();
    firstCopy.publish(GetHwnd());
    EndSessionOnSignals();
    platform::onLostDisplay([window = GetHwnd()] { SendMessage(window, WM_ENDSESSION, true, 0); });

    services_.diary->Start();
    if (settings().connectCheck)
        connectByOwner();
    if (isConnected_) // the steps of connecting have covered that notice, so it is given anew
        isSoundLost_ = false;
    return RunMessageLoop();
}

void MAINWND::showSplash() {
    SplashLine progress{GetMessageText(kSplashStart), TEXTCOLOR_graphobj1(14), {26, 175}};
    progress.form.SetTextColor(RGB(110, 110, 110));
    progress.form.font.SetBold(true);
    splash_.Show(LoadSkinImage(u"INIT_WINMAIN1").ref(), {}, progress);
}

void MAINWND::OnProgress(int counter) {
    splash_.SetText(GetMessageText(kSplashFirstOfMusic + counter % kMusicSplashTexts));
}

bool MAINWND::LoadSkin(HINSTANCE instance) {
    volume_.Register(instance);
    pulse_.Register(instance);
    battery_.Register(instance);
    for (const RobotButton& row : robotButtons()) {
        row.button.Register(instance, row.kind);
        row.button.SetFade(GetPanelTimerDefaults().intervalMs, GetPanelTimerDefaults().steps);
        row.button.SetStateCount(row.looks);
        row.button.SetDisabledState(kDisabledLook);
        row.button.SetToolTipText(GetMessageText(row.tip));
    }
    volume_.SetToolTipText(GetMessageText(kTipVolume));

    if (!WithSkinImage(u"BASE_WINMAIN1", [&](IMAGEREF image) { SetSkinImage(image); }))
        return false;
    for (const ShellButton& row : shellButtons())
        if (!row.button.LoadSkin(row.picture, row.sheet))
            return false;
    for (const RobotButton& row : robotButtons())
        if (!WithSkinImage(row.picture,
                           [&](IMAGEREF sheet) { row.button.SetStateImage(sheet, false); }))
            return false;
    if (!WithSkinImage(u"GRAPH_0_WINMAIN1", [&](IMAGEREF image) { pulse_.SetImage(image); }))
        return false;
    for (const auto* key : {u"GRAPH_1_WINMAIN1", u"GRAPH_2_WINMAIN1", u"GRAPH_3_WINMAIN1"})
        if (!WithSkinImage(key, [&](IMAGEREF image) { pulse_.AddImage(image); }))
            return false;
    return LoadSliderSkin(volume_, {u"VOLUME_BASE_WINMAIN1", u"VOLUME_CURSOR_WINMAIN1",
                                    u"VOLUME_AC_CURSOR_WINMAIN1"}) &&
           WithSkinImage(u"BATTERY_WINMAIN1", [&](IMAGEREF sheet) { battery_.SetImage(sheet); });
}

void MAINWND::prepareServices(HINSTANCE instance) {
    auto& [robot, album, database, stream, audioIn, recorder, diary] = services_;
    album.Init(instance, database, this);
    diary->Init(database, robot);
    diaryStatus_.Init(instance, diary);
    stream->Init(
        [](const float* const* channels, int frames, void* self) {
            static_cast<MAINWND*>(self)->AudioOutSendData(STREAMCTRL1::STREAMCTRL::kChannels,
                                                          channels, frames);
        },
        this, robot);
    recorder->Init(instance, database, robot, audioIn, this);
    audioIn->Init(database, stream, robot);
    leftColumn_.Register(instance, services_, this);
    robotView_.Register(instance, services_, player().GetPlayCtrl(), this);
    mediaView_.Register(instance, services_, this);
    diaryView_.Register(instance, database, diary);
    missedEntries_.Setup(instance, database);
}

void MAINWND::OnCreate() {
    DrawBackground();
    diaryStatus_.SetParent(this);
    controller_.Create(GetInstance(), GetHwnd(), *this, this);
    dataFile_.LoadOrFirstStart();
    createTray();
    services_.stream->SetDelay(settings().soundDelayMs);
    createChildren();
    SelectView(kViewRobot);
    if (!services_.stream->Open(GetHwnd()))
        MessageBox(0, GetMessageText(kTextNoSound), kMessageCaption,
                   MB_ICONINFORMATION | MB_TOPMOST);
    services_.recorder->Prepare();
    startTimers();
    LoadStateFile([&](FILEREADER& reader) { return mediaView_.LoadState(reader); });
}

void MAINWND::createChildren() {
    for (const ShellButton& row : shellButtons())
        row.button.Create(this, row.kind, GetMessageText(row.tip), row.place.x, row.place.y,
                          row.id);
    for (const RobotButton& row : robotButtons()) {
        row.button.CreateWnd(0, kShownChild, row.place.x, row.place.y, this, row.id);
        row.button.Enable(row.id == kConnectId);
    }
    bool isMuted = false;
    double volume = 0;
    services_.stream->GetMutes(nullptr, &isMuted);
    services_.stream->GetVolumes(&volume, nullptr);
    computerSound_.SetCheck(!isMuted);
    volume_.CreateWnd(0, kShownChild, 211, 436, this, kVolumeId);
    volume_.SetValue(volume);
    pulse_.Create(0, kShownChild, 267, 74, this, kPulseId);
    SetToolTip(pulse_.GetHwnd(), GetMessageText(kTipPulse));
    updatePulse();
    battery_.Create(0, kShownChild, 408, 448, this, kBatteryId);
    SetToolTip(battery_.GetHwnd(), GetMessageText(kTipBattery));

    leftColumn_.Create(0, WS_CHILD, 120, 112, this, kSoundWindowId);
    robotView_.Create(0, WS_CHILD, 277, 112, this, kRobotWindowId);
    mediaView_.Create(0, WS_CHILD, 277, 112, this, kMediaWindowId);
    diaryView_.Create(0, WS_CHILD, 120, 112, this, kScheduleWindowId);
    album_.Create(this);
    missedEntries_.Create(0, 0, 400, 250, this);
    note(kTextWelcome);
}
