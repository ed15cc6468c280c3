// Written formats become numbers and counters: ￥５００, ２０２６／１／５, １０：３０,
// ０３－３４５６－７８９０.

#include "speech/tts/kana.h"
#include "speech/tts/numbers.h"

#include <algorithm>
#include <sstream>

namespace tts {
namespace {

struct CounterSpelling {
    const char *surface, *kana, *pronunciation;
    int accent, accentPattern, nativePattern;
};

constexpr CounterSpelling kYear = {"年", "ねん", "neN", 1, 18, 0},
                          kMonth = {"月", "がつ", "ngatsu", 2, 5, 0},
                          kDay = {"日", "にち", "nichi", 1, 10, 10},
                          kHour = {"時", "じ", "ji", 1, 21, 0},
                          kMinute = {"分", "ふん", "huN", 1, 9, 0},
                          kSecond = {"秒", "びょう", "byo-", 1, 9, 0};

constexpr struct {
    const char* sign;
    CounterSpelling counter;
} kCurrencies[] = {{"￥", {"￥", "えん", "eN", 0, 3, 0}},
                   {"＄", {"＄", "どる", "doru", 0, 9, 0}},
                   {"￠", {"￠", "せんと", "seNto", 1, 0, 0}},
                   {"￡", {"￡", "ぽんど", "poNdo", 1, 0, 0}}};

void becomeCounter(TTS_WORD& word, const CounterSpelling& as) {
    word.surface = as.surface;
    word.kana = as.kana;
    word.pronunciation = as.pronunciation;
    word.moraCount = CountMoras(as.pronunciation);
    word.setAccent(as.accent);
    word.setClass("AC後置助数詞");
    word.posText = "(接尾;;)";
    word.form = "無活用";
    word.atPatterns = {AtPatternNumber("助数AT パターン" + std::to_string(as.accentPattern))};
    if (as.nativePattern)
        word.atPatterns.push_back(
            AtPatternNumber("助数和語AT パターン" + std::to_string(as.nativePattern)));
}

bool isNumeral(const WordChain& words, int index) {
    return words.isWord(index) && words[index].isNumeral();
}

bool isSeparator(const WordChain& words, int index, std::string_view surface) {
    return words.isWord(index) && words[index].surface == surface;
}

/// The numerals of "a / b / c" that begin with word `first`, at most three; fewer than two when
/// the text goes on with more of the same.
std::vector<int> separatedNumerals(const WordChain& words, int first, std::string_view separator) {
    std::vector<int> numerals = {first};
    const int before = words[first].prev;
    if (isSeparator(words, before, separator) || isNumeral(words, before))
        return {};
    int at = words[first].next;
    while (isSeparator(words, at, separator) && isNumeral(words, words[at].next)) {
        numerals.push_back(words[at].next);
        at = words[numerals.back()].next;
    }
    if (isSeparator(words, at, separator) || isNumeral(words, at) || numerals.size() > 3)
        return {};
    return numerals;
}

void giveCounters(WordChain& words, const std::vector<int>& numerals,
                  std::initializer_list<CounterSpelling> counters) {
    auto counter = counters.end() - numerals.size();
    for (size_t i = 0; i + 1 < numerals.size(); ++i)
        becomeCounter(words[words[numerals[i]].next], *counter++);
    TTS_WORD last;
    becomeCounter(last, *counter);
    words.insertAfter(numerals.back(), std::move(last));
}

} // namespace

bool ParseFigures(TTS_WORD& word, int upperBound) {
    int value = 0;
    for (size_t at = 0; at < word.surface.size(); at += characterAt(word.surface, at)) {
        const int figure = codeAt(word.surface, at) - 0x824F;
        if (figure < 0 || figure > 9)
            return false;
        value = std::min(value * 10 + figure, 100'000'000);
    }
    if (upperBound && value > upperBound)
        return false;
    if (word.surface.size() > 2 && word.surface.starts_with("０"))
        word.surface.erase(0, 2);
    return true;
}

void CurrencyAsCounter(WordChain& words) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        const auto* currency = std::find_if(std::begin(kCurrencies), std::end(kCurrencies),
                                            [&](auto& c) { return words[i].surface == c.sign; });
        const int amount = words[i].next;
        if (currency == std::end(kCurrencies) || !isNumeral(words, amount))
            continue;
        // The sign changes places with the number, so that it follows as a counter.
        TTS_WORD& sign = words[i];
        TTS_WORD& number = words[amount];
        std::swap(sign, number);
        std::swap(sign.prev, number.prev);
        std::swap(sign.next, number.next);
        becomeCounter(number, currency->counter);
    }
}

