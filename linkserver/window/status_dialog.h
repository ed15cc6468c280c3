#pragma once
// Which programs use a robot, and who controls it.

#include <string>
#include <vector>

#include "linkserver/server_context.h"
#include "linkserver/window/robot_names.h"

namespace platform {
class ResourceModule;
}

class CServerStatusDlg {
public:
    CServerStatusDlg(ServerContext& server, const platform::ResourceModule* resources);
    ~CServerStatusDlg();

    void show();
    HWND window() const { return dialog_; }
    void onRobotConnected(const std::string& host);

private:
    enum Control {
        kClose = 1,
        kRobots = 1002,
        kRemote = 1003,
        kMode = 1004,
        kHelloCount = 1009,
        kConnection = 1011,
        kLock = 1012,
        kRenewal = 1023,
        kClients = 1266,
    };
    static intptr_t dialogProc(HWND dialog, uint32_t message, WPARAM wParam, LPARAM lParam);
    bool handle(uint32_t message, WPARAM wParam);
    void insertColumns();
    void refill();
    void refresh();
    int chosenSlot();

    ServerContext& server_;
    const platform::ResourceModule* resources_;
    HWND dialog_ = 0;
    RobotNames names_;
    std::vector<int> slots_;                               ///< of the robots in the box
    std::vector<std::u16string> robots_;                   ///< as the box shows them
    std::vector<std::pair<std::u16string, bool>> clients_; ///< as the list shows them
};
