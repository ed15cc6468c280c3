#include "tests/platform/window/desk.h"

#include <QSignalSpy>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace desk;
using testing::ElementsAre;
using testing::Pair;

namespace {

class Windows : public testing::Test {
protected:
    void SetUp() override { heard.clear(); }
    void TearDown() override {
        handler = nullptr;
        for (const HWND each : platform::threadWindows())
            DestroyWindow(each);
        settle();
    }
};

TEST_F(Windows, CreationAndEndComeInOrder) {
    const HWND top = make(WS_POPUP | WS_VISIBLE);
    const HWND child = make(WS_CHILD | WS_VISIBLE, top, {0, 0, 50, 50});
    const std::map<HWND, std::string> names = {{top, "top"}, {child, "child"}};
    EXPECT_THAT(order(names, {WM_CREATE, WM_SIZE, WM_SHOWWINDOW}),
                ElementsAre(Pair("top", WM_CREATE), Pair("top", WM_SIZE),
                            Pair("top", WM_SHOWWINDOW), Pair("child", WM_CREATE),
                            Pair("child", WM_SIZE), Pair("child", WM_SHOWWINDOW)));
    heard.clear();
    DestroyWindow(top);
    EXPECT_THAT(order(names, {WM_DESTROY, WM_NCDESTROY}),
                ElementsAre(Pair("top", WM_DESTROY), Pair("child", WM_DESTROY),
                            Pair("child", WM_NCDESTROY), Pair("top", WM_NCDESTROY)));
}

TEST_F(Windows, PaintsOnceWhatIsInvalid) {
    const HWND top = make(WS_POPUP | WS_VISIBLE);
    settle();
    EXPECT_EQ(1, count(top, WM_PAINT));
    heard.clear();
    RECT painted;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        if (h.message != WM_PAINT)
            return std::nullopt;
        PAINTSTRUCT paint;
        HDC context = BeginPaint(top, &paint);
        painted = paint.rcPaint;
        context->fillRect({0, 0, 1000, 1000}, RGB(200, 0, 0));
        EndPaint(top, &paint);
        return 0;
    };
    const RECT left = {0, 0, 10, 10}, right = {20, 0, 30, 10};
    InvalidateRect(top, &left);
    InvalidateRect(top, &right);
    settle();
    EXPECT_EQ(1, count(top, WM_PAINT));
    EXPECT_EQ((RECT{0, 0, 30, 10}), painted);
    const platform::Raster picture = GrabWindow(top);
    EXPECT_EQ(0xFFC80000, picture.row(5)[5]);
    EXPECT_NE(0xFFC80000, picture.row(5)[15]); // between both parts
    EXPECT_EQ(0xFFC80000, picture.row(5)[25]);
}

TEST_F(Windows, DrawingLastsAndLetsTheParentShow) {
    const HWND top = make(WS_POPUP | WS_VISIBLE);
    const HWND child = make(WS_CHILD | WS_VISIBLE, top, {10, 10, 30, 30});
    settle();
    HDC context = GetDC(top);
    context->fillRect({0, 0, 300, 200}, RGB(0, 0, 200));
    ReleaseDC(top, context);
    const std::vector<uint8_t> half = [] {
        std::vector<uint8_t> bits(20 * 20 * 4, 0);
        for (int i = 0; i < 10 * 20; ++i)
            bits[size_t(i) * 4] = bits[size_t(i) * 4 + 3] = 255; // the upper half is red
        return bits;
    }();
    ShowRaster(child, platform::Raster({half.data(), 20, 20}));
    const platform::Raster picture = GrabWindow(top);
    EXPECT_EQ(0xFFFF0000, picture.row(15)[15]);
    EXPECT_EQ(0xFF0000C8, picture.row(25)[15]);
    EXPECT_EQ(0xFF0000C8, picture.row(50)[50]);
}

