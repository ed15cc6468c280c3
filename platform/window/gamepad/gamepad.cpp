#include "platform/window/gamepad/gamepad.h"

#include "platform/text/unicode.h"

#include <SDL.h>

#include <algorithm>
#include <bit>

struct GAMEPAD::Handle {
    SDL_Joystick* stick = nullptr;
    SDL_GameController* pad = nullptr; ///< null for a device whose layout is unknown
    ~Handle() {
        if (pad)
            SDL_GameControllerClose(pad);
        if (stick)
            SDL_JoystickClose(stick);
    }
};

namespace {

constexpr int kRange = 1000;

// The buttons in the order in which their numbers are used.
constexpr SDL_GameControllerButton kButtons[] = {
    SDL_CONTROLLER_BUTTON_A,
    SDL_CONTROLLER_BUTTON_B,
    SDL_CONTROLLER_BUTTON_X,
    SDL_CONTROLLER_BUTTON_Y,
    SDL_CONTROLLER_BUTTON_LEFTSHOULDER,
    SDL_CONTROLLER_BUTTON_RIGHTSHOULDER,
    SDL_CONTROLLER_BUTTON_BACK,
    SDL_CONTROLLER_BUTTON_START,
    SDL_CONTROLLER_BUTTON_LEFTSTICK,
    SDL_CONTROLLER_BUTTON_RIGHTSTICK,
};

bool start() {
    static const bool isReady = [] {
        // The program's own handlers stay, and no window of SDL has to be in front.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        return SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
    }();
    return isReady;
}

GUID idOf(int device) {
    const SDL_JoystickGUID raw = SDL_JoystickGetDeviceGUID(device);
    static_assert(sizeof(GUID) == sizeof raw);
    return std::bit_cast<GUID>(raw);
}

int scaled(int raw) {
    return std::clamp(raw * kRange / 32767, -kRange, kRange);
}

int hatOf(bool up, bool right, bool down, bool left) {
    const int x = right - left, y = up - down;
    constexpr int kAngles[3][3] = {{22500, 18000, 13500}, {27000, -1, 9000}, {31500, 0, 4500}};
    return kAngles[y + 1][x + 1];
}

} // namespace

GAMEPAD::GAMEPAD() = default;
GAMEPAD::~GAMEPAD() = default;

bool GAMEPAD::Enumerate(HINSTANCE) {
    devices_.clear();
    if (!start())
        return false;
    SDL_JoystickUpdate();
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
        const char* name = SDL_JoystickNameForIndex(i);
        devices_.push_back({platform::toWide(name ? name : ""), idOf(i)});
    }
    return true;
}

bool GAMEPAD::GetDeviceInfo(int index, std::u16string* name, GUID* id) const {
    if (index < 0 || index >= GetDeviceCount())
        return false;
    *name = devices_[size_t(index)].name;
    *id = devices_[size_t(index)].id;
    return true;
}

bool GAMEPAD::Open(HINSTANCE, HWND, const GUID& id) {
    Close();
    if (!start())
        return false;
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
        if (idOf(i) != id)
            continue;
        auto handle = std::make_unique<Handle>();
        handle->stick = SDL_JoystickOpen(i);
        if (SDL_IsGameController(i))
            handle->pad = SDL_GameControllerOpen(i);
        if (!handle->stick)
            return false;
        open_ = std::move(handle);
        id_ = id;
        return true;
    }
    return false;
}

void GAMEPAD::Close() {
    open_.reset();
    id_ = {};
    previous_ = current_ = {};
    hasReading_ = false;
}

bool GAMEPAD::Poll() {
    if (id_ == GUID())
        return false;
    SDL_JoystickUpdate();
    if (!open_ || !SDL_JoystickGetAttached(open_->stick)) {
        // Its last state stays, so that what it did before is not reported again.
        const GUID id = id_;
        const State previous = previous_, current = current_;
        const bool hadReading = hasReading_;
        const bool isBack = Open(nullptr, 0, id);
        id_ = id;
        previous_ = previous;
        current_ = current;
        hasReading_ = hadReading;
        if (!isBack)
            return false;
    }
    const State now = read();
    previous_ = hasReading_ ? current_ : now;
    current_ = now;
    hasReading_ = true;
    return true;
}

