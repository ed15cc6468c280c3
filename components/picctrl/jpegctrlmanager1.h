#pragma once
// JPEG pictures through the plug-in `picctrl`, which is loaded when the first one is needed. While
// it is missing every call fails, and the next one looks for it again. From any thread.

#include "base/membuf.h"
#include "platform/core/types.h"

/// Of the header alone.
bool ReadJpegSize(const void* jpeg, int length, SIZE* out);
/// Red, green, blue, top row first. Fails for a grey picture, and for one with a longer side. After
/// a failure `out` holds anything, so whoever shows its content decodes into another one.
bool DecodeJpegBuffer(const void* jpeg, int length, MEMBUF* out, SIZE* outSize,
                      int longestSide = INT32_MAX);
/// `quality`: 1 to 100.
bool EncodeJpegBuffer(MEMBUF* out, const void* pixels, int width, int height, int quality);
