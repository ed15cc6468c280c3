#include "player/play/play_texts.h"

WSTRING spokenDate(PlayText picture, const platform::CalendarTime& time) {
    const WSTRING text = GetMessageText(picture);
    // The picture tells its language itself, whichever module was found.
    const bool isJapanese = text.Find(u"月") >= 0;
    return platform::formatTime(text.view(), time,
                                isJapanese ? platform::DateLanguage::Japanese
                                           : platform::DateLanguage::English);
}
