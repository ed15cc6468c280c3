#pragma once

#include "base/array.h"
#include "platform/media/music_library.h"

struct WMPLIBRARY_MEDIA {
    WSTRING name, source; ///< title and path
};

/// An album or an artist.
struct WMPLIBRARY_GROUP {
    WSTRING name;
    ARRAY<WMPLIBRARY_MEDIA> media;
};

/// The user's music, by album or by artist.
class WMPLIBRARY_QUERY {
public:
    enum Mode : int32_t { kAlbums, kArtists };

    /// 0 on success. Looks through the music folder once; the answers stay the same until the next
    /// call.
    int32_t Open(int32_t mode);
    void Release();

    int32_t GetGroupCount() const { return int32_t(groups_.size()); }
    /// Empty for an index that is none.
    WSTRING GetGroupName(int32_t group) const;
    int32_t FindGroup(const char16_t* name) const; ///< -1 when there is none
    int32_t GetMediaCount(int32_t group) const;
    /// Each out may be null.
    bool GetMedia(int32_t group, int32_t index, WSTRING* name, WSTRING* source) const;
    int32_t FindMedia(int32_t group, const char16_t* name) const; ///< -1 when there is none
    /// The first `maximum` groups, or all for -1.
    bool ReadAll(int32_t maximum, ARRAY<WMPLIBRARY_GROUP>* groups) const;

private:
    bool isOpen_ = false;
    ARRAY<WMPLIBRARY_GROUP> groups_;
};
