#pragma once

/// Codes of an image button to its parent.
enum : int {
    kButtonChecked = 201,
    kButtonUnchecked = 204
}; ///< the first also for a push button's click
