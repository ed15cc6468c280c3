#pragma once

#include "base/array.h"

/// One station of a downloaded playlist.
struct DOWNLOAD_ENTRY {
    WSTRING title, author, copyright;
    WSTRING href; ///< the stream, as the list named it at that time
    /// Its index in each of the nested lists, from the top one down. With the address of the top
    /// list it finds the stream again (`DOWNLOAD_MEDIA_PATH`).
    SHAREDVALUEARRAY path;
    WSTRING abstract, moreInfo;
};

/// What one playlist and those that it refers to hold.
struct PLAYLIST_RECORD {
    WSTRING sourceUrl;     ///< as it was given, wherever it led
    DOWNLOAD_ENTRY header; ///< the texts of the top list
    ARRAY<DOWNLOAD_ENTRY> entries;
};