void ReadDateFormat(WordChain& words, DateOrder order) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        if (!isNumeral(words, i))
            continue;
        const auto numerals = separatedNumerals(words, i, "／");
        if (numerals.size() < 2)
            continue;
        std::vector<int> dated = numerals; // year, month, day
        if (numerals.size() == 3 && order != DateOrder::YearMonthDay) {
            std::rotate(dated.begin(), dated.end() - 1, dated.end());
            if (order == DateOrder::DayMonthYear)
                std::swap(dated[1], dated[2]);
        }
        const size_t month = dated.size() - 2;
        std::vector<TTS_WORD> parsed;
        for (const int word : dated)
            parsed.push_back(words[word]);
        if ((month == 1 && !ParseFigures(parsed[0], 0)) || !ParseFigures(parsed[month], 12) ||
            !ParseFigures(parsed[month + 1], 31))
            continue;
        for (size_t n = 0; n < numerals.size(); ++n)
            words[numerals[n]].surface = parsed[n].surface;
        giveCounters(words, numerals, {kYear, kMonth, kDay});
    }
}

void ReadTimeFormat(WordChain& words) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        if (!isNumeral(words, i))
            continue;
        const auto numerals = separatedNumerals(words, i, "：");
        if (numerals.size() < 2)
            continue;
        std::vector<TTS_WORD> parsed;
        for (const int word : numerals)
            parsed.push_back(words[word]);
        bool valid = ParseFigures(parsed[0], 24);
        for (size_t n = 1; n < parsed.size(); ++n)
            valid = valid && ParseFigures(parsed[n], 60);
        if (!valid)
            continue;
        for (size_t n = 0; n < numerals.size(); ++n)
            words[numerals[n]].surface = parsed[n].surface;
        if (numerals.size() == 3)
            giveCounters(words, numerals, {kHour, kMinute, kSecond});
        else
            giveCounters(words, numerals, {kHour, kMinute});
    }
}

namespace {

/// One step of a telephone pattern: a separator, or a number of so many figures.
struct PatternStep {
    std::string separator;
    bool spoken = false; // read as "no"
    size_t figures = 0;
    bool leadingZero = false; // the number begins with ０
};

const std::vector<std::vector<PatternStep>>& telephonePatterns() {
    static const auto patterns = [] {
        std::vector<std::vector<PatternStep>> all;
        for (const char* text : kTelephonePatterns) {
            std::istringstream steps(text);
            auto& pattern = all.emplace_back();
            for (std::string step; steps >> step;) {
                PatternStep read;
                if (step[0] >= '0' && step[0] <= '9') {
                    read.figures = step.back() - '0';
                    read.leadingZero = step.size() > 1;
                } else {
                    read.separator = step.substr(0, 2);
                    // The area code in brackets ends in a spoken one too.
                    read.spoken = step.ends_with("no") || read.separator == "）";
                }
                pattern.push_back(read);
            }
        }
        return all;
    }();
    return patterns;
}

bool fits(const WordChain& words, int index, const PatternStep& step) {
    if (!step.figures)
        return isSeparator(words, index, step.separator);
    const auto& surface = words[index].surface;
    return isNumeral(words, index) && surface.size() == step.figures * 2 &&
           surface.starts_with(char(0x82)) && (!step.leadingZero || surface.starts_with("０"));
}

void speakTelephone(WordChain& words, int first, const std::vector<PatternStep>& pattern) {
    int at = first;
    for (const PatternStep& step : pattern) {
        TTS_WORD& word = words[at];
        if (step.figures)
            word.surface = DigitsToKanji(word.surface, true);
        else if (step.spoken) {
            word.surface = word.kana = "は";
            word.setClass("AC係助詞は");
            word.posText = "(助詞;;係助詞は)";
            word.pronunciation = "no";
            word.moraCount = 1;
            word.setAccent(0);
        }
        at = word.next;
    }
}

} // namespace

void ReadNumberPatterns(WordChain& words) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        if (isNumeral(words, words[i].prev))
            continue;
        for (const auto& pattern : telephonePatterns()) {
            int at = i;
            const bool all =
                std::all_of(pattern.begin(), pattern.end(), [&](const PatternStep& step) {
                    if (!words.isWord(at) || !fits(words, at, step))
                        return false;
                    at = words[at].next;
                    return true;
                });
            if (!all)
                continue;
            speakTelephone(words, i, pattern);
            i = words[at].prev;
            break;
        }
    }
}

void ReadSigns(WordChain& words) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        TTS_WORD& word = words[i];
        const bool minus = word.surface == "－", plus = word.surface == "＋";
        const TTS_WORD& before = words[word.prev];
        if ((!minus && !plus) || !isNumeral(words, word.next) || before.isNumeral() ||
            before.is("*助数詞"))
            continue;
        word.pronunciation = minus ? "mainas#u" : "puras#u";
        word.moraCount = CountMoras(word.pronunciation);
        word.setAccent(minus ? 0 : 1);
        word.setClass("AC普通名詞");
    }
}

} // namespace tts
