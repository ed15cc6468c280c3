#include "linkserver/window/server_windows.h"

#include <algorithm>
#include <utility>

#include "linkserver/window/icon.h"
#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "platform/text/unicode.h"
#include "platform/window/controls.h"
#include "platform/window/dialogs.h"
#include "platform/window/lost_display.h"
#include "platform/window/menus.h"
#include "platform/window/window.h"
#include "protocol/link/link_messages.h"

namespace {

constexpr uint32_t kTrayIcon = 200;
constexpr int kConnectedTip = 105, kDisconnectedTip = 106;
constexpr WPARAM kAlsoWithClients = 1; // of WM_CLOSE to the frame
const uint32_t kMessageTray = RegisterWindowMessage("VeltYrtLUMEXServerTaskTray");

enum LoginControl { kUser = 1006, kPassword = 1007, kRemember = 1008 };

/// Shown once more instead of made anew.
intptr_t versionProc(HWND dialog, uint32_t message, WPARAM, LPARAM) {
    if (message != WM_COMMAND && message != WM_CLOSE)
        return message == WM_INITDIALOG;
    ShowWindow(dialog, SW_HIDE);
    return true;
}

} // namespace

ServerWindows::ServerWindows(ServerContext& server, HWND frame)
    : server_(server),
      frame_(frame),
      resources_(platform::ResourceModule::load(platform::shippedFolder() + "LUMEXServer.dll")) {
    RegisterClass({.name = u"LUMEXServerTray", .proc = windowProc});
    window_ =
        CreateWindowEx(0, u"LUMEXServerTray", u"", WS_POPUP, 0, 0, 0, 0, 0, 0, nullptr, nullptr);
    SetWindowLongPtr(window_, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    status_ = std::make_unique<CServerStatusDlg>(server, resources_);
    stateChanged();
    platform::onLostDisplay([frame] { SendMessage(frame, WM_CLOSE, kAlsoWithClients, 0); });
}

ServerWindows::~ServerWindows() {
    HideTrayIcon(window_, kTrayIcon);
    HideMessageBox();
    for (const auto& [slot, question] : logins_)
        DestroyWindow(question.box);
    if (IsWindow(version_))
        DestroyWindow(version_);
    DestroyWindow(window_);
}

LRESULT ServerWindows::windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    auto* self = reinterpret_cast<ServerWindows*>(GetWindowLongPtr(window, GWLP_USERDATA));
    if (self && message == kMessageTray) {
        if (lParam == WM_RBUTTONDOWN)
            self->showMenu();
        return 0;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

void ServerWindows::showMenu() {
    platform::Menu menu;
    menu.addItem(-1, u"Version...", kVersion);
    menu.addItem(-1, u"Status...", kStatus);
    menu.addSeparator();
    menu.addItem(-1, u"close", kCloseServer);
    SetForegroundWindow(window_);
    command(menu.track(window_, GetCursorPos()));
}

void ServerWindows::command(int command) {
    switch (command) {
    case kVersion:
        if (!IsWindow(version_))
            version_ = CreateDialogParam(HINSTANCE(resources_), u"VERSION", 0, versionProc, 0);
        ShowWindow(version_, SW_SHOW);
        break;
    case kStatus:
        status_->show();
        break;
    case kCloseServer:
        PostMessage(frame_, WM_CLOSE, kAlsoWithClients, 0);
        break;
    }
}

void ServerWindows::stateChanged() {
    const auto& slots = server_.state.block().slots;
    const bool connected = std::ranges::any_of(
        slots, [](const ClientRecord& record) { return record.windowCount > 0; });
    if (trayShows_ == connected && IsTrayIconShown(window_, kTrayIcon))
        return;
    trayShows_ = connected;
    constexpr int kTraySize = 32;
    ShowTrayIcon(window_, kTrayIcon, kMessageTray,
                 drawIcon(connected ? LinkIcon::Connected : LinkIcon::NotConnected, kTraySize),
                 resources_->text(connected ? kConnectedTip : kDisconnectedTip));
}

void ServerWindows::robotConnected(int slot) {
    status_->onRobotConnected(server_.state.slot(slot).host);
}

/// For all the boxes that have no loop of their own.
bool ServerWindows::dispatch(const MSG& message) {
    return IsDialogMessage(GetActiveWindow(), message);
}

// --- login -------------------------------------------------------------------------------------

/// Without a loop of its own: the connection goes on meanwhile, and may end.
void ServerWindows::askLogin(int slot, const lumex::RobotLogin& login, LoginAnswer answer) {
    if (logins_.contains(slot))
        return;       // a robot that asks twice gets one answer
    HideMessageBox(); // the error of an earlier attempt
    const HWND box = CreateDialogParam(HINSTANCE(resources_), u"LOGIN", 0, loginProc,
                                       reinterpret_cast<LPARAM>(this));
    if (!box)
        return answer({});
    logins_[slot] = {box, std::move(answer)};
    SetWindowText(GetDlgItem(box, kUser), platform::toWide(login.user).c_str());
    SetWindowText(GetDlgItem(box, kPassword), platform::toWide(login.password).c_str());
    SendDlgItemMessage(box, kRemember, BM_SETCHECK, login.store, 0);
    SetWindowPos(box, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    ShowWindow(box, SW_SHOW);
}

intptr_t ServerWindows::loginProc(HWND dialog, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG)
        SetWindowLongPtr(dialog, GWLP_USERDATA, lParam);
    if (message != WM_COMMAND)
        return message == WM_INITDIALOG;
    auto* self = reinterpret_cast<ServerWindows*>(GetWindowLongPtr(dialog, GWLP_USERDATA));
    const auto text = [dialog](int control) {
        return platform::toUtf8(GetWindowText(GetDlgItem(dialog, control)));
    };
    if (LOWORD(wParam) == IDOK)
        self->endLogin(dialog, lumex::RobotLogin{text(kUser), text(kPassword),
                                                 SendDlgItemMessage(dialog, kRemember, BM_GETCHECK,
                                                                    0, 0) == BST_CHECKED});
    else if (LOWORD(wParam) == IDCANCEL)
        self->endLogin(dialog, {});
    return true;
}

void ServerWindows::endLogin(HWND box, const std::optional<lumex::RobotLogin>& login) {
    const auto found =
        std::ranges::find_if(logins_, [box](const auto& entry) { return entry.second.box == box; });
    if (found == logins_.end())
        return;
    const LoginQuestion question = std::move(found->second);
    logins_.erase(found);
    DestroyWindow(question.box);
    question.answer(login);
}

void ServerWindows::dropLogin(int slot) {
    if (const auto question = logins_.extract(slot))
        DestroyWindow(question.mapped().box);
}

HWND ServerWindows::loginWindow(int slot) const {
    const auto question = logins_.find(slot);
    return question == logins_.end() ? 0 : question->second.box;
}

// --- errors ------------------------------------------------------------------------------------

void ServerWindows::showError(const std::string& text) {
    ServerDialogs::showError(text);
    ShowMessageBox(platform::toWide(text).c_str(), u"LUMEXServer", MB_ICONERROR | MB_TOPMOST);
}

ServerDialogs* CreateServerWindows(ServerContext* server, HWND frame) {
    return new ServerWindows(*server, frame);
}
