#pragma once

#include "platform/window/controls.h"

#include <QIcon>
#include <QPixmap>
#include <QVariant>

namespace platform {

/// As fine as the finest screen needs it.
QPixmap pixmapOf(const Raster& picture);
/// With all the scales that the picture has: the desktop chooses.
QIcon iconOf(const Raster& picture);

/// Null for an index out of range and for a list that is gone.
const QPixmap* pictureOf(HIMAGELIST list, int index);
/// For a row of a list: looks the same when the row is selected.
QVariant rowPicture(HIMAGELIST list, int index);

} // namespace platform
