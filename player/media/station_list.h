#pragma once

#include "player/media/radio_genre.h"
#include "ui/controls/listviewwnd1.h"

/// The stations of a playlist, as both radio dialogs show them.
class StationList : public XS_LISTVIEWWND_listviewwnd1 {
public:
    static constexpr uint32_t kStyle = LVS_SINGLESEL | LVS_SHOWSELALWAYS;

    /// Title, author, copyright and stream, named by the four texts from `firstText` on.
    void addColumns(int firstText, int titleWidth);
    void show(const ARRAY<RADIO_STATION_ENTRY>& stations);
};

/// What is typed or pasted as an address, without the white space that often comes with it.
WSTRING typedAddress(const WSTRING& text);
