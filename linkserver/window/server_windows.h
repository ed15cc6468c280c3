#pragma once
// What the link server shows on a desktop: its picture in the tray with a menu, the status dialog,
// and questions about the login. A library of its own, which the server loads when there is a
// desktop; without one it runs without.

#include <memory>

#include "linkserver/server_context.h"
#include "linkserver/window/status_dialog.h"

class ServerWindows : public ServerDialogs {
public:
    /// `frame` ends the server on WM_CLOSE.
    ServerWindows(ServerContext& server, HWND frame);
    ~ServerWindows() override;

    bool askLogin(lumex::RobotLogin& login) override;
    void showError(const std::string& text) override;
    void stateChanged() override;
    void robotConnected() override;

    enum Command { kVersion = 16, kStatus = 32771, kCloseServer = 32774 };
    void command(int command);
    HWND statusWindow() const { return status_->window(); }

private:
    static LRESULT windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
    void showMenu();

    ServerContext& server_;
    HWND frame_;
    const platform::ResourceModule* resources_;
    HWND window_ = 0, version_ = 0;
    std::unique_ptr<CServerStatusDlg> status_;
    bool showsError_ = false;
};

extern "C" ServerDialogs* CreateServerWindows(ServerContext* server, HWND frame);
