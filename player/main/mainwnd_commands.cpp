// The shell's buttons, their keys and the tray; and what the panels ask of each other.

#include "base/folders.h"
#include "platform/core/process.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"
#include "player/settings/versiondlg.h"

namespace {
constexpr uint32_t kTrayIcon = 1;
constexpr double kVolumeStep = 0.1;
} // namespace

void MAINWND::addCommands() {
    for (int view = 0; view < kViewCount; ++view)
        AddCommandCallback(kFirstViewId + view, kButtonChecked, &MAINWND::onViewButton);
    AddCommandCallback(kVolumeId, IMAGEVALUESIMPLEWND2::kSliderDragged, &MAINWND::onVolume);
    const std::pair<int, void (MAINWND::*)()> commands[] = {
        {kMinimizeId, &MAINWND::minimize},
        {kCloseId, &MAINWND::RequestClose},
        {kLogoId, &MAINWND::showVersion},
        {kSettingsId, &MAINWND::onSettings},
        {kHelpId, &MAINWND::openHelp},
        {kComputerSoundId, &MAINWND::onComputerSound},
        {kRobotSoundId, &MAINWND::onRobotSoundButton},
        {kConnectId, &MAINWND::onConnectButton},
        {kRemoteOnId, &MAINWND::onRemoteButton},
        {kRemoteOffId, &MAINWND::onRemoteButton},
        {kStationId, &MAINWND::onStationButton},
        {kCmdClose, &MAINWND::RequestClose},
        {kCmdShow, &MAINWND::showAndRaise},
        {kCmdSettings, &MAINWND::onSettings},
        {kCmdHelp, &MAINWND::openHelp},
        {kCmdComputerSound, &MAINWND::onComputerSoundKey},
        {kCmdLouder, &MAINWND::onVolumeKey},
        {kCmdSofter, &MAINWND::onVolumeKey},
        {kCmdRobotSound, &MAINWND::onRobotButtonKey},
        {kCmdConnect, &MAINWND::onRobotButtonKey},
        {kCmdRemoteOn, &MAINWND::onRobotButtonKey},
        {kCmdRemoteOff, &MAINWND::onRobotButtonKey},
        {kCmdStation, &MAINWND::onRobotButtonKey},
    };
    for (const auto& [id, handler] : commands)
        AddCommandCallback(id, kAnyCode, handler);
}

void MAINWND::setCommandKeys() {
    keys_.set(GetHwnd(), {{FALT, FunctionKey(4), kCmdClose},
                          {FCONTROL, 'O', kCmdSettings},
                          {FCONTROL, 'H', kCmdHelp},
                          {FCONTROL, 'D', kCmdConnect},
                          {FCONTROL, 'R', kCmdRemoteOn},
                          {FCONTROL, 'A', kCmdRemoteOff},
                          {FCONTROL, 'G', kCmdStation},
                          {0, FunctionKey(7), kCmdComputerSound},
                          {0, FunctionKey(8), kCmdRobotSound},
                          {FREPEATS, FunctionKey(11), kCmdSofter},
                          {FREPEATS, FunctionKey(12), kCmdLouder}});
}

/// A key does what a click on its button would do.
void MAINWND::onRobotButtonKey() {
    const int command = LOWORD(GetWParam());
    const bool staysDown = command == kCmdRemoteOn || command == kCmdRemoteOff;
    ImageButton& button = command == kCmdRobotSound  ? robotSound_
                          : command == kCmdConnect   ? connect_
                          : command == kCmdRemoteOn  ? remoteOn_
                          : command == kCmdRemoteOff ? remoteOff_
                                                     : station_;
    if (!button.IsEnabled() || (staysDown && button.GetCheck()))
        return;
    button.SetCheck(!button.GetCheck());
    button.NotifyParent(button.GetCheck() ? kButtonChecked : kButtonUnchecked);
}

// --- views and the window itself ---

void MAINWND::onViewButton() {
    SelectView(LOWORD(GetWParam()) - kFirstViewId);
}

void MAINWND::SelectView(int view) {
    for (int each = 0; each < kViewCount; ++each)
        viewButtons_[each].SetCheck(each == view);
    if (IsChild(GetHwnd(), GetFocus()))
        SetFocus(); // a text box that is hidden with its view would keep the keys
    leftColumn_.Show(view != kViewDiary);
    robotView_.Show(view == kViewRobot);
    mediaView_.Show(view == kViewMedia);
    diaryView_.Show(view == kViewDiary);
    UpdateKeyboardDrive();
}

void MAINWND::minimize() {
    ShowWindow(GetHwnd(), SW_MINIMIZE);
}

void MAINWND::showAndRaise() {
    ShowWindow(GetHwnd(), SW_RESTORE);
    SetForegroundWindow(GetHwnd());
}

void MAINWND::OnSize() {
    if (GetWParam() == SIZE_MINIMIZED) {
        letGoOfKeys();
        if (IsTrayIconShown(GetHwnd(), kTrayIcon))
            Show(false);
    }
    OnMove();
}

void MAINWND::OnMove() {
    RECT place;
    GetWindowRect(&place);
    diaryStatus_.SetOwnerRect(place);
    player().SetAskWindowRect(place);
}

void MAINWND::showVersion() {
    KOVAVERSIONDLG1::XS_VERSIONDLG().DoModal(this);
}

void MAINWND::openHelp() {
    const WSTRING file = JoinPath(PathHelpFolder(), GetMessageText(kTextHelpFile));
    platform::openDocument(platform::findForReading(platform::toUtf8(file.view())),
                           [window = GetHwnd()] { PostMessage(window, kMessageNoHelp, 0, 0); });
}

