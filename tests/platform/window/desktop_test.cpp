// What only a real X server shows: its keyboard, its pointer, its window manager.
#include "tests/platform/window/desk.h"

#include "tests/support/programs.h"

#include <gmock/gmock.h>

using namespace desk;

namespace {

class Desktop : public testing::Test {
protected:
    void SetUp() override {
        top = open();
        if (QGuiApplication::platformName() != u"xcb")
            GTEST_SKIP() << "needs tests/support/on_desktop.sh";
        heard.clear();
    }
    void TearDown() override {
        handler = nullptr;
        DestroyWindow(top);
        settle();
    }
    static void user(std::vector<std::string> actions) {
        actions.insert(actions.begin(), "xdotool");
        ASSERT_EQ(0, runProgram(actions).exitCode);
    }
    HWND top = 0;
};

TEST_F(Desktop, AHeldKeyRepeatsWithoutBeingReleased) {
    // Qt guesses wrong the more often the sooner it looks, so the loop never rests here.
    user({"keydown", "Up"});
    for (QDeadlineTimer end(20'000); count(top, WM_KEYDOWN) < 60 && !end.hasExpired();)
        platform::pumpWaiting();
    user({"keyup", "Up", "key", "Up"});
    ASSERT_TRUE(waitFor([&] { return count(top, WM_KEYUP) >= 2; }));
    std::string keys;
    for (const Heard& each : heard)
        if (each.message == WM_KEYDOWN || each.message == WM_KEYUP)
            keys += each.message == WM_KEYUP ? '^' : each.lParam & 1 << 30 ? '-' : 'v';
    EXPECT_THAT(keys, testing::MatchesRegex("v-{59,}\\^v\\^"));
}

TEST_F(Desktop, MovesAWindowAndLeavesItsButtonsWorking) {
    const HWND button = make(WS_CHILD | WS_VISIBLE, top, {0, 0, 50, 50});
    bool isMoving = false;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        if (h.message == WM_LBUTTONDOWN && h.window == top)
            isMoving = BeginDesktopMove(top);
        return std::nullopt;
    };
    user({"mousemove", "300", "200", "mousedown", "1"});
    ASSERT_TRUE(waitFor([&] { return isMoving; }));
    const std::string id = std::to_string(widgetOf(top)->winId());
    int wiggle = 0;
    EXPECT_TRUE(waitFor([&] { // the window manager takes over when it is ready
        user({"mousemove", "500", std::to_string(300 + ++wiggle % 2)});
        return runProgram({"xdotool", "getwindowgeometry", id}).output.find(" 300,") !=
               std::string::npos;
    }));
    user({"mouseup", "1"});
    RECT place;
    EXPECT_TRUE(waitFor([&] { return GetWindowRect(top, &place) && place.left == 300; }));
    user({"mousemove", "320", "230", "click", "1"});
    EXPECT_TRUE(waitFor([&] { return count(button, WM_LBUTTONUP) == 1; }));
    EXPECT_EQ(1, count(button, WM_LBUTTONDOWN));
}

TEST_F(Desktop, ADragCarriesPrivateDataWhileTimersGoOn) {
    const HWND child = make(WS_CHILD | WS_VISIBLE, top, {0, 0, 100, 100});
    Target target;
    target.wanted = DROPEFFECT_MOVE;
    target.registerWindow(child);
    user({"mousemove", "350", "150", "mousedown", "1"});
    ASSERT_TRUE(waitFor([&] { return count(top, WM_LBUTTONDOWN) > 0; }));
    SetTimer(top, 1, 10); // due again before its work is done: the pointer must get through
    int x = 340;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        if (h.message == WM_TIMER && (target.calls.empty() || target.calls.back() != "over"))
            user({"mousemove", std::to_string(x = x > 150 ? x - 40 : x ^ 1), "150"});
        else if (h.message == WM_TIMER && KillTimer(top, 1))
            user({"mouseup", "1"});
        return std::nullopt;
    };
    platform::dragDrop(top, {.formats = {{"Item", {1, 2, 3}}}}, DROPEFFECT_COPY | DROPEFFECT_MOVE);
    ASSERT_TRUE(waitFor([&] { return target.dropped.find("Item") != nullptr; }));
    EXPECT_THAT(*target.dropped.find("Item"), testing::ElementsAre(1, 2, 3));
    EXPECT_EQ(1, count(top, WM_CANCELMODE)) << "held keys are let go";
}

} // namespace
