// Skinned widgets under the pointer.
#include "platform/core/clock.h"
#include "ui/skin/dividewnd2.h"
#include "ui/skin/gauges.h"
#include "ui/skin/imagebutton.h"
#include "ui/skin/imagevaluesimplewnd2.h"
#include "ui/skin/infownd1.h"
#include "ui/skin/xycontrolwnd1.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

ui::Image solid(int width, int height, COLORREF color) {
    std::vector<uint8_t> rgba;
    for (int i = 0; i < width * height; ++i)
        rgba.insert(rgba.end(), {GetRValue(color), GetGValue(color), GetBValue(color), 255});
    const SIZE size{width, height};
    return ui::Image::adopt(CreateImageFromPixels(&size, rgba.data()));
}

/// A sheet whose cells say where they stand: red is the column, green the row, both times 16.
ui::Image sheet(int columns, int cellWidth = 20, int cellHeight = 10) {
    XS_VIDEO_video3 surface;
    surface.Create(nullptr, 0, columns * cellWidth, 8 * cellHeight);
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < 8; ++row)
            surface.FillRect({column * cellWidth, row * cellHeight, (column + 1) * cellWidth,
                              (row + 1) * cellHeight},
                             BRUSHOBJ(RGB(column * 16, row * 16, 0)));
    return ui::Image::adopt(surface.CaptureImage(nullptr));
}

/// Column and row of the cell that a button shows.
std::pair<int, int> shown(XS_VIDEOWND_wndtype1base2& button) {
    const uint32_t pixel = button.GetSurface().pixels().row(3)[3];
    return {pixel >> 20 & 0xF, pixel >> 12 & 0xF};
}

class Parent : public XS_WNDCTRL_wndctrl1 {
public:
    Parent() {
        AddCommandCallback(kAnyControl, kAnyCode, &Parent::note);
        RegisterClass(nullptr, u"WidgetsParent");
        Create(0, u"", WS_POPUP | WS_VISIBLE, 100, 100, 300, 200, {}, 0, 0);
    }
    std::vector<std::pair<int, int>> take() { return std::exchange(heard_, {}); }

private:
    void note() { heard_.push_back({LOWORD(GetWParam()), HIWORD(GetWParam())}); }
    std::vector<std::pair<int, int>> heard_;
};

class Widgets : public testing::Test {
protected:
    static constexpr uint32_t kChild = WS_CHILD | WS_VISIBLE;

    static void mouse(const XS_WNDBASE_wndbase2& window, uint32_t message, int x, int y) {
        SendMessage(window.GetHwnd(), message, 0, MAKELPARAM(x, y));
    }
    static void click(const XS_WNDBASE_wndbase2& window, int x = 5, int y = 5) {
        mouse(window, WM_LBUTTONDOWN, x, y);
        mouse(window, WM_LBUTTONUP, x, y);
    }

    Parent parent_;
};

TEST_F(Widgets, ButtonShowsItsStateAndReportsClicks) {
    XS_IMAGEBUTTON_imagebutton2 push;
    push.RegisterClass(nullptr, ImageButtonKind::Push);
    push.SetImageSheet(sheet(1).ref(), false);
    ASSERT_TRUE(push.Create(0, kChild, 10, 10, &parent_, 7));
    SIZE size;
    push.GetWindowSize(&size);
    EXPECT_EQ(size, (SIZE{20, 10}));

    EXPECT_EQ(shown(push), std::pair(0, 0));
    mouse(push, WM_MOUSEMOVE, 5, 5);
    EXPECT_EQ(shown(push), std::pair(0, 1));
    mouse(push, WM_LBUTTONDOWN, 5, 5);
    EXPECT_EQ(shown(push), std::pair(0, 2));
    mouse(push, WM_MOUSEMOVE, 50, 5); // dragged off: looks up again, and does not count
    EXPECT_EQ(shown(push), std::pair(0, 1));
    mouse(push, WM_LBUTTONUP, 50, 5);
    EXPECT_THAT(parent_.take(), IsEmpty());
    click(push);
    EXPECT_THAT(parent_.take(), ElementsAre(Pair(7, 201)));
    push.SetCheck(true);
    EXPECT_FALSE(push.IsChecked());
    push.Enable(false);
    EXPECT_EQ(shown(push), std::pair(0, 3));
    EXPECT_THAT(parent_.take(), IsEmpty());
}

