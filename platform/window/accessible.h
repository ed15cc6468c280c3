#pragma once
// What a screen reader is told of a window that paints itself. Its name is its tooltip, else its
// text. A standard control takes its tooltip, else the label before it, else that text.
//
// With QUILLON_WINDOW_IDS=1 the description of every window and control begins with what no
// language changes: "<window class>#<control id>"; a dialog has its template's name in place of the
// class.

#include "platform/core/types.h"

#include <optional>
#include <string>

namespace platform {

struct Accessible {
    enum class Role { Pane, Button, ToggleButton, Slider, Gauge, Text, Picture };

    Role role = Role::Pane;
    std::u16string text;
    bool isChecked = false;
    std::optional<double> value; ///< from 0 to `most`
    double most = 1;

    bool operator==(const Accessible&) const = default;
};

} // namespace platform

void SetAccessible(HWND window, const platform::Accessible& now);