TEST_F(Windows, ShownPictureAndItsSourceChangeApart) {
    const HWND top = make(WS_POPUP | WS_VISIBLE, 0, {0, 0, 40, 40});
    settle();
    const RECT all{0, 0, 40, 40}, left{0, 0, 20, 40};
    const COLORREF red = RGB(255, 0, 0), green = RGB(0, 255, 0), blue = RGB(0, 0, 255);
    const auto shown = [&](int x) { return GrabWindow(top).row(10)[x]; };
    platform::Raster source(40, 40, platform::Raster::Kind::Opaque);
    source.context().fillRect(all, red);
    ShowRaster(top, source);

    source.context().fillRect(left, blue);
    EXPECT_EQ(0xFFFF0000, shown(10));
    ShowRaster(top, source);
    source.erase();
    EXPECT_EQ(0xFF0000FF, shown(10));
    EXPECT_EQ(0xFF000000, source.row(10)[10]);

    ShowRaster(top, source);
    const HDC context = GetDC(top);
    context->fillRect(left, green);
    EXPECT_EQ(0xFF000000, source.row(10)[10]);
    source.context().fillRect(all, red);
    ShowRaster(top, source); // a context that is open meanwhile goes on
    context->fillRect(left, blue);
    ReleaseDC(top, context);
    EXPECT_EQ(0xFF0000FF, shown(10));
    EXPECT_EQ(0xFFFF0000, shown(30));
}

TEST_F(Windows, PointerGoesToTheCaptureElseToWhatLiesBelow) {
    const HWND top = open();
    const HWND left = make(WS_CHILD | WS_VISIBLE, top, {0, 0, 50, 50});
    const HWND right = make(WS_CHILD | WS_VISIBLE, top, {50, 0, 100, 50});
    settle();
    click(left, {5, 6});
    EXPECT_EQ(1, count(left, WM_LBUTTONDOWN));
    EXPECT_EQ(1, count(left, WM_LBUTTONUP));

    for (const bool captures : {false, true}) {
        heard.clear();
        QTest::mousePress(widgetOf(left), Qt::LeftButton, {}, {5, 5});
        settle();
        if (captures)
            SetCapture(left);
        QTest::mouseRelease(widgetOf(left), Qt::LeftButton, {}, {60, 5});
        settle();
        EXPECT_EQ(captures ? 1 : 0, count(left, WM_LBUTTONUP));
        EXPECT_EQ(captures ? 0 : 1, count(right, WM_LBUTTONUP));
        ReleaseCapture();
        EXPECT_EQ(captures ? 1 : 0, count(left, WM_CAPTURECHANGED));
    }

    heard.clear();
    EnableWindow(left, false);
    click(left, {5, 5});
    EXPECT_EQ(0, count(left, WM_LBUTTONDOWN));
    EXPECT_EQ(1, count(top, WM_LBUTTONDOWN)); // its parent takes part
}

TEST_F(Windows, KeysFollowTheFocus) {
    const HWND top = open();
    const HWND a = make(WS_CHILD | WS_VISIBLE, top, {0, 0, 50, 50});
    const HWND b = make(WS_CHILD | WS_VISIBLE, top, {50, 0, 100, 50});
    settle();
    EXPECT_EQ(top, GetFocus());
    SetFocus(a);
    heard.clear();
    EXPECT_EQ(a, SetFocus(b));
    EXPECT_THAT(order({{a, "a"}, {b, "b"}}, {WM_SETFOCUS, WM_KILLFOCUS}),
                ElementsAre(Pair("a", WM_KILLFOCUS), Pair("b", WM_SETFOCUS)));
    press(Qt::Key_Q);
    EXPECT_EQ(1, count(b, WM_KEYDOWN));
    EXPECT_EQ(1, count(b, WM_CHAR));
    EXPECT_EQ(1, count(b, WM_KEYUP));
    // As Qt passes it on after a screen reader has heard it.
    QCoreApplication::postEvent(widgetOf(top)->windowHandle(),
                                new QKeyEvent(QEvent::KeyPress, Qt::Key_Up, {}));
    EXPECT_TRUE(waitFor([&] { return count(b, WM_KEYDOWN) == 2; }));
    DestroyWindow(b);
    EXPECT_EQ(top, GetFocus());
}

