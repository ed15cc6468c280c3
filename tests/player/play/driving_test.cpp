#include <gtest/gtest.h>

#include "player/drive/keyboard_drive.h"
#include "player/drive/kova_operation.h"

namespace {

TEST(Driving, ArrowKeysReportWhatChanges) {
    using enum KEYBOARD_DRIVE::Direction;
    const struct {
        bool shift, ctrl;
        int key;
        bool isPressed;
        int walk, head;
    } steps[] = {
        {false, false, kUp, true, kUp, kUnchanged},
        {false, false, kLeft, true, kUpLeft, kUnchanged},
        {false, false, kLeft, true, kUnchanged, kUnchanged},
        {false, false, kUp, false, kLeft, kUnchanged},
        {false, true, kUp, true, kNone, kUnchanged},
        {false, true, kLeft, false, kUnchanged, kUp},
        {true, true, kDown, true, kUnchanged, kNone},
        {false, false, kUp, false, kDown, kUnchanged},
    };
    KEYBOARD_DRIVE keys;
    int walk = 0, head = 0;
    for (const auto& step : steps) {
        keys.SetKey(step.shift, step.ctrl, step.key, step.isPressed, &walk, &head);
        EXPECT_EQ(std::pair(walk, head), std::pair(step.walk, step.head)) << &step - steps;
    }
    keys.SetEnabled(false, &walk, &head);
    EXPECT_EQ(walk, kNone);
    keys.SetKey(false, false, kUp, true, &walk, &head);
    EXPECT_EQ(walk, kUnchanged);
}

TEST(Driving, TheZonesOfTheSticksHaveTheirEdges) {
    const struct {
        double x, y, throttle, twist;
        int pattern, angle;
    } cases[] = {
        {0, -1, 0, 0, 39, 0},     {0.5, -0.5, 0, 0.3, 10, 0}, {-0.5, 0.5, 0, -0.4, 10, 0},
        {-1, -1, 0.3, 0, 63, 20}, {1, 0, -0.3, 0, 44, 40},    {1, -1, -0.31, 0, 54, 20},
        {1, 0.51, 1, 0, 40, 0},   {0, -1, 0, 0.8, 8, 0},      {0, 0, 0, -0.8, 41, 0},
    };
    for (const auto& it : cases) {
        const auto walk =
            KOVAOPERATIONCTRL1::KOVA_OPERATION::walkFor(it.x, it.y, it.throttle, it.twist);
        EXPECT_EQ(std::pair(walk.pattern, walk.angle), std::pair(it.pattern, it.angle))
            << &it - cases;
    }
}

} // namespace