// --- the tray ---

void MAINWND::createTray() {
    const ui::Image emblem = LoadSkinImage(u"AAMAIN_MAINWND1");
    SetWindowIcon(GetHwnd(), emblem.raster());
    ShowTrayIcon(GetHwnd(), kTrayIcon, kMessageTray, emblem.raster(),
                 GetMessageText(kTipTray).GetText());
    trayMenu_.AddItem(-1, GetMessageText(kTextTrayShow), kCmdShow);
    trayMenu_.AddSeparator();
    trayCloseItem_ = trayMenu_.AddItem(-1, GetMessageText(kTextTrayClose), kCmdClose);
}

void MAINWND::removeTray() {
    HideTrayIcon(GetHwnd(), kTrayIcon);
}

void MAINWND::onTrayClick(uint32_t message) {
    if (message == WM_LBUTTONDOWN)
        return showAndRaise();
    if (message != WM_RBUTTONDOWN)
        return;
    letGoOfKeys();
    const POINT pointer = GetCursorPos();
    trayMenu_.SetItemEnabled(trayCloseItem_, IsEnabled());
    trayMenu_.Track(this, pointer.x, pointer.y, true);
}

void MAINWND::OnUserMessage() {
    if (isClosing())
        return;
    switch (GetMessageId()) {
    case kMessageTray:
        return onTrayClick(uint32_t(GetLParam()));
    case kMessageReboot:
        return waitForReboot();
    case kMessageNoHelp:
        return ShowInformation(this, GetMessageText(kTextNoHelp));
    case kMessageFilmFailed:
        return tellFilmFailure(int(GetWParam()));
    case kMessageVoiceFailed:
        return ShowInformation(this, GetMessageText(kTextVoiceNotWritten));
    }
}

// --- sound ---

void MAINWND::onVolume() {
    services_.stream->SetRobotVolume(volume_.GetValue());
    services_.stream->SetLocalVolume(volume_.GetValue());
}

void MAINWND::onVolumeKey() {
    volume_.SetValue(volume_.GetValue() +
                     (LOWORD(GetWParam()) == kCmdLouder ? kVolumeStep : -kVolumeStep));
    onVolume();
}

void MAINWND::onComputerSound() {
    services_.stream->SetLocalMute(!computerSound_.GetCheck());
}

void MAINWND::onComputerSoundKey() {
    computerSound_.SetCheck(!computerSound_.GetCheck());
    onComputerSound();
}

// --- for the panels and the game controller ---

void MAINWND::ReportMessage(int kind, const char16_t* text) {
    leftColumn_.ReportMessage(text, kind == kNoticeFailure ? kFailureColor : kNoteColor);
}

void MAINWND::OnItemFailed(const KOVAMEDIA2::MEDIA& item) {
    if (item.GetKind() != MediaKind::Radio && item.GetKind() != MediaKind::RadioFolder)
        return;
    const WSTRING text = GetMessageText(kTextStationUnplayable).Replace(u"[NAME]", item.GetTitle());
    mediaView_.panel().SetInfoText(text, kFailureColor);
    if (!viewButtons_[kViewMedia].GetCheck()) // asked for by a word, a card or an appointment
        ReportMessage(kNoticeFailure, text);
}

void MAINWND::OnRecordingFailed() {
    PostMessage(GetHwnd(), kMessageVoiceFailed, 0, 0);
}

void MAINWND::SetDance(bool on) {
    player().SetDanceEnabled(on);
    showDance(on);
}

void MAINWND::showDance(bool on) {
    head().SetDanceButtonCheck(on);
    mediaView_.panel().SetDanceCheck(on);
    note(on ? kTextDanceOn : kTextDanceOff);
}

void MAINWND::TakePhoto() {
    const PhotoResult result = robotView_.TakePhoto();
    if (result == PhotoResult::Taken)
        return head().ShowNewPhoto();
    if (result == PhotoResult::UnderWay || isClosing() || std::exchange(isPhotoMessageOpen_, true))
        return;
    ShowInformation(this, result == PhotoResult::Failed ? GetMessageText(kTextPhotoFailed)
                          : result == PhotoResult::NotSaved
                              ? GetMessageText(kTextPhotoNotSaved)
                              : GetLimitText(kTextTooManyPhotos, GetNeckPanelLimit()));
    isPhotoMessageOpen_ = false;
}

void MAINWND::OnRecordState(int state, int reason) {
    using namespace VIDEOPLAYCTRL1;
    robotView_.SetRobotState(state);
    const bool isByOwner = state == kRecordOpening && reason == 0;
    if (isByOwner || (state == kRecordFinished && reason == 0))
        toldFilmFailure_ = 0;
    if ((state != kRecordFailed && state != kRecordFinished) || reason == 0 ||
        reason == kRecordCameraStopped)
        return;
    const int text = reason == kRecordCannotOpen ? kTextFilmCannotOpen
                     : reason == kRecordDiskFull ? kTextFilmDiskFull
                     : reason == kRecordNoFolder ? kTextFilmNoFolder
                                                 : kTextFilmFailed;
    if (closing_ == Closing::Running) // no message comes any more
        return tellFilmFailure(text);
    PostMessage(GetHwnd(), kMessageFilmFailed, text, 0); // this may be inside a robot event
}

void MAINWND::tellFilmFailure(int text) {
    if (isSessionEnding_ || text == toldFilmFailure_ || std::exchange(isFilmMessageOpen_, true))
        return;
    toldFilmFailure_ = text;
    MessageBox(GetHwnd(), GetMessageText(text), u"Message", MB_ICONINFORMATION);
    isFilmMessageOpen_ = false;
}