TEST_F(Widgets, CheckedButtonsByKind) {
    XS_IMAGEBUTTON_imagebutton2 toggle, stays;
    XS_IMAGEBUTTON_imagebutton3 silent;
    toggle.RegisterClass(nullptr, ImageButtonKind::Toggle);
    toggle.SetVariantCount(2);
    toggle.SetDisabledVariant(1);
    toggle.SetImageSheet(sheet(2).ref(), false);
    toggle.Create(0, kChild, 0, 0, &parent_, 1);
    stays.RegisterClass(nullptr, ImageButtonKind::StaysDown);
    stays.SetImageSheet(sheet(1).ref(), false);
    stays.Create(0, kChild, 0, 20, &parent_, 2);
    silent.Register(nullptr, ImageButtonKind::Toggle);
    silent.SetStateImage(sheet(1).ref(), false);
    silent.CreateWnd(0, kChild, 0, 40, &parent_, 3);

    click(toggle);
    EXPECT_EQ(shown(toggle), std::pair(0, 5));
    click(toggle);
    click(stays);
    click(stays);
    click(silent);
    EXPECT_THAT(parent_.take(),
                ElementsAre(Pair(1, 201), Pair(1, 204), Pair(2, 201), Pair(3, 201)));

    toggle.SetCheck(true);
    toggle.SetCheck(true);
    stays.SetCheck(false);
    silent.SetCheck(false);
    EXPECT_THAT(parent_.take(), ElementsAre(Pair(1, 201), Pair(2, 204)))
        << "one of the classes tells what the program changes";
    toggle.Enable(false);
    EXPECT_EQ(shown(toggle), std::pair(1, 7));
}

TEST_F(Widgets, ThreeStateButtonGoesRound) {
    IMAGE3STATE_BUTTON1::XS_IMAGEBUTTON button;
    button.Register(nullptr);
    button.SetImageSheet(sheet(3).ref());
    button.Create(0, kChild, 0, 0, &parent_, 4);
    button.SetState(1);
    EXPECT_THAT(parent_.take(), IsEmpty());
    click(button);
    EXPECT_EQ(button.GetState(), 2);
    click(button);
    EXPECT_EQ(button.GetState(), 0);
    EXPECT_THAT(parent_.take(), ElementsAre(Pair(4, 201), Pair(4, 201)));
}

TEST_F(Widgets, SliderFollowsTheUserAndRefusesTheProgramMeanwhile) {
    IMAGEVALUESIMPLEWND2::XS_IMAGEVALUEWND slider;
    slider.Register(nullptr, IMAGEVALUESIMPLEWND2::ValueRange{10, 10});
    slider.SetPartImage(0, solid(120, 20, RGB(0, 0, 0)).ref());
    slider.SetPartImage(1, solid(6, 6, RGB(255, 0, 0)).ref());
    slider.SetPartImage(2, solid(6, 6, RGB(0, 255, 0)).ref());
    slider.CreateWnd(0, kChild, 0, 0, &parent_, 9);
    const auto at = [&](int x) { return slider.GetSurface().pixels().row(10)[x] & 0xFFFFFF; };

    EXPECT_TRUE(slider.SetValue(0.5));
    EXPECT_EQ(at(60), 0xFF0000u);
    mouse(slider, WM_LBUTTONDOWN, 30, 10); // beside the knob: it comes
    EXPECT_DOUBLE_EQ(slider.GetValue(), 0.2);
    EXPECT_EQ(at(30), 0x00FF00u);
    EXPECT_FALSE(slider.SetValue(0.9));
    mouse(slider, WM_MOUSEMOVE, 500, 10);
    mouse(slider, WM_LBUTTONUP, 500, 10);
    EXPECT_DOUBLE_EQ(slider.GetValue(), 1);
    EXPECT_EQ(at(110), 0xFF0000u);
    EXPECT_THAT(parent_.take(), ElementsAre(Pair(9, 100), Pair(9, 100), Pair(9, 102)));
}

TEST_F(Widgets, PadReportsDragsInItsOwnDirections) {
    struct Owner : XYCONTROLWND1::INTERFACECTRL {
        std::vector<std::string> heard;
        void add(const char* what, double x, double y) {
            heard.push_back(what + std::to_string(int(x * 100)) + "," +
                            std::to_string(int(y * 100)));
        }
        void OnPadDrag(int, double x, double y) override { add("drag ", x, y); }
        void OnPadDragEnd(int, double x, double y) override { add("end ", x, y); }
        void OnPadDragBegin(int, double x, double y) override { add("begin ", x, y); }
        void OnPadCenter(int, double x, double y) override { add("centre ", x, y); }
    } owner;
    XYCONTROLWND1::XS_XYCONTROLWND pad;
    pad.RegisterClass(nullptr, &owner, RGB(1, 1, 1), RGB(2, 2, 2), {5, 5, 5, 5});
    pad.SetBaseImage(0, solid(110, 110, RGB(0, 0, 0)).ref());
    pad.Create(0, kChild, 0, 0, &parent_, 3);

    EXPECT_TRUE(pad.SetPosition(0.5, -3, 0.04, 0.04, true));
    EXPECT_FALSE(pad.SetPosition(0.52, -0.99, 0.04, 0.04, true));
    EXPECT_THAT(owner.heard, IsEmpty());
    mouse(pad, WM_LBUTTONDOWN, 80, 30);
    EXPECT_FALSE(pad.SetPosition(0, 0, 0.04, 0.04, true));
    mouse(pad, WM_MOUSEMOVE, 200, -50);
    mouse(pad, WM_LBUTTONUP, 200, -50);
    mouse(pad, WM_LBUTTONDBLCLK, 50, 50);
    EXPECT_THAT(owner.heard, ElementsAre("begin 50,-100", "drag 50,50", "drag 100,100",
                                         "end 100,100", "centre 0,0"));
}