TEST_F(Windows, ADragMayLeaveThePointerWhereItIs) {
    const HWND top = open();
    const POINT start = {200, 200};
    SetCursorPos(start);
    BeginRelativeMouse(top);
    EXPECT_EQ(top, GetCapture());
    SetCursorPos({210, 205});
    EXPECT_EQ((POINT{10, 5}), TakeRelativeMouse());
    SetCursorPos({360, 205}); // far enough to be put back
    EXPECT_EQ((POINT{150, 0}), TakeRelativeMouse());
    EXPECT_EQ(start, GetCursorPos());
    SetCursorPos({193, 200});
    EXPECT_EQ((POINT{-7, 0}), TakeRelativeMouse());
    EndRelativeMouse();
    EXPECT_EQ(start, GetCursorPos());
    EXPECT_EQ(0u, GetCapture());
}

TEST_F(Windows, AnotherWindowTakesFocusAndGivesItBack) {
    const HWND first = open();
    const HWND child = make(WS_CHILD | WS_VISIBLE, first, {0, 0, 50, 50});
    SetFocus(child);
    settle();
    const HWND second = make(WS_POPUP | WS_VISIBLE, first, {500, 100, 600, 200});
    settle();
    EXPECT_EQ(second, GetActiveWindow());
    EXPECT_EQ(second, GetFocus());
    DestroyWindow(second);
    settle();
    EXPECT_EQ(first, GetActiveWindow());
    EXPECT_EQ(child, GetFocus());
}

