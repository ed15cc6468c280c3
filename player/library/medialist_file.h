#pragma once
// Playlists as files: ".zvkl", which is written here, ".wpl", and the shipped list of stations. All
// have the shape of SMIL. Paths in them are relative to the list, so that it can travel with its
// music.

#include "player/library/media.h"

class ITEMTREE;

/// False when `playlist` is none, or the file cannot be saved. Folders, single stations and motions
/// that the tables have lost are left out.
bool WriteMediaListFile(const char16_t* path, int playlist, const ITEMTREE& tree);

class MEDIALIST_READER {
public:
    /// False when the file is missing or no such list. What is not understood in it is passed over.
    bool Read(const char16_t* path);

    const WSTRING& GetTitle() const { return title_; } ///< the file's name where it has none
    int GetCount() const { return int(items_.size()); }
    /// A copy; empty for an index that is none.
    MediaHandle GetItem(int index) const;

private:
    WSTRING title_;
    ARRAY<MediaHandle> items_;
};
