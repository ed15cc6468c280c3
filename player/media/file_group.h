#pragma once

#include "base/array.h"
#include "ui/core/wndbase2.h"

#include <optional>

struct FILE_ENTRY {
    WSTRING path;
    WSTRING title;
};

struct FILE_GROUP {
    WSTRING name;
    ARRAY<FILE_ENTRY> files;
};

enum class Subfolders { Without, With };

/// One group for each folder of the disk that holds playable files; their titles are their names
/// without extension. The user sees how far it got; none when it was cancelled.
std::optional<ARRAY<FILE_GROUP>> listMediaFiles(const WndParent& owner, const char16_t* folder,
                                                Subfolders subfolders);
