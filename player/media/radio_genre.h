#pragma once

#include "player/radio/playlist_record.h"

using RADIO_STATION_ENTRY = DOWNLOAD_ENTRY;

/// One playlist with its stations, on its way from a dialog to a radio folder.
struct RADIO_GENRE {
    static RADIO_GENRE of(const PLAYLIST_RECORD& list) {
        const DOWNLOAD_ENTRY& header = list.header;
        return {list.sourceUrl,   header.title,    header.author,
                header.copyright, header.abstract, list.entries};
    }

    WSTRING address, title, author, copyright, abstract;
    ARRAY<RADIO_STATION_ENTRY> stations;
};
