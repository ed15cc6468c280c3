#pragma once

#include "platform/window/controls.h"

#include <QIcon>
#include <QPixmap>
#include <QVariant>

namespace platform {

/// Null for an index out of range and for a list that is gone.
const QPixmap* pictureOf(HIMAGELIST list, int index);
/// For a row of a list: looks the same when the row is selected.
QVariant rowPicture(HIMAGELIST list, int index);

} // namespace platform
