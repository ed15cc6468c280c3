#pragma once

#include "player/radio/playlist_record.h"
#include "player/radio/transfer.h"

namespace DOWNLOADASX1 {

struct ASX_PARSE_ENTRY : DOWNLOAD_ENTRY {
    bool isRef = false; ///< the list says that `href` is another playlist
};

/// One playlist with an entry for each address in it. Stored index paths count in this list.
struct ASX_PARSE_RESULT {
    static constexpr size_t kSizeLimit = 102400;

    bool Parse(const WSTRING& url, std::string_view bytes);
    /// Downloads and parses.
    Step Load(Transfer& transfer, const WSTRING& url);

    DOWNLOAD_ENTRY header;
    ARRAY<ASX_PARSE_ENTRY> entries;
};

} // namespace DOWNLOADASX1
