#include "player/media/station_list.h"

#include "base/program.h"
#include "player/radio/address.h"

void StationList::addColumns(int firstText, int titleWidth) {
    int column = 0;
    for (const int width : {titleWidth, 50, 50, 300}) {
        InsertColumn(GetMessageText(firstText + column), column, width);
        ++column;
    }
}

void StationList::show(const ARRAY<RADIO_STATION_ENTRY>& stations) {
    DeleteAllItems();
    for (const RADIO_STATION_ENTRY& station : stations) {
        const int row = AppendItem(station.title);
        int column = 0;
        for (const WSTRING& text : {station.author, station.copyright, station.href})
            SetItemText(text, ++column, row);
    }
}

WSTRING typedAddress(const WSTRING& text) {
    return qzasxparse::trimmed(text.view());
}
