#pragma once
// A small desktop for tests: windows that write down what they hear, and a user who clicks.

#include "platform/window/body.h"
#include "platform/window/controls.h"
#include "platform/window/transfer.h"
#include "platform/window/window.h"

#include <QTest>
#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace desk {

struct Heard {
    HWND window;
    uint32_t message;
    WPARAM wParam;
    LPARAM lParam;
};
inline std::vector<Heard> heard;
/// Answers a message in place of the default procedure; empty: the default.
inline std::function<std::optional<LRESULT>(const Heard&)> handler;

inline LRESULT proc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    const Heard now{window, message, wParam, lParam};
    heard.push_back(now);
    if (handler)
        if (const auto answer = handler(now))
            return *answer;
    return DefWindowProc(window, message, wParam, lParam);
}

/// The numbers among `which` in the order in which they came, as (window's name, number).
inline std::vector<std::pair<std::string, uint32_t>> order(const std::map<HWND, std::string>& names,
                                                           const std::vector<uint32_t>& which) {
    std::vector<std::pair<std::string, uint32_t>> result;
    for (const Heard& each : heard)
        if (std::find(which.begin(), which.end(), each.message) != which.end() &&
            names.count(each.window))
            result.emplace_back(names.at(each.window), each.message);
    return result;
}

inline int count(HWND window, uint32_t message) {
    return int(std::count_if(heard.begin(), heard.end(), [&](const Heard& each) {
        return each.window == window && each.message == message;
    }));
}

inline HWND make(uint32_t style, HWND parent = 0, RECT place = {100, 100, 400, 300},
                 uint32_t exStyle = 0, intptr_t id = 0) {
    static const bool isRegistered = RegisterClass(
        {.name = u"DeskWnd", .proc = proc, .style = CS_DBLCLKS, .background = COLOR_WINDOW + 1});
    (void)isRegistered;
    return CreateWindowEx(exStyle, u"DeskWnd", u"Desk", style, place.left, place.top, place.width(),
                          place.height(), parent, id, nullptr, nullptr);
}

inline HWND control(const char16_t* windowClass, HWND parent, uint32_t style = 0,
                    const char16_t* text = u"", RECT place = {10, 10, 210, 110}, intptr_t id = 7) {
    return CreateWindowEx(0, windowClass, text, WS_CHILD | WS_VISIBLE | style, place.left,
                          place.top, place.width(), place.height(), parent, id, nullptr, nullptr);
}

inline QWidget* widgetOf(HWND window) {
    return platform::bodyOf(window)->widget;
}

/// Lets everything settle that is on its way.
inline void settle() {
    for (int i = 0; i < 5; ++i)
        platform::pumpUntil([] { return false; }, 2);
}

[[nodiscard]] inline bool waitFor(const std::function<bool()>& isDone) {
    // What Qt does by itself brings no message, after which the condition would be looked at.
    for (QDeadlineTimer end(10'000); !isDone() && !end.hasExpired();)
        platform::pumpUntil(isDone, 5);
    return isDone();
}

/// Returns when the desktop has put it on the screen and made it active.
inline HWND activate(HWND window) {
    QWidget* widget = widgetOf(window);
    SetForegroundWindow(window);
    EXPECT_TRUE(waitFor([&] {
        return widget->windowHandle()->isExposed() && QApplication::activeWindow() == widget;
    }));
    settle();
    return window;
}

/// An active top-level window.
inline HWND open(uint32_t style = WS_POPUP, RECT place = {100, 100, 400, 300},
                 uint32_t exStyle = 0) {
    return activate(make(style | WS_VISIBLE, 0, place, exStyle));
}

inline void click(HWND window, QPoint at, Qt::MouseButton button = Qt::LeftButton) {
    QWidget* area = platform::contentOf(window);
    QWidget* hit = area->childAt(at) ? area->childAt(at) : area;
    QTest::mouseClick(hit, button, {}, hit->mapFrom(area, at));
    settle();
}

inline void press(int key, Qt::KeyboardModifiers modifiers = {}) {
    QWidget* active = nullptr;
    ASSERT_TRUE(waitFor([&] { // until the desktop agrees with the program
        active = QApplication::activeWindow();
        return active && (!GetActiveWindow() || active == widgetOf(GetActiveWindow()));
    }));
    QTest::keyClick(active, Qt::Key(key), modifiers);
    settle();
}

class Target : public platform::DropTarget {
public:
    void dragEnter(const platform::TransferData&, uint32_t, POINT, uint32_t* effect) override {
        calls.push_back("enter");
        *effect = wanted;
    }
    void dragOver(uint32_t, POINT, uint32_t* effect) override {
        if (calls.back() != "over")
            calls.push_back("over");
        *effect = wanted;
    }
    void dragLeave() override { calls.push_back("leave"); }
    void drop(const platform::TransferData& data, uint32_t, POINT at, uint32_t* effect) override {
        calls.push_back("drop");
        dropped = data;
        place = at;
        given = *effect;
    }

    std::vector<std::string> calls;
    platform::TransferData dropped;
    POINT place;
    uint32_t wanted = DROPEFFECT_LINK, given = 0;
};

} // namespace desk