TEST_F(Widgets, GaugesShowTheirValue) {
    XS_VIDEO_video3 pair;
    pair.Create(nullptr, 0, 20, 4);
    pair.Clear(RGB(1, 0, 0));
    pair.FillRect({10, 0, 20, 4}, BRUSHOBJ(RGB(2, 0, 0)));
    const auto image = ui::Image::adopt(pair.CaptureImage(nullptr));

    IMAGEINDICATEWND2::XS_IMAGEINDICATEWND lights;
    lights.Register(nullptr, 5);
    lights.SetImage(image.ref());
    lights.Create(0, kChild, 0, 0, &parent_, 1);
    lights.SetLevel(0.5); // 2.5 of 5 cells
    std::string lit;
    for (int cell = 0; cell < 5; ++cell)
        lit += char('0' + (lights.GetSurface().pixels().row(cell * 4)[0] >> 16 & 0xF));
    EXPECT_EQ(lit, "11222");

    BATTERYLEVELWND1::XS_BATTERYLEVELWND battery;
    battery.Register(nullptr);
    battery.SetImage(solid(30, 4, RGB(255, 0, 0)).ref());
    battery.Create(0, kChild, 0, 0, &parent_, 2);
    battery.SetValue(0.4);
    const uint32_t* row = battery.GetSurface().pixels().row(1);
    EXPECT_TRUE(row[3] != 0 && row[4] == 0);
}

TEST_F(Widgets, PulseMovesWheneverItCanBeSeen) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    PULSEIMAGEWND1::XS_PULSEIMAGEWND pulse;
    pulse.Register(nullptr);
    pulse.SetImage(sheet(8).ref());
    pulse.SetSpeed(10);
    pulse.SetLoop(1);
    for (int i = 0; i < 2; ++i) {
        pulse.Create(0, kChild, 0, 0, &parent_, 1);
        const auto before = shown(pulse);
        clock.advance(400); // 40 pixels
        platform::clockMoved();
        platform::pumpWaiting();
        EXPECT_NE(shown(pulse), before);
        pulse.DestroyWindow();
    }

    pulse.Create(0, kChild, 0, 0, &parent_, 1);
    const auto moves = [&] {
        platform::pumpWaiting();
        const auto before = shown(pulse);
        clock.advance(400);
        platform::pumpWaiting();
        return shown(pulse) != before;
    };
    ShowWindow(parent_.GetHwnd(), SW_MINIMIZE);
    moves(); // its last step
    EXPECT_FALSE(moves()) << "nobody sees it";
    ShowWindow(parent_.GetHwnd(), SW_RESTORE);
    EXPECT_TRUE(moves());
    platform::setClock(nullptr);
}

TEST_F(Widgets, AFlatPulseIsNotDrawnAgain) {
    struct Pulse : PULSEIMAGEWND1::XS_PULSEIMAGEWND {
        void paint(XS_VIDEO_video3&) override { ++paints; }
        int paints = 0;
    } pulse;
    platform::ManualClock clock;
    platform::setClock(&clock);
    pulse.Register(nullptr);
    pulse.SetImage(sheet(1).ref());
    pulse.AddImage(sheet(8).ref());
    pulse.SetSpeed(10);
    pulse.SetLoop(1);
    pulse.Create(0, kChild, 0, 0, &parent_, 1);
    for (const int picture : {0, 1, 0}) {
        pulse.SetImageIndex(picture);
        platform::pumpWaiting();
        pulse.paints = 0;
        clock.advance(400);
        platform::pumpWaiting();
        EXPECT_EQ(pulse.paints > 0, picture == 1);
    }
    platform::setClock(nullptr);
}

