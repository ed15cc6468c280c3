#include "base/csvtable.h"

bool CSVTABLE::ParseText(const char16_t* text) {
    ARRAY<STRINGLIST> rows;
    while (*text) {
        STRINGLIST row;
        for (bool isRowOpen = true; isRowOpen;) {
            std::u16string field;
            if (*text == u'"') {
                for (++text; *text != u'"' || text[1] == u'"'; ++text) {
                    if (!*text)
                        return false;
                    text += *text == u'"'; // the first of two
                    field += *text;
                }
                ++text;
            }
            while (*text && *text != u',' && *text != u'\n' &&
                   !(*text == u'\r' && text[1] == u'\n'))
                field += *text++;
            row.push_back(field);
            isRowOpen = *text == u',';
            text += isRowOpen;
        }
        text += *text == u'\r';
        text += *text == u'\n';
        rows.push_back(std::move(row));
    }
    rows_ = std::move(rows);
    return true;
}
