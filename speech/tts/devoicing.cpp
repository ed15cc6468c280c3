// High vowels between voiceless consonants are whispered. Three passes find them: inside a word, at
// the end of an accented part, and across the border of two words.

#include "speech/tts/kana.h"

#include <algorithm>

namespace tts {
namespace {

constexpr std::string_view kVoicelessHigh[] = {"ki",  "ku", "shi", "su", "chi",
                                               "tsu", "hi", "hu",  "pi", "pu"};
constexpr std::string_view kVoiceless[] = {"ka", "ki", "ku",  "ke",  "ko", "sa", "shi", "su", "se",
                                           "so", "ta", "chi", "tsu", "Q",  "te", "to",  "ha", "hi",
                                           "hu", "he", "ho",  "pa",  "pi", "pu", "pe",  "po"};
constexpr std::string_view kPartEnds[] = {"ki", "ku", "su", "pi", "pu", "shi", "chi", "tsu", "shu"};
constexpr std::string_view kSymbolsBefore[] = {"ki", "ku", "Si", "su", "ci",
                                               "Tu", "hi", "fu", "pi", "pu"};
constexpr std::string_view kSymbolsAfter[] = {"ka", "ki", "ku", "ke", "ko", "sa", "Si", "su", "se",
                                              "so", "ta", "ci", "Tu", "QQ", "te", "to", "ha", "hi",
                                              "fu", "he", "ho", "pa", "pi", "pu", "pe", "po"};

template <size_t N>
std::string_view startOf(std::string_view text, const std::string_view (&moras)[N]) {
    const auto found =
        std::find_if(moras, moras + N, [&](auto mora) { return text.starts_with(mora); });
    return found == moras + N ? std::string_view() : *found;
}

bool endsWhispered(std::string_view pronunciation, size_t end) {
    const auto text = pronunciation.substr(0, end);
    return std::any_of(std::begin(kPartEnds), std::end(kPartEnds),
                       [&](auto mora) { return text.ends_with(mora); });
}

/// True when one of the last two moras before `end` is devoiced already.
bool hasDevoicedEnd(std::string_view pronunciation, size_t end) {
    int moras = 0;
    for (size_t i = end; i-- > 0 && moras < 2;) {
        if (!endsMora(pronunciation[i]))
            continue;
        ++moras;
        if (i > 0 && pronunciation[i - 1] == '#')
            return true;
    }
    return false;
}

} // namespace

void MarkDevoicedVowels(TTS_WORD& word) {
    std::string& text = word.pronunciation;
    bool hold = false; // two whispered vowels in a row would be hard to hear
    for (size_t at = 0; at < text.size(); ++at) {
        const auto mora = startOf(std::string_view(text).substr(at), kVoicelessHigh);
        if (!mora.empty()) {
            const size_t next = at + mora.size();
            if (hold)
                hold = false;
            else if (!startOf(std::string_view(text).substr(next), kVoiceless).empty()) {
                text.insert(next - 1, 1, '#');
                hold = true;
            }
        }
        while (at < text.size() && !endsMora(text[at]))
            ++at;
    }
}

void MarkPartEndDevoicing(WordChain& words) {
    for (int i = 0; words[i].next >= 0; i = words[i].next) {
        TTS_WORD& word = words[i];
        std::string& text = word.pronunciation;
        size_t at = 0;
        int moras = 0, start = 0;
        for (size_t part = 0; part <= word.parts.size() && at < text.size(); ++part) {
            const bool last = part == word.parts.size();
            const int end = last ? CountMoras(text) : word.parts[part].start;
            for (; at < text.size() && moras < end; ++at)
                moras += endsMora(text[at]);
            const int accent = part < word.accentMarks.size() ? word.accentMarks[part] : 0;
            const bool accented = accent != 0 && accent != moras - start;
            if (accented && (last || !hasDevoicedEnd(text, at)) && endsWhispered(text, at))
                text.insert(at++ - 1, 1, '#');
            start = moras;
        }
    }
}

void MarkSplitDevoicing(std::string& symbols) {
    for (size_t mark = symbols.find('|'); mark != symbols.npos;
         mark = symbols.find('|', mark + 1)) {
        if (mark < 2)
            continue;
        const char before = symbols[mark - 2];
        if (before == ',' || before == ';')
            continue;
        const size_t back = before == '\'' ? 3 : 1; // over an accent mark and its digit
        if (mark < back + 1)
            continue;
        const size_t vowel = mark - back;
        size_t earlier = vowel - 1; // just after the vowel of the mora before
        while (earlier > 0 && symbols[earlier - 1] == '|')
            --earlier;
        if (earlier > 0 &&
            std::string_view("AIUEO").find(symbols[earlier - 1]) != std::string_view::npos)
            continue;
        const auto text = std::string_view(symbols);
        if (!startOf(text.substr(vowel - 1, 2), kSymbolsBefore).empty() &&
            !startOf(text.substr(mark + 1), kSymbolsAfter).empty())
            symbols[vowel] = char(symbols[vowel] - 32);
    }
}

} // namespace tts
