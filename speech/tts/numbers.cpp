#include "speech/tts/numbers.h"

#include "speech/tts/kana.h"

#include <algorithm>
#include <cstring>

namespace tts {
namespace {

constexpr std::string_view kKanjiDigits = "一二三四五六七八九"; // 1 to 9
constexpr std::string_view kSmallUnits = "十百千", kGroupUnits = "万億兆京";
constexpr size_t kLongestWholeNumber = 20; // longer ones are read figure by figure

/// 0 to 9 for a full-width figure, else -1.
int figureValue(uint16_t code) {
    return code >= 0x824F && code <= 0x8258 ? code - 0x824F : -1;
}

std::string_view kanjiDigit(int value) {
    return value ? kKanjiDigits.substr((value - 1) * 2, 2) : "零";
}

/// 千二百 ... with the unit of each group of four.
std::string positional(const std::vector<int>& digits) {
    std::string result;
    const int count = int(digits.size());
    bool group = false; // the current group of four has a digit
    for (int i = 0; i < count; ++i) {
        const int place = count - 1 - i, unit = place % 4;
        if (digits[i]) {
            if (digits[i] > 1 || unit == 0)
                result += kanjiDigit(digits[i]);
            if (unit)
                result += kSmallUnits.substr((unit - 1) * 2, 2);
            group = true;
        }
        if (unit == 0 && place > 0 && group)
            result += kGroupUnits.substr((place / 4 - 1) * 2, 2);
        group &= unit != 0;
    }
    return result.empty() ? "零" : result;
}

std::string fullWidthNumeral(std::string_view text) {
    std::string result;
    for (size_t at = 0; at < text.size(); at += characterAt(text, at)) {
        const char c = text[at];
        if (characterAt(text, at) == 2)
            result += text.substr(at, 2);
        else if (c >= '0' && c <= '9')
            result += {char(0x82), char(0x4F + c - '0')};
        else if (c == '.')
            result += "．";
        else if (c == ',')
            result += "，";
    }
    return result;
}

std::string without(std::string_view text, std::string_view character) {
    std::string result;
    for (size_t at = 0; at < text.size(); at += 2)
        if (text.substr(at, 2) != character)
            result += text.substr(at, 2);
    return result;
}

std::string withPlainDigits(std::string_view numeral) {
    static constexpr std::string_view variants = "壱弐参伍拾陌阡ⅠⅡⅢⅣⅤⅥⅦⅧⅨⅩ";
    static constexpr std::string_view plain = "一二三五十百千一二三四五六七八九十";
    std::string result(numeral);
    for (size_t at = 0; at < result.size(); at += 2)
        for (size_t v = 0; v < variants.size(); v += 2)
            if (std::string_view(result).substr(at, 2) == variants.substr(v, 2))
                result.replace(at, 2, plain.substr(v, 2));
    return result;
}

template <class Table>
const NumberReading* findReading(const Table& table, std::string_view text, size_t rows) {
    const auto end = table.begin() + std::min(rows, table.size());
    const auto row = std::find_if(table.begin(), end, [&](auto& r) { return text == r.text; });
    return row == end ? nullptr : &*row;
}

KanjiNumber oneUnit(const NumberReading& reading) {
    return {reading.reading, {reading.accent}, {}};
}

bool callsForEnglish(const NumberContext& context) {
    return context.previous == "パー" ||
           std::find(kEnglishNumberNeighbours.begin(), kEnglishNumberNeighbours.end(),
                     context.next) != kEnglishNumberNeighbours.end();
}

/// The reading of 百 or 千 changes with the digit before it.
std::string unitReading(std::string_view unit, std::string_view reading, std::string_view before,
                        std::string_view previousWord) {
    const bool first = before.empty();
    if (unit == "千" && (before == "三" || (first && previousWord == "何")))
        return "zeN";
    if (unit == "百") {
        if (before == "三" || (first && previousWord == "何"))
            return "byaku";
        if (before == "一" || before == "六" || before == "八")
            return "pyaku";
    }
    return std::string(reading);
}

/// True for figures and the kanji of numbers.
bool isNumeral(std::string_view surface) {
    for (size_t at = 0; at < surface.size(); at += characterAt(surface, at)) {
        const auto c = surface.substr(at, characterAt(surface, at));
        if (c != "，" && c != "," && c != "." && !(c >= "0" && c <= "9") &&
            !findReading(kDigitReadings, c, kDigitReadings.size()))
            return false;
    }
    return !surface.empty();
}

/// Short digits are stretched where figures are read one by one: ni- go-.
std::string digitReading(std::string_view reading, bool last) {
    if (reading == "go" || reading == "ni")
        return last ? std::string(reading) : std::string(reading) + "-";
    if (last && reading.size() == 3 && reading.ends_with('-'))
        return std::string(reading.substr(0, 2));
    return std::string(reading);
}

} // namespace

std::string DigitsToKanji(std::string_view numeral, bool digitByDigit) {
    const std::string text = without(fullWidthNumeral(numeral), "，");
    std::string result;
    bool afterPoint = false;
    for (size_t at = 0; at < text.size();) {
        std::vector<int> digits;
        for (int value; at < text.size() && (value = figureValue(codeAt(text, at))) >= 0; at += 2)
            digits.push_back(value);
        if (digits.empty()) {
            afterPoint |= std::string_view(text).substr(at, 2) == "．";
            result += std::string_view(text).substr(at, 2);
            at += 2;
            continue;
        }
        // A leading zero belongs to a code, not to an amount.
        const bool single = digitByDigit || afterPoint || digits.size() > kLongestWholeNumber ||
                            (digits[0] == 0 && digits.size() > 1);
        if (single)
            for (const int digit : digits)
                result += kanjiDigit(digit);
        else
            result += positional(digits);
        afterPoint = false;
    }
    return result == "千万" ? "一千万" : result;
}

KanjiNumber ReadKanjiNumber(std::string_view numeral, const NumberContext& context) {
    if (callsForEnglish(context))
        if (const auto* english =
                findReading(kEnglishReadings, fullWidthNumeral(context.written), 12))
            return oneUnit(*english);
    const std::string text = withPlainDigits(numeral);
    if (context.nativeCount > 0 && text.size() == 2)
        if (const auto* native = findReading(kNativeReadings, text, context.nativeCount))
            return oneUnit(*native);

    KanjiNumber number;
    std::vector<NumberCharacter> characters;
    const size_t count = text.size() / 2;
    const auto character = [&](size_t k) {
        return std::string_view(text).substr(std::min(k, count) * 2, 2);
    };
    size_t run = count;
    for (size_t k = 0; k < count; ++k) {
        const auto current = character(k), next = character(k + 1);
        const auto before = k ? character(k - 1) : std::string_view();
        const auto* row = findReading(kDigitReadings, current, kDigitReadings.size());
        if (run == count && isKanjiDigit(codeAt(current, 0)) && isKanjiDigit(codeAt(next, 0)))
            run = k;
        const bool inRun = k >= run && run < count;
        std::string reading =
            row ? unitReading(current, row->reading, before, context.previous) : "";
        const bool separate = (current == "三" || current == "八" || current == "九") &&
                              (before == "十" || before == "百");
        if (!inRun && !separate) {
            const int moras = CountMoras(number.reading);
            GeminateBeforeCounter(number.reading, reading);
            if (!characters.empty())
                characters.back().moras += CountMoras(number.reading) - moras;
        }
        if (inRun || next == "．")
            reading = digitReading(reading, k + 1 == count);
        if (k == 0 && next == "．" && reading == "zero")
            reading = "rei";
        characters.push_back({codeAt(current, 0), CountMoras(reading), row ? row->accent : 0});
        number.reading += reading;
    }
    makeNumberAccents(std::move(characters), run, number);
    // A number of tens without an accent of its own has it on the last ten (gojuu).
    if (number.parts.empty() && number.accentMarks[0] == 0 && text.ends_with("十"))
        number.accentMarks[0] = CountMoras(number.reading) - 1;
    return number;
}

bool isSpokenNumber(std::string_view surface) {
    return std::any_of(kSpokenNumberPatterns.begin(), kSpokenNumberPatterns.end(),
                       [&](const char* pattern) { return matches(surface, pattern); });
}

namespace {

/// The numbers 1 to this one have their native reading before the word that follows.
int nativeCount(const WordChain& words, const TTS_WORD& number) {
    if (number.prev >= 0 && words[number.prev].accentClass == "AC代数詞")
        return 0;
    const TTS_WORD& next = words[number.next];
    int count = next.isPartOfSpeech("*動詞*") && next.form == "連用" ? 3 : 0;
    static const int first = AtPatternNumber("助数和語AT パターン1");
    for (const int pattern : next.atPatterns)
        if (pattern >= first && pattern < first + 10)
            count = pattern - first + 1;
    return count;
}

/// 今日も一日, １日３回: a day long, not the first of a month.
bool isWholeDay(const WordChain& words, const TTS_WORD& word) {
    const TTS_WORD& afterDay = words[words[word.next].next];
    return !matches(words.surfaceOf(word.prev), "*月") &&
           (word.surface == "一" || afterDay.surface == "目" ||
            isNumeral(fullWidthNumeral(afterDay.surface)));
}

/// Days of the month have readings of their own up to the tenth, and a few after it.
void readDay(std::string& reading, TTS_WORD& counter, bool wholeDay) {
    static constexpr TextPair days[] = {
        {"hito", "tsuitachi"},   {"huta", "hutsu"}, {"mi", "miQ"},        {"yo", "yoQ"},
        {"itsu", "itsu"},        {"mu", "mui"},     {"nana", "nano"},     {"ya", "yo-"},
        {"kokono", "kokono"},    {"to", "to-"},     {"ju-yoN", "ju-yoQ"}, {"niju-", "hatsu"},
        {"niju-yoN", "niju-yoQ"}};
    const auto day =
        std::find_if(std::begin(days), std::end(days), [&](auto& d) { return reading == d.from; });
    if (day == std::end(days) || !counter.pronunciation.starts_with("nichi"))
        return;
    if (reading == "hito" && (counter.surface != "日" || wholeDay)) {
        reading = "ichi";
        if (wholeDay) {
            counter.atPatterns.clear();
            counter.setAccent(2);
        }
        return;
    }
    counter.pronunciation.replace(0, std::strlen("nichi"), "ka");
    --counter.moraCount;
    counter.accentMarks[0] = std::max(0, counter.accentMarks[0] - 1);
    if (!counter.parts.empty())
        --counter.parts[0].start;
    if (reading == "hito" && counter.surface == "日") {
        counter.pronunciation.clear();
        counter.moraCount = 0;
        counter.setAccent(0);
    }
    reading = day->to;
}

/// ３分の１: a part, not minutes.
void readFraction(const WordChain& words, TTS_WORD& counter) {
    if (counter.surface != "分" || words.surfaceOf(counter.next) != "の" ||
        !words[words[counter.next].next].isNumeral())
        return;
    counter.pronunciation = "buN";
    counter.atPatterns.clear();
    counter.setAccent(0);
}

void readNative(std::string& reading, TTS_WORD& counter, int count) {
    static constexpr TextPair things[] = {
        {"saN", "miQ"},  {"mi", "miQ"}, {"yoN", "yoQ"},   {"yo", "yoQ"}, {"go", "itsu"},
        {"roku", "muQ"}, {"mu", "muQ"}, {"hachi", "yaQ"}, {"ya", "yaQ"}, {"kyu-", "kokono"}};
    static constexpr struct {
        const char *from, *to;
        int number;
    } others[] = {{"ichi", "hito", 1}, {"hito", "hito", 1},  {"ni", "huta", 2},
                  {"huta", "huta", 2}, {"saN", "mi", 3},     {"yoN", "yo", 4},
                  {"go", "itsu", 5},   {"roku", "mu", 6},    {"nana", "nana", 7},
                  {"hachi", "ya", 8},  {"kyu-", "kokono", 9}};
    if (counter.surface == "つ") {
        for (const TextPair& thing : things)
            if (reading == thing.from) {
                reading = thing.to;
                return;
            }
    }
    for (const auto& other : others) {
        if (count < other.number || reading != other.from)
            continue;
        reading = other.to;
        if (other.number <= 2 && counter.surface == "人") {
            counter.pronunciation = "ri";
            counter.moraCount = 1;
        }
        return;
    }
}

/// yo ji, shi gatsu, ku ji: the last digit before some counters.
void readLastDigit(std::string& reading, std::string_view counter) {
    static constexpr struct {
        const char *counter, *from, *to;
    } changes[] = {{"時*", "yoN", "yo"},     {"時*", "kyu-", "ku"},    {"時*", "nana", "shichi"},
                   {"月", "yoN", "shi"},     {"月", "kyu-", "ku"},     {"日", "kyu-", "ku"},
                   {"日", "nana", "shichi"}, {"月", "nana", "shichi"}, {"年*", "yoN", "yo"},
                   {"人*", "yoN", "yo"},     {"円*", "yoN", "yo"}};
    if (matches(counter, "時*") && reading.size() > 3 && reading.ends_with("zero")) {
        replaceEnd(reading, 4, "re-");
        return;
    }
    for (const auto& change : changes)
        if (matches(counter, change.counter) && reading.ends_with(change.from)) {
            replaceEnd(reading, std::strlen(change.from), change.to);
            return;
        }
}

/// 何百 and 数千 are one number.
void takePrefix(WordChain& words, int index) {
    TTS_WORD& word = words[index];
    const TTS_WORD& prefix = words[word.prev];
    if (!prefix.isNumeral() ||
        (prefix.surface != "何" && prefix.surface != "数" && prefix.surface != "幾"))
        return;
    const auto unit = characterFromEnd(word.surface, 0);
    const bool early = unit == "十" || unit == "百" || unit == "億" || unit == "京";
    word.setAccent(early ? 1 : prefix.moraCount + 1);
    word.surface.insert(0, prefix.surface);
    word.pronunciation.insert(0, prefix.pronunciation);
    word.moraCount += prefix.moraCount;
    words.unlink(word.prev);
}

} // namespace

void ReadNumberWord(WordChain& words, int index, bool digitByDigit) {
    TTS_WORD& word = words[index];
    TTS_WORD& next = words[word.next];
    const auto previous = words.surfaceOf(word.prev);
    word.surface = fullWidthNumeral(word.surface);
    if (!isNumeral(word.surface)) { // 何, 数, 幾 have a reading of their own
        changeCounterSounds(word, next, word.pronunciation);
        return;
    }
    digitByDigit |=
        previous == "Ｅ＋" || previous == "Ｅ－" || previous == "ｅ＋" || previous == "ｅ－";
    const std::string kanji = DigitsToKanji(word.surface, digitByDigit);
    const int native = nativeCount(words, word);
    KanjiNumber number = ReadKanjiNumber(kanji, {previous, next.surface, word.surface, native});
    std::string& reading = number.reading;

    const bool counted = next.is("*助数詞*");
    const bool afterPronoun = word.prev >= 0 && words[word.prev].accentClass == "AC代数詞";
    if (counted && !afterPronoun && matches(next.surface, "日*"))
        readDay(reading, next, isWholeDay(words, word));
    else if (native)
        readNative(reading, next, native);
    readFraction(words, next);
    readLastDigit(reading, next.surface);
    // Native numbers leave the counter as it is: hito hako, but iQ piki.
    const bool isNative = findReading(kNativeReadings, kanji, native);
    if ((next.isPartOfSpeech("*接尾*") || counted) && !isNative)
        changeCounterSounds(word, next, reading);

    word.pronunciation = reading;
    word.surface = kanji;
    word.moraCount = CountMoras(reading);
    word.accentMarks = number.accentMarks;
    word.parts = number.parts;
    takePrefix(words, index);
}

void JoinNumerals(WordChain& words) {
    const auto isNumber = [&](int index) {
        return words.isWord(index) && words[index].isNumeral() && isNumeral(words[index].surface);
    };
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        if (!isNumber(i))
            continue;
        TTS_WORD& word = words[i];
        for (;;) {
            const int next = word.next;
            const bool separator = words[next].surface == "．" || words[next].surface == "，";
            if (!isNumber(next) && !(separator && isNumber(words[next].next)))
                break;
            word.surface += words[next].surface;
            words.unlink(next);
        }
    }
}

