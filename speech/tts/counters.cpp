#include "speech/tts/kana.h"
#include "speech/tts/numbers.h"

#include <algorithm>
#include <initializer_list>

namespace tts {
namespace {

using Texts = std::initializer_list<std::string_view>;

bool startsWithOne(std::string_view text, Texts list) {
    return std::any_of(list.begin(), list.end(), [&](auto t) { return text.starts_with(t); });
}

bool endsWithOne(std::string_view text, Texts list) {
    return std::any_of(list.begin(), list.end(), [&](auto t) { return text.ends_with(t); });
}

bool isOne(std::string_view text, Texts list) {
    return std::find(list.begin(), list.end(), text) != list.end();
}

const Texts kKaRow = {"ka", "ki", "ku", "ke", "ko", "ky"};
const Texts kSaRow = {"sa", "si", "su", "se", "so", "sy", "sh"};
const Texts kTaRow = {"ta", "ch", "ts", "te", "to", "ty"};
const Texts kHaRow = {"ha", "hi", "hu", "he", "ho", "hy"};
const Texts kPaRow = {"pa", "pi", "pu", "pe", "po", "py"};

bool geminates(std::string_view number, std::string_view counter) {
    const Texts hundreds = {"hyaku", "byaku", "pyaku"};
    const bool ichi = number.ends_with("ichi"), roku = number.ends_with("roku");
    const bool always = ichi || endsWithOne(number, {"hachi", "ju-"});
    if (startsWithOne(counter, {"hei", "su-niN"}))
        return false;
    if (startsWithOne(counter, kKaRow))
        return (always || roku || endsWithOne(number, hundreds)) &&
               !(ichi && counter.starts_with("kiro"));
    if (startsWithOne(counter, kSaRow))
        return always && counter != "su-";
    if (startsWithOne(counter, kTaRow))
        return always;
    return (startsWithOne(counter, kPaRow) || startsWithOne(counter, kHaRow)) &&
           (always || roku || endsWithOne(number, hundreds));
}

/// The pronunciation without its devoicing marks.
std::string withoutMarks(std::string_view pronunciation) {
    std::string plain(pronunciation);
    std::erase(plain, '#');
    return plain;
}

/// The row for the end of the number, the longest ending first; empty when there is none.
std::string_view accentRow(std::string_view surface) {
    for (size_t length = 6; length > 0; length -= 2) {
        if (surface.size() < length)
            continue;
        const auto ending = surface.substr(surface.size() - length);
        const auto row = std::find_if(kCounterAccents.begin(), kCounterAccents.end(),
                                      [&](auto& r) { return ending == r.from; });
        if (row != kCounterAccents.end())
            return row->to;
    }
    return {};
}

int accentCode(std::string_view surface, const TTS_WORD& counter) {
    static const int first = AtPatternNumber("助数AT パターン0"),
                     last = AtPatternNumber("助数AT パターン26");
    const auto pattern = std::find_if(counter.atPatterns.begin(), counter.atPatterns.end(),
                                      [](int p) { return p >= first && p <= last; });
    const auto row = accentRow(surface);
    if (pattern == counter.atPatterns.end() || *pattern - first >= int(row.size()))
        return 0;
    const char digit = row[*pattern - first];
    return digit <= '9' ? digit - '0' : digit - 'a' + 10;
}

bool isPlainDigit(std::string_view c) {
    return isOne(c, {"一", "壱", "二", "弐", "三", "参", "四", "五", "六", "七", "八", "九"});
}

/// 十一 to 十九.
bool isTeen(std::string_view surface) {
    return surface.size() == 4 && surface.starts_with("十") && isPlainDigit(surface.substr(2));
}

constexpr int kUnchanged = -1;

/// The accent of number and counter, in moras from the start of the number.
int pairAccent(const TTS_WORD& number, const TTS_WORD& counter) {
    const int moras = number.moraCount;
    const size_t characters = number.surface.size() / 2;
    switch (accentCode(number.surface, counter)) {
    case 0:
        if (isOne(number.surface, {"何", "数"}) && isOne(counter.surface, {"十", "百", "億", "京"}))
            return 1;
        return counter.accentMarks[0] ? moras + counter.accentMarks[0] : 0;
    case 2:
        return moras + 1;
    case 3:
        return moras + counter.moraCount;
    case 4: {
        const std::string_view reading = number.pronunciation;
        return moras - (reading.ends_with('Q') ? 1 : 0) - (reading.ends_with("re-") ? 1 : 0);
    }
    case 5:
        return kUnchanged;
    case 6:
        return moras - 1;
    case 7:
        return moras - 2;
    case 8:
        return isPlainDigit(characterFromEnd(number.surface, 2)) ? moras - 1 : 0;
    case 9:
        return number.lastPartStart() + 1;
    case 10:
        return matches(number.surface, "*十数") ? 0 : moras - 1;
    case 11:
        return characters <= 3 || !isPlainDigit(characterFromEnd(number.surface, 3)) ? moras - 1
                                                                                     : 0;
    default:
        return 0;
    }
}

} // namespace

void GeminateBeforeCounter(std::string& number, std::string_view counter) {
    if (!geminates(number, withoutMarks(counter)))
        return;
    if (number.ends_with("ju-"))
        number.back() = 'Q';
    else
        replaceEnd(number, endsWithOne(number, {"ichi", "hachi"}) ? 3 : 2, "Q");
}

void changeCounterSounds(TTS_WORD& number, TTS_WORD& counter, std::string& reading) {
    if (std::any_of(kUnchangedCounters.begin(), kUnchangedCounters.end(),
                    [&](const char* pattern) { return matches(counter.surface, pattern); }))
        return;
    std::string& sound = counter.pronunciation;
    GeminateBeforeCounter(reading, sound);
    const std::string_view written = number.surface, last = characterFromEnd(written, 0);
    const bool three = isOne(last, {"三", "参", "３", "何"});
    const bool thousands = written.size() >= 8 && written.ends_with("０００");
    const bool voices = isOne(counter.surface, {"本", "匹", "俵", "辺", "遍", "杯"});
    const bool zero = last == "０" && written.size() >= 4;
    if (startsWithOne(withoutMarks(sound), kHaRow)) {
        const bool plosive = zero || isOne(last, {"一", "壱", "三", "参", "六", "八", "十", "拾",
                                                  "百", "１", "３", "６", "８", "何"});
        if (plosive && !((three || thousands) && voices))
            sound[0] = 'p';
        else if (three || thousands || isOne(last, {"万", "千"})) {
            sound[0] = 'b';
            if (sound[1] == '#') // no vowel is whispered behind a voiced sound
                sound.erase(1, 1);
        }
    }
    if (isOne(last, {"四", "４", "何"}) && sound == "huN")
        sound = "puN";
    if (three && matches(counter.surface, "階*"))
        sound[0] = 'g';
}

void CounterAccent(WordChain& words, int counterIndex) {
    const TTS_WORD& counter = words[counterIndex];
    TTS_WORD& number = words[counter.prev];
    int accent = pairAccent(number, counter);
    if (accent != kUnchanged) {
        // 十二時 has one accent, though 十二 alone has two.
        if (accent > number.lastPartStart() && isTeen(number.surface) && number.parts.size() == 1)
            number.setAccent(0);
        // An accent before the last part ends that part's life.
        while (accent > 0 && !number.parts.empty() && accent <= number.lastPartStart()) {
            number.parts.pop_back();
            number.accentMarks.pop_back();
        }
        number.lastAccent() = accent > 0 ? accent - number.lastPartStart() : 0;
    }
    for (size_t i = 0; i < counter.parts.size(); ++i) {
        Part part = counter.parts[i];
        part.start += number.moraCount;
        number.parts.push_back(part);
        number.accentMarks.push_back(counter.accentMarks[i + 1]);
    }
}

} // namespace tts
