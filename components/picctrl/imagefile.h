#pragma once
// Picture files and the image store. From any thread.

#include "ui/graphics/image_store.h"

/// Any picture that the window framework reads, or a JPEG. The caller owns the reference; kNoImage
/// when the file cannot be read.
IMAGEREF LoadImageFile(const char16_t* path);
/// The same for a JPEG in memory; kNoImage also when it has a longer side.
IMAGEREF DecodeJpegImage(const void* jpeg, int length, int longestSide = INT32_MAX);
/// Replaces an older file only when all went well.
bool SaveImageAsJpeg(const char16_t* path, const IMAGEREF* image, int quality);
