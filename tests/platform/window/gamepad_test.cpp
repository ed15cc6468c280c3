#include "platform/window/gamepad/gamepad.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace {

/// A controller made of software.
class Stick {
public:
    explicit Stick(SDL_JoystickType type, int axes = SDL_CONTROLLER_AXIS_MAX)
        : device_(SDL_JoystickAttachVirtual(type, axes, SDL_CONTROLLER_BUTTON_MAX, 1)),
          stick_(SDL_JoystickOpen(device_)) {}
    ~Stick() {
        SDL_JoystickClose(stick_);
        SDL_JoystickDetachVirtual(device_);
    }
    void axis(int axis, int value) { SDL_JoystickSetVirtualAxis(stick_, axis, Sint16(value)); }
    void button(int button, bool isDown) { SDL_JoystickSetVirtualButton(stick_, button, isDown); }
    void hat(int value) { SDL_JoystickSetVirtualHat(stick_, 0, Uint8(value)); }

private:
    int device_;
    SDL_Joystick* stick_;
};

TEST(Gamepad, ReportsWhatChanges) {
    GAMEPAD pad;
    ASSERT_TRUE(pad.Enumerate(nullptr));
    const int before = pad.GetDeviceCount();
    std::u16string name;
    GUID id;
    EXPECT_FALSE(pad.GetDeviceInfo(before, &name, &id));
    EXPECT_FALSE(pad.Poll());

    auto stick = std::make_unique<Stick>(SDL_JOYSTICK_TYPE_FLIGHT_STICK);
    ASSERT_TRUE(pad.Enumerate(nullptr));
    ASSERT_EQ(before + 1, pad.GetDeviceCount());
    ASSERT_TRUE(pad.GetDeviceInfo(before, &name, &id));
    ASSERT_TRUE(pad.Open(nullptr, 0, id));
    bool changed = true, pressed = true;
    double value = 0;
    int hat = 0;
    EXPECT_FALSE(pad.GetAxis(0, &changed, &value)); // nothing was read yet

    stick->axis(0, -32768);
    ASSERT_TRUE(pad.Poll());
    EXPECT_TRUE(pad.GetAxis(0, &changed, &value));
    EXPECT_EQ(-1, value);
    EXPECT_FALSE(changed); // the first reading is where it starts

    stick->axis(2, 16384);
    stick->button(5, true);
    stick->hat(SDL_HAT_RIGHTUP);
    ASSERT_TRUE(pad.Poll());
    EXPECT_TRUE(pad.GetRotation(2, &changed, &value));
    EXPECT_TRUE(changed);
    EXPECT_EQ(0.5, value);
    EXPECT_TRUE(pad.GetButton(5, &changed, &pressed));
    EXPECT_TRUE(changed && pressed);
    EXPECT_TRUE(pad.GetPov(0, &changed, &hat));
    EXPECT_TRUE(changed);
    EXPECT_EQ(4500, hat);
    EXPECT_TRUE(pad.GetPov(1, &changed, &hat));
    EXPECT_EQ(-1, hat);
    EXPECT_FALSE(pad.GetButton(128, &changed, &pressed));
    EXPECT_FALSE(pad.GetAxis(5, &changed, &value));

    // Unplugged and plugged in again.
    stick.reset();
    EXPECT_FALSE(pad.Poll());
    stick = std::make_unique<Stick>(SDL_JOYSTICK_TYPE_FLIGHT_STICK);
    ASSERT_TRUE(pad.Poll());
    EXPECT_TRUE(pad.GetButton(5, &changed, &pressed));
    EXPECT_TRUE(changed && !pressed);
}

TEST(Gamepad, TheThirdOfThreeAxesIsTheLever) {
    constexpr int kLever = 3, kTwist = 2;
    GAMEPAD pad;
    ASSERT_TRUE(pad.Enumerate(nullptr));
    const int device = pad.GetDeviceCount();
    Stick stick(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 3);
    std::u16string name;
    GUID id;
    ASSERT_TRUE(pad.Enumerate(nullptr) && pad.GetDeviceInfo(device, &name, &id));
    ASSERT_TRUE(pad.Open(nullptr, 0, id));
    stick.axis(2, -32768);
    ASSERT_TRUE(pad.Poll());
    bool changed = false;
    double lever = 0, twist = 1;
    ASSERT_TRUE(pad.GetAxis(kLever, &changed, &lever) && pad.GetRotation(kTwist, &changed, &twist));
    EXPECT_EQ(-1, lever);
    EXPECT_EQ(0, twist);
}

} // namespace