GAMEPAD::State GAMEPAD::read() const {
    State state;
    SDL_Joystick* stick = open_->stick;
    if (SDL_GameController* pad = open_->pad) {
        const auto axis = [&](SDL_GameControllerAxis a) {
            return scaled(SDL_GameControllerGetAxis(pad, a));
        };
        const auto button = [&](SDL_GameControllerButton b) {
            return SDL_GameControllerGetButton(pad, b) != 0;
        };
        state.axes = {
            axis(SDL_CONTROLLER_AXIS_LEFTX), axis(SDL_CONTROLLER_AXIS_LEFTY), 0,
            axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) - axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT), 0};
        state.rotations = {0, axis(SDL_CONTROLLER_AXIS_RIGHTY), axis(SDL_CONTROLLER_AXIS_RIGHTX)};
        state.hats[0] =
            hatOf(button(SDL_CONTROLLER_BUTTON_DPAD_UP), button(SDL_CONTROLLER_BUTTON_DPAD_RIGHT),
                  button(SDL_CONTROLLER_BUTTON_DPAD_DOWN), button(SDL_CONTROLLER_BUTTON_DPAD_LEFT));
        for (size_t i = 0; i < std::size(kButtons); ++i)
            state.buttons[i] = button(kButtons[i]);
        return state;
    }
    // A plain joystick: two axes, its twist, its lever. One with three axes has no twist.
    const bool hasTwist = SDL_JoystickNumAxes(stick) > 3;
    const auto axis = [&](int a) {
        return a < SDL_JoystickNumAxes(stick) ? scaled(SDL_JoystickGetAxis(stick, a)) : 0;
    };
    state.axes = {axis(0), axis(1), 0, axis(hasTwist ? 3 : 2), 0};
    state.rotations = {0, 0, hasTwist ? axis(2) : 0};
    for (int i = 0; i < std::min<int>(SDL_JoystickNumHats(stick), int(state.hats.size())); ++i) {
        const int hat = SDL_JoystickGetHat(stick, i);
        state.hats[size_t(i)] =
            hatOf(hat & SDL_HAT_UP, hat & SDL_HAT_RIGHT, hat & SDL_HAT_DOWN, hat & SDL_HAT_LEFT);
    }
    for (int i = 0; i < std::min<int>(SDL_JoystickNumButtons(stick), int(state.buttons.size()));
         ++i)
        state.buttons[size_t(i)] = SDL_JoystickGetButton(stick, i) != 0;
    return state;
}

template <size_t N>
bool GAMEPAD::get(const std::array<int, N> State::*part, int index, bool* changed,
                  double* value) const {
    if (!hasReading_ || index < 0 || size_t(index) >= N)
        return false;
    const int now = (current_.*part)[size_t(index)];
    *changed = now != (previous_.*part)[size_t(index)];
    *value = now / double(kRange);
    return true;
}

bool GAMEPAD::GetAxis(int index, bool* changed, double* value) const {
    return get(&State::axes, index, changed, value);
}

bool GAMEPAD::GetRotation(int index, bool* changed, double* value) const {
    return get(&State::rotations, index, changed, value);
}

bool GAMEPAD::GetPov(int index, bool* changed, int* value) const {
    if (!hasReading_ || index < 0 || size_t(index) >= current_.hats.size())
        return false;
    *value = current_.hats[size_t(index)];
    *changed = *value != previous_.hats[size_t(index)];
    return true;
}

bool GAMEPAD::GetButton(int index, bool* changed, bool* pressed) const {
    if (!hasReading_ || index < 0 || size_t(index) >= current_.buttons.size())
        return false;
    *pressed = current_.buttons[size_t(index)];
    *changed = *pressed != previous_.buttons[size_t(index)];
    return true;
}
