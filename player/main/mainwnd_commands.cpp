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
    for (int view = 0; view < VIEW_COUNT; ++view)
        AddCommandCallback(ID_FIRST_VIEW + view, IBN_CHECKED, &MAINWND::onViewButton);
    AddCommandCallback(ID_VOLUME, IMAGEVALUESIMPLEWND2::IVN_DRAGGED, &MAINWND::onVolume);
    const std::pair<int, void (MAINWND::*)()> commands[] = {
        {ID_MINIMIZE, &MAINWND::minimize},
        {ID_CLOSE, &MAINWND::RequestClose},
        {ID_LOGO, &MAINWND::showVersion},
        {ID_SETTINGS, &MAINWND::onSettings},
        {ID_HELP, &MAINWND::openHelp},
        {ID_COMPUTER_SOUND, &MAINWND::onComputerSound},
        {ID_ROBOT_SOUND, &MAINWND::onRobotSoundButton},
        {ID_CONNECT, &MAINWND::onConnectButton},
        {ID_REMOTE_ON, &MAINWND::onRemoteButton},
        {ID_REMOTE_OFF, &MAINWND::onRemoteButton},
        {ID_STATION, &MAINWND::onStationButton},
        {CMD_CLOSE, &MAINWND::RequestClose},
        {CMD_SHOW, &MAINWND::showAndRaise},
        {CMD_SETTINGS, &MAINWND::onSettings},
        {CMD_HELP, &MAINWND::openHelp},
        {CMD_COMPUTER_SOUND, &MAINWND::onComputerSoundKey},
        {CMD_LOUDER, &MAINWND::onVolumeKey},
        {CMD_SOFTER, &MAINWND::onVolumeKey},
        {CMD_ROBOT_SOUND, &MAINWND::onRobotButtonKey},
        {CMD_CONNECT, &MAINWND::onRobotButtonKey},
        {CMD_REMOTE_ON, &MAINWND::onRobotButtonKey},
        {CMD_REMOTE_OFF, &MAINWND::onRobotButtonKey},
        {CMD_STATION, &MAINWND::onRobotButtonKey},
    };
    for (const auto& [id, handler] : commands)
        AddCommandCallback(id, kAnyCode, handler);
}

void MAINWND::setCommandKeys() {
    keys_.set(GetHwnd(), {{FALT, FunctionKey(4), CMD_CLOSE},
                          {FCONTROL, 'O', CMD_SETTINGS},
                          {FCONTROL, 'H', CMD_HELP},
                          {FCONTROL, 'D', CMD_CONNECT},
                          {FCONTROL, 'R', CMD_REMOTE_ON},
                          {FCONTROL, 'A', CMD_REMOTE_OFF},
                          {FCONTROL, 'G', CMD_STATION},
                          {0, FunctionKey(7), CMD_COMPUTER_SOUND},
                          {0, FunctionKey(8), CMD_ROBOT_SOUND},
                          {0, FunctionKey(11), CMD_SOFTER},
                          {0, FunctionKey(12), CMD_LOUDER}});
}

/// A key does what a click on its button would do.
void MAINWND::onRobotButtonKey() {
    const int command = LOWORD(GetWParam());
    const bool staysDown = command == CMD_REMOTE_ON || command == CMD_REMOTE_OFF;
    ImageButton& button = command == CMD_ROBOT_SOUND  ? robotSound_
                          : command == CMD_CONNECT    ? connect_
                          : command == CMD_REMOTE_ON  ? remoteOn_
                          : command == CMD_REMOTE_OFF ? remoteOff_
                                                      : station_;
    if (!button.IsEnabled() || (staysDown && button.GetCheck()))
        return;
    button.SetCheck(!button.GetCheck());
    button.NotifyParent(button.GetCheck() ? IBN_CHECKED : IBN_UNCHECKED);
}

// --- views and the window itself ---

void MAINWND::onViewButton() {
    SelectView(LOWORD(GetWParam()) - ID_FIRST_VIEW);
}

void MAINWND::SelectView(int view) {
    for (int each = 0; each < VIEW_COUNT; ++each)
        viewButtons_[each].SetCheck(each == view);
    if (IsChild(GetHwnd(), GetFocus()))
        SetFocus(); // a text box that is hidden with its view would keep the keys
    leftColumn_.Show(view != VIEW_DIARY);
    robotView_.Show(view == VIEW_ROBOT);
    mediaView_.Show(view == VIEW_MEDIA);
    diaryView_.Show(view == VIEW_DIARY);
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
    const WSTRING file = JoinPath(PathHelpFolder(), GetMessageText(TEXT_HELP_FILE));
    platform::openDocument(platform::findForReading(platform::toUtf8(file.view())),
                           [window = GetHwnd()] { PostMessage(window, MESSAGE_NO_HELP, 0, 0); });
}

