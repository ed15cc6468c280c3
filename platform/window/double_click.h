#pragma once

/// Whether the last press of the left button was the second of a double click. To a window without
/// CS_DBLCLKS it comes as any other.
bool WasDoubleClick();
