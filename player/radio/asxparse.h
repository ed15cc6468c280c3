#pragma once
// Playlists from the net: ASX, and the plain forms that servers give in its place.

#include "base/array.h"

#include <string_view>

namespace qzasxparse {

/// One entry, or the playlist's own fields. What an entry lacks it has from its playlist.
struct AsxEntry {
    WSTRING base;
    WSTRING title, author, copyright, abstract, moreInfo;
    STRINGLIST refs;         ///< resolved; an empty one names nothing, but keeps its place
    bool isEntryRef = false; ///< `refs` names another playlist
};

struct AsxPlaylist {
    AsxEntry header;
    ARRAY<AsxEntry> entries;
};

enum class ReadAs {
    Playlist,
    Reference, ///< in place of an ENTRYREF: without its own, and without entries marked SKIPIFREF
};

/// `address` is where the bytes came from. False, with `out` empty, when they are no playlist.
bool ParseAsx(AsxPlaylist& out, std::string_view bytes, const WSTRING& address,
              ReadAs readAs = ReadAs::Playlist);

/// Puts the entries of the fetched playlist in the place of the ENTRYREF at `position`, which then
/// stands behind them. The reference also goes when the bytes are no playlist; false then, and
/// when no reference stands there.
bool ResolveEntryRef(AsxPlaylist& playlist, size_t& position, std::string_view bytes,
                     const WSTRING& address);

} // namespace qzasxparse
