#include "player/diary/diary_texts.h"

#include "base/program.h"
#include "platform/text/datetime.h"

WSTRING formatDiaryDate(DiaryText picture, int month, int day) {
    constexpr int kLeapYear = 2000;
    const char16_t *folder, *module;
    GetLanguageDllName(&folder, &module);
    using enum platform::DateLanguage;
    return platform::formatTime(GetMessageText(picture).view(), {kLeapYear, month, day},
                                WSTRING(module) == u"Japan" ? Japanese : English);
}

WSTRING decimalText(int64_t number) {
    return WSTRING::ConstructFromAnsi(std::to_string(number).c_str());
}

WSTRING replaceMarks(const WSTRING& text, const ARRAY<std::pair<WSTRING, WSTRING>>& marks) {
    ARRAY<const char16_t*> patterns, replacements;
    for (const auto& [pattern, replacement] : marks) {
        patterns.push_back(pattern);
        replacements.push_back(replacement);
    }
    return text.ReplaceAll(patterns.data(), replacements.data(), int(marks.size()));
}
