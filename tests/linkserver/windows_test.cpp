// The server's dialogs on an invisible screen.

#include <gtest/gtest.h>

#include "linkserver/main_frame.h"
#include "linkserver/window/server_windows.h"
#include "platform/text/unicode.h"
#include "platform/window/controls.h"
#include "platform/window/dialogs.h"
#include "platform/window/window.h"
#include "standin/robot.h"

namespace {

std::u16string textOf(HWND dialog, int control) {
    return GetWindowText(GetDlgItem(dialog, control));
}

class Windows : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(frame.create());
        windows = std::make_unique<ServerWindows>(frame, frame.window());
    }
    ServerDialogs none;
    CMainFrame frame{none};
    std::unique_ptr<ServerWindows> windows;
};

/// Types into the next dialog that opens, then presses a button.
void answerDialog(const char16_t* user, int button) {
    static std::u16string typed;
    static int pressed;
    typed = user;
    pressed = button;
    RegisterClass({.name = u"Hand", .proc = [](HWND window, uint32_t message, WPARAM w, LPARAM l) {
                       const HWND dialog = GetActiveWindow();
                       if (message != WM_TIMER || !GetDlgItem(dialog, 1006))
                           return DefWindowProc(window, message, w, l);
                       SetWindowText(GetDlgItem(dialog, 1006), typed.c_str());
                       SendDlgItemMessage(dialog, 1008, BM_SETCHECK, BST_CHECKED, 0);
                       SendDlgItemMessage(dialog, pressed, BM_CLICK, 0, 0);
                       DestroyWindow(window);
                       return LRESULT(0);
                   }});
    SetTimer(CreateWindowEx(0, u"Hand", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr), 1,
             20);
}

} // namespace

TEST_F(Windows, AskForTheLogin) {
    lumex::RobotLogin login{"old", "secret", false};
    answerDialog(u"owner", IDOK);
    ASSERT_TRUE(windows->askLogin(login));
    EXPECT_EQ(login.user, "owner");
    EXPECT_EQ(login.password, "secret");
    EXPECT_TRUE(login.store);
    answerDialog(u"other", IDCANCEL);
    EXPECT_FALSE(windows->askLogin(login));
    EXPECT_EQ(login.user, "owner");
}

TEST_F(Windows, ShowWhoUsesARobot) {
    standin::Options options;
    options.address.clear();
    options.name = "Rex";
    standin::Robot robot(options);
    ASSERT_TRUE(robot.start());
    setenv("QUILLON_ROBOT_WEB_PORT", std::to_string(robot.webPort()).c_str(), 1);

    ClientRecord& record = frame.state.slot(3);
    record.windowCount = 1;
    record.windows[0] = frame.window();
    strcpy(record.host, robot.address().c_str());
    record.remote = record.lock = 1;
    record.movementMode = 4;
    windows->command(ServerWindows::kStatus);
    const HWND dialog = windows->statusWindow();
    std::u16string shown;
    EXPECT_TRUE(platform::pumpUntil(
        [&] {
            SendDlgItemMessage(dialog, 1002, CB_GETLBTEXT, 0, reinterpret_cast<LPARAM>(&shown));
            return shown == platform::toWide("Rex(" + robot.address() + ")");
        },
        10'000));
    EXPECT_EQ(textOf(dialog, 1003), u"Remote Control");
    EXPECT_EQ(textOf(dialog, 1004), u"Shutdonw");
    EXPECT_EQ(SendDlgItemMessage(dialog, 1266, LVM_GETITEMCOUNT, 0, 0), 1);
    SendDlgItemMessage(dialog, 1, BM_CLICK, 0, 0);
    platform::pumpWaiting();
    EXPECT_FALSE(IsWindowVisible(dialog));
    record = firstClientRecord();
}

TEST(RobotNames, StandBetweenTheirTags) {
    EXPECT_EQ(friendlyName("<a><friendlyName>Rex</friendlyName></a>"), "Rex");
    EXPECT_EQ(friendlyName("<friendlyName>Rex"), "");
    EXPECT_EQ(friendlyName("</friendlyName><friendlyName>"), "");
}
