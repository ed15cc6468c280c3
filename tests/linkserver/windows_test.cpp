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

} // namespace

TEST_F(Windows, AskForTheLoginOfEachRobotOnce) {
    windows->showError("of an earlier attempt"); // waits for nobody to close it
    std::vector<std::pair<int, std::optional<lumex::RobotLogin>>> answers;
    const auto ask = [&](int slot) {
        windows->askLogin(slot, {"old", "secret", false},
                          [&, slot](const auto& login) { answers.emplace_back(slot, login); });
        return windows->loginWindow(slot);
    };
    const HWND first = ask(0), second = ask(1), third = ask(2);
    EXPECT_EQ(ask(0), first);
    SetWindowText(GetDlgItem(first, 1006), u"owner");
    SendDlgItemMessage(first, 1008, BM_SETCHECK, BST_CHECKED, 0);
    SendDlgItemMessage(first, IDOK, BM_CLICK, 0, 0);
    SendDlgItemMessage(second, IDCANCEL, BM_CLICK, 0, 0);
    windows->dropLogin(2);
    for (const HWND box : {first, second, third})
        EXPECT_FALSE(IsWindow(box));
    ASSERT_EQ(answers.size(), 2u) << "none for the robot that has gone";
    ASSERT_TRUE(answers[0].second);
    EXPECT_EQ(answers[0].second->user, "owner");
    EXPECT_EQ(answers[0].second->password, "secret");
    EXPECT_TRUE(answers[0].second->store);
    EXPECT_FALSE(answers[1].second);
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
    robot.setScript({.pages = {{"*", {.status = 503}}}}); // its web server starts late
    windows->command(ServerWindows::kStatus);
    ASSERT_TRUE(robot.waitFor([](const auto& seen) { return !seen.requests.empty(); }));
    robot.setScript({});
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
