#pragma once
// The server's own pictures, drawn at the size that is needed.

#include "platform/window/drawing/raster.h"

enum class LinkIcon {
    Program,
    Connected,
    NotConnected,
};
platform::Raster drawIcon(LinkIcon icon, int size);
