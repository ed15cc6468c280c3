#pragma once
// Keys of Qt and virtual keys.

#include <Qt>

class QKeyEvent;

namespace platform {

/// 0 for keys that have no number.
int virtualKeyOf(const QKeyEvent& event);
Qt::Key qtKeyOf(int virtualKey);

} // namespace platform
