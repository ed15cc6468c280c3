#pragma once

/// Codes of an image button to its parent.
enum : int { IBN_CHECKED = 201, IBN_UNCHECKED = 204 }; ///< the first also for a push button's click