// --- the tray ---

void MAINWND::createTray() {
    const ui::Image emblem = LoadSkinImage(u"AAMAIN_MAINWND1");
    SetWindowIcon(GetHwnd(), emblem.raster());
    ShowTrayIcon(GetHwnd(), kTrayIcon, MESSAGE_TRAY, emblem.raster(),
                 GetMessageText(TIP_TRAY).GetText());
    trayMenu_.AddItem(-1, GetMessageText(TEXT_TRAY_SHOW), CMD_SHOW);
    trayMenu_.AddSeparator();
    trayCloseItem_ = trayMenu_.AddItem(-1, GetMessageText(TEXT_TRAY_CLOSE), CMD_CLOSE);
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
    case MESSAGE_TRAY:
        return onTrayClick(uint32_t(GetLParam()));
    case MESSAGE_REBOOT:
        return waitForReboot();
    case MESSAGE_NO_HELP:
        return ShowInformation(this, GetMessageText(TEXT_NO_HELP));
    case MESSAGE_FILM_FAILED:
        MessageBox(GetHwnd(), GetMessageText(int(GetWParam())), u"Message", MB_ICONINFORMATION);
        return;
    }
}

// --- sound ---

void MAINWND::onVolume() {
    services_.stream->SetRobotVolume(volume_.GetValue());
    services_.stream->SetLocalVolume(volume_.GetValue());
}

void MAINWND::onVolumeKey() {
    volume_.SetValue(volume_.GetValue() +
                     (LOWORD(GetWParam()) == CMD_LOUDER ? kVolumeStep : -kVolumeStep));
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
    leftColumn_.ReportMessage(text, kind == NOTICE_FAILURE ? kFailureColor : kNoteColor);
}

void MAINWND::OnItemFailed(const KOVAMEDIA2::MEDIA& item) {
    if (item.GetKind() != MediaKind::Radio && item.GetKind() != MediaKind::RadioFolder)
        return;
    const WSTRING text =
        GetMessageText(TEXT_STATION_UNPLAYABLE).Replace(u"[NAME]", item.GetTitle());
    mediaView_.panel().SetInfoText(text, kFailureColor);
    if (!viewButtons_[VIEW_MEDIA].GetCheck()) // asked for by a word, a card or an appointment
        ReportMessage(NOTICE_FAILURE, text);
}

void MAINWND::SetDance(bool on) {
    player().SetDanceEnabled(on);
    showDance(on);
}

void MAINWND::showDance(bool on) {
    head().SetDanceButtonCheck(on);
    mediaView_.panel().SetDanceCheck(on);
    note(on ? TEXT_DANCE_ON : TEXT_DANCE_OFF);
}

void MAINWND::TakePhoto() {
    const PhotoResult result = robotView_.TakePhoto();
    if (result == PhotoResult::Taken)
        return head().ShowNewPhoto();
    if (result == PhotoResult::UnderWay || isClosing() || std::exchange(isPhotoMessageOpen_, true))
        return;
    ShowInformation(this, result == PhotoResult::Failed
                              ? GetMessageText(TEXT_PHOTO_FAILED)
                              : GetLimitText(TEXT_TOO_MANY_PHOTOS, GetNeckPanelLimit()));
    isPhotoMessageOpen_ = false;
}

void MAINWND::OnRecordState(int state, int reason) {
    using namespace VIDEOPLAYCTRL1;
    robotView_.SetRobotState(state);
    if (state != RECORD_FAILED || reason == RECORD_CAMERA_STOPPED)
        return;
    const int text = reason == RECORD_CANNOT_OPEN ? TEXT_FILM_CANNOT_OPEN
                     : reason == RECORD_DISK_FULL ? TEXT_FILM_DISK_FULL
                     : reason == RECORD_NO_FOLDER ? TEXT_FILM_NO_FOLDER
                                                  : TEXT_FILM_FAILED;
    PostMessage(GetHwnd(), MESSAGE_FILM_FAILED, text, 0); // this may be inside a robot event
}
