#pragma once

#include "platform/window/controls.h"

#include <QPixmap>

namespace platform {

/// Null for an index out of range and for a list that is gone.
const QPixmap* pictureOf(HIMAGELIST list, int index);

} // namespace platform
