#pragma once
// What the link server shows on a desktop: its picture in the tray with a menu, the status dialog,
// and questions about the login. A library of its own, which the server loads when there is a
// desktop; without one it runs without.

#include <map>
#include <memory>
#include <optional>

#include "linkserver/server_context.h"
#include "linkserver/window/status_dialog.h"

class ServerWindows : public ServerDialogs {
public:
    /// `frame` ends the server on WM_CLOSE.
    ServerWindows(ServerContext& server, HWND frame);
    ~ServerWindows() override;

    void askLogin(int slot, const lumex::RobotLogin& login, LoginAnswer answer) override;
    void dropLogin(int slot) override;
    void showError(const std::string& text) override;
    void stateChanged() override;
    void robotConnected(int slot) override;
    bool dispatch(const MSG& message) override;

    enum Command { kVersion = 16, kStatus = 32771, kCloseServer = 32774 };
    void command(int command);
    HWND statusWindow() const { return status_->window(); }
    /// 0 while the owner is not asked.
    HWND loginWindow(int slot) const;

private:
    struct LoginQuestion {
        HWND box;
        LoginAnswer answer;
    };

    static intptr_t loginProc(HWND dialog, uint32_t message, WPARAM wParam, LPARAM lParam);
    void endLogin(HWND box, const std::optional<lumex::RobotLogin>& login);
    static LRESULT windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
    void showMenu();

    ServerContext& server_;
    HWND frame_;
    const platform::ResourceModule* resources_;
    HWND window_ = 0, version_ = 0;
    std::unique_ptr<CServerStatusDlg> status_;
    std::map<int, LoginQuestion> logins_; ///< by slot
    std::optional<bool> trayShows_;       ///< that a robot is connected
};

extern "C" ServerDialogs* CreateServerWindows(ServerContext* server, HWND frame);
