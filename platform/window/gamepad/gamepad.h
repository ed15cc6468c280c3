#pragma once
// One game controller. What its parts are called here follows the controllers that the walking
// tables were made for; the table in gamepad.cpp says which stick and trigger stands for which.

#include "platform/core/component.h"
#include "platform/core/types.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

class GAMEPAD {
public:
    GAMEPAD();
    ~GAMEPAD();
    GAMEPAD(const GAMEPAD&) = delete;
    GAMEPAD& operator=(const GAMEPAD&) = delete;

    /// Lists the controllers that are plugged in; false when that fails.
    bool Enumerate(HINSTANCE instance);
    int GetDeviceCount() const { return int(devices_.size()); }
    bool GetDeviceInfo(int index, std::u16string* name, GUID* id) const;

    /// It reports also while another window is in front.
    bool Open(HINSTANCE instance, HWND window, const GUID& id);
    void Close();

    /// Reads the present state. A lost controller is looked for once more. On the first reading
    /// nothing has changed.
    bool Poll();

    /// 0 X, 1 Y, 2 Z, 3 and 4 the sliders; -1 to 1, 0 for what the controller lacks. False before
    /// the first reading and for another index, as with all that follow.
    bool GetAxis(int index, bool* changed, double* value) const;
    bool GetRotation(int index, bool* changed, double* value) const; ///< 0 X, 1 Y, 2 Z
    /// Hundredths of degrees, clockwise from the top; -1 when centred.
    bool GetPov(int index, bool* changed, int* value) const;
    bool GetButton(int index, bool* changed, bool* pressed) const;

private:
    struct State {
        std::array<int, 5> axes{};
        std::array<int, 3> rotations{};
        std::array<int, 4> hats{-1, -1, -1, -1};
        std::array<bool, 128> buttons{};
    };
    struct Device {
        std::u16string name;
        GUID id;
    };
    struct Handle;

    State read() const;
    template <size_t N>
    bool get(const std::array<int, N> State::*part, int index, bool* changed, double* value) const;

    std::vector<Device> devices_;
    std::unique_ptr<Handle> open_;
    GUID id_;
    State previous_, current_;
    bool hasReading_ = false;
};