TEST_F(Widgets, DividerReportsThePanesThatChange) {
    XS_DIVIDEWND_dividewnd2 divider;
    divider.Register(nullptr, true, 100, RGB(9, 9, 9), 4);
    divider.SetLimits(50, 80);
    divider.Create(0, kChild, 0, 0, 300, 50, &parent_, 6);
    EXPECT_THAT(parent_.take(), ElementsAre(Pair(6, 100), Pair(6, 101)));
    mouse(divider, WM_LBUTTONDOWN, 102, 10);
    mouse(divider, WM_MOUSEMOVE, 290, 10);
    mouse(divider, WM_LBUTTONUP, 290, 10);
    EXPECT_THAT(parent_.take(), ElementsAre(Pair(6, 100), Pair(6, 101)));
    EXPECT_EQ(divider.GetPosition(), 216);
    RECT first, second;
    divider.GetPaneRects(&first, &second);
    EXPECT_EQ(first, (RECT{0, 0, 216, 50}));
    EXPECT_EQ(second, (RECT{220, 0, 300, 50}));

    // Made empty, and moved to its place later: the bar comes where it was wanted.
    divider.DestroyWindow();
    divider.SetPosition(205);
    divider.Create(0, kChild, 0, 0, 0, 0, &parent_, 6);
    parent_.take();
    divider.Move(2, 29, 447, 249);
    EXPECT_EQ(divider.GetPosition(), 205);
    EXPECT_THAT(parent_.take(), ElementsAre(Pair(6, 100), Pair(6, 101)));
}

TEST_F(Widgets, WhatChangedWhileHiddenIsPaintedWithItsParent) {
    parent_.Show(false);
    INFOWND1::XS_INFOWND line;
    line.Register(nullptr, RGB(255, 255, 255), 12, nullptr);
    line.CreateWnd(0, kChild, 0, 0, 100, 20, &parent_, 5);
    platform::pumpWaiting();
    line.SetText(u"text", RGB(255, 0, 0));
    parent_.Show(true);
    EXPECT_FALSE(GetUpdateRgn(line.GetHwnd()).empty());
    platform::pumpWaiting();
    EXPECT_TRUE(GetUpdateRgn(line.GetHwnd()).empty());
}

TEST_F(Widgets, MainWindowHasItsPicturesSizeAndIsDraggedByIt) {
    XS_MAINSKINWND_wndtype1base2 window;
    window.SetSkinImage(solid(120, 60, RGB(1, 2, 3)).ref());
    window.RegisterClass(nullptr, u"WidgetsMain");
    EXPECT_EQ(XS_WNDMAIN_wndmain1::GetMainWindowHandle(), 0u);
    window.CreateMain(0, u"Main", WS_POPUP | WS_VISIBLE);
    EXPECT_EQ(XS_WNDMAIN_wndmain1::GetMainWindowHandle(), window.GetHwnd());
    RECT before, after;
    window.GetWindowRect(&before);
    EXPECT_EQ((SIZE{before.width(), before.height()}), (SIZE{120, 60}));

    SetCursorPos({before.left + 10, before.top + 10});
    mouse(window, WM_LBUTTONDOWN, 10, 10);
    SetCursorPos({before.left + 12, before.top + 9});
    mouse(window, WM_MOUSEMOVE, 12, 9);
    window.GetWindowRect(&after);
    EXPECT_EQ(after.left, before.left) << "a trembling click is no drag";
    SetCursorPos({before.left + 17, before.top + 5});
    mouse(window, WM_MOUSEMOVE, 17, 5);
    mouse(window, WM_LBUTTONUP, 10, 10);
    SetCursorPos({before.left + 90, before.top + 50});
    mouse(window, WM_MOUSEMOVE, 80, 50);
    window.GetWindowRect(&after);
    EXPECT_EQ((POINT{after.left, after.top}), (POINT{before.left + 7, before.top - 5}));

    window.SetSkinImage(solid(80, 40, RGB(1, 2, 3)).ref());
    window.GetWindowRect(&after);
    EXPECT_EQ((SIZE{after.width(), after.height()}), (SIZE{80, 40}));
    window.DestroyWindow();
    EXPECT_EQ(XS_WNDMAIN_wndmain1::GetMainWindowHandle(), 0u);
}

TEST_F(Widgets, NoneTakesTheKeyboardFocus) {
    Parent other;
    other.SetFocus();
    XS_IMAGEBUTTON_imagebutton2 button;
    button.RegisterClass(nullptr, ImageButtonKind::Push);
    button.SetImageSheet(sheet(1).ref(), false);
    button.Create(0, kChild, 10, 10, &other, 7);
    click(button);
    EXPECT_EQ(GetFocus(), other.GetHwnd());
}

} // namespace