void RewriteKanjiDigitWords(WordChain& words) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        TTS_WORD& word = words[i];
        if (!word.isNumeral() || word.surface.size() > kLongestWholeNumber * 2)
            continue;
        std::vector<int> digits;
        for (size_t at = 0; at < word.surface.size(); at += 2) {
            const auto c = std::string_view(word.surface).substr(at, 2);
            const size_t digit =
                kKanjiDigits.find(c); // two-byte characters, so an even place counts
            if (c == "〇" && at > 0)
                digits.push_back(0);
            else if (digit != kKanjiDigits.npos && digit % 2 == 0)
                digits.push_back(int(digit) / 2 + 1);
            else {
                digits.clear();
                break;
            }
        }
        if (digits.empty())
            continue;
        word.surface = positional(digits);
        const int mark = word.next;
        if (words[mark].surface != "・" || !words[words[mark].next].isNumeral())
            continue;
        const int fraction = words[mark].next;
        word.surface += "．" + words[fraction].surface;
        words.unlink(fraction);
        words.unlink(mark);
    }
}

void SplitLongNumbers(WordChain& words, int characters) {
    const size_t limit = size_t(characters) * 2, shortest = 40;
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        TTS_WORD& word = words[i];
        if (!word.isNumeral() || word.surface.size() <= limit)
            continue;
        size_t cut = limit;
        if (word.surface.size() - cut <= shortest)
            cut -= shortest;
        TTS_WORD tail = word;
        tail.surface = word.surface.substr(cut);
        tail.moraCount = 2;
        tail.setAccent(0);
        tail.atPatterns.clear();
        word.surface.resize(cut);
        words.insertAfter(i, std::move(tail));
    }
}

} // namespace tts