TEST_F(Windows, OrderOfChildrenIsTheOrderOfTheTabKey) {
    const HWND top = open();
    const HWND a = make(WS_CHILD, top), b = make(WS_CHILD, top), c = make(WS_CHILD, top);
    EXPECT_THAT(GetChildWindows(top), ElementsAre(a, b, c));
    SetWindowPos(a, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
    EXPECT_THAT(GetChildWindows(top), ElementsAre(b, c, a));
    SetWindowPos(a, b, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
    EXPECT_THAT(GetChildWindows(top), ElementsAre(b, a, c));
    SetWindowPos(c, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
    EXPECT_THAT(GetChildWindows(top), ElementsAre(c, b, a));
}

TEST_F(Windows, TheUserMayMakeAWindowOnlyAsSmallAsItAllows) {
    handler = [](const Heard& h) -> std::optional<LRESULT> {
        if (h.message != WM_GETMINMAXINFO)
            return std::nullopt;
        reinterpret_cast<MINMAXINFO*>(h.lParam)->ptMinTrackSize = {120, 90};
        return 0;
    };
    const HWND top = open(WS_OVERLAPPEDWINDOW);
    heard.clear();
    const QSignalSpy answers(widgetOf(top)->windowHandle(),
                             &QWindow::heightChanged); // the desktop's
    widgetOf(top)->resize(10, 10);
    ASSERT_TRUE(waitFor([&] { return count(top, WM_SIZE) > 0 && answers.size() == 1; }));
    RECT client;
    GetClientRect(top, &client);
    EXPECT_EQ((RECT{0, 0, 120, 90}), client);
    EXPECT_EQ(1, count(top, WM_SIZE));

    // The program itself can do no more, and is told once of what it has done.
    heard.clear();
    SetWindowPos(top, 0, 0, 0, 50, 200, SWP_NOZORDER | SWP_NOMOVE);
    ASSERT_TRUE(waitFor([&] { return answers.size() == 2; }));
    const QSignalSpy moves(widgetOf(top)->windowHandle(), &QWindow::xChanged);
    SetWindowPos(top, 0, 150, 160, 0, 0, SWP_NOZORDER | SWP_NOSIZE);
    ASSERT_TRUE(waitFor([&] { return !moves.isEmpty(); }));
    RECT place;
    GetWindowRect(top, &place);
    EXPECT_EQ((RECT{150, 160, 270, 360}), place);
    EXPECT_EQ(1, count(top, WM_SIZE));
    EXPECT_EQ(1, count(top, WM_MOVE));
    widgetOf(top)->close();
    settle();
    EXPECT_EQ(1, count(top, WM_CLOSE));
    EXPECT_FALSE(IsWindow(top));
}

TEST_F(Windows, AMinimisedWindowMayHideUntilItIsRestored) {
    const HWND top = open(WS_POPUP | WS_MINIMIZEBOX);
    std::vector<WPARAM> states;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        if (h.message == WM_SIZE)
            states.push_back(h.wParam);
        if (h.message == WM_SIZE && h.wParam == SIZE_MINIMIZED)
            ShowWindow(h.window, SW_HIDE);
        return std::nullopt;
    };
    for (int i = 0; i < 2; ++i) {
        if (i == 1)
            ShowWindow(top, SW_MINIMIZE);
        else // as the desktop does it
            QMetaObject::invokeMethod(widgetOf(top), &QWidget::showMinimized, Qt::QueuedConnection);
        EXPECT_TRUE(platform::pumpUntil([&] { return !IsWindowVisible(top); }, 2000));
        platform::pumpUntil([] { return false; }, 100); // a real desktop agrees late
        EXPECT_FALSE(widgetOf(top)->isVisible());
        ShowWindow(top, SW_SHOW);
        ShowWindow(top, SW_RESTORE);
        platform::pumpUntil([] { return false; }, 100);
        EXPECT_TRUE(IsWindowVisible(top));
        EXPECT_FALSE(IsIconic(top));
    }
    EXPECT_EQ((std::vector<WPARAM>{SIZE_MINIMIZED, SIZE_RESTORED, SIZE_MINIMIZED, SIZE_RESTORED}),
              states);
}

TEST_F(Windows, ADisabledWindowIsNotClosedByTheDesktop) {
    const HWND top = open(WS_OVERLAPPEDWINDOW);
    const HWND dialog = activate(make(WS_POPUP | WS_VISIBLE, top));
    const HWND other = open();
    EnableWindow(top, false);
    ASSERT_EQ(other, GetActiveWindow());
    widgetOf(top)->close();
    EXPECT_TRUE(waitFor([&] { return GetActiveWindow() == dialog; }));
    EXPECT_EQ(0, count(top, WM_CLOSE));
}

TEST_F(Windows, AScrollBarTellsWhatTheUserWants) {
    const HWND strip = make(WS_CHILD | WS_VISIBLE | WS_HSCROLL, open(), {0, 0, 200, 60});
    EXPECT_EQ(801, SetScrollInfo(strip, SB_HORZ, {.nMax = 1000, .nPage = 200, .nPos = 5000}));
    click(strip, {20, 55});
    ASSERT_EQ(1, count(strip, WM_HSCROLL));
    EXPECT_EQ(SB_PAGELEFT, LOWORD(std::ranges::find(heard, WM_HSCROLL, &Heard::message)->wParam));

    SetScrollInfo(strip, SB_HORZ, {.fMask = SIF_RANGE, .nMax = 150}); // all of it has room
    SCROLLINFO now;
    ASSERT_TRUE(GetScrollInfo(strip, SB_HORZ, &now));
    EXPECT_EQ(std::pair(0, 200), std::pair(now.nPos, now.nPage));
    click(strip, {20, 55});
    EXPECT_EQ(1, count(strip, WM_LBUTTONDOWN)) << "the bar is gone";
}

TEST_F(Windows, HiddenWindowsNeedNoDisplay) {
    const HWND hidden = make(WS_POPUP, 0, {0, 0, 0, 0});
    SetTimer(hidden, 1, 5);
    platform::pumpUntil([&] { return count(hidden, WM_TIMER) > 0; }, 1000);
    EXPECT_GT(count(hidden, WM_TIMER), 0);
    EXPECT_EQ(nullptr, widgetOf(hidden));
}

} // namespace
