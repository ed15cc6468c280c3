#pragma once
// The pictures for diary pages that have no photo.

#include "platform/window/drawing/raster.h"

namespace model3d::maker {

constexpr int kIllustrations = 20;

platform::Raster drawIllustration(int index);

} // namespace model3d::maker
