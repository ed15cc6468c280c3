#pragma once
// The album has no index: it is whatever its folder holds. A photo is a ".jpg" or ".bmp" file, and
// it was taken when it was last written.

#include "base/wstring.h"

#include <vector>

struct PHOTO_ENTRY {
    WSTRING name;
    int day = 0;  ///< yyyymmdd, local
    int time = 0; ///< hhmm, local
    uint64_t size = 0;

    bool operator==(const PHOTO_ENTRY&) const = default;
};
using PhotoList = std::vector<PHOTO_ENTRY>;

/// All of the album, by name.
PhotoList ScanAlbumPhotos();
/// By time; those of the same minute keep their order.
PhotoList PhotosOfDay(const PhotoList& photos, int day);
WSTRING GetPhotoPath(const PHOTO_ENTRY& photo);
