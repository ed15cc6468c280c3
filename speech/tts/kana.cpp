#include "speech/tts/kana.h"

#include "speech/tts/accent_class.h"
#include "speech/tts/velt_tts.h"

#include <algorithm>
#include <cstring>

namespace tts {
namespace {

constexpr uint16_t kLongVowel = 0x815B, kWave = 0x8160;                      // ー ～
constexpr uint16_t kRepeatKatakana = 0x8152, kRepeatVoicedKatakana = 0x8153; // ヽ ヾ
constexpr uint16_t kRepeatHiragana = 0x8154, kRepeatVoicedHiragana = 0x8155; // ゝ ゞ

bool isLongMark(uint16_t c) {
    return c == kLongVowel || c == kWave;
}

std::string_view readingOf(uint16_t katakana) {
    const int trail = katakana & 0xFF;
    return kKanaReadings[trail - 0x40 - (trail > 0x7F)];
}

bool endsInKana(std::string_view text) {
    const uint16_t last = codeAt(text, lastCharacter(text));
    return isHiragana(last) || isKatakana(last);
}

std::string voiced(std::string_view reading) {
    static constexpr TextPair changes[] = {
        {"sh", "j"}, {"k", "ng"}, {"h", "b"}, {"t", "d"}, {"s", "z"}};
    for (const TextPair& change : changes)
        if (reading.starts_with(change.from))
            return change.to + std::string(reading.substr(std::strlen(change.from)));
    return std::string(reading);
}

/// ー or ～ at the start of a word that it cannot lengthen.
void readLoneMark(TTS_WORD& word, uint16_t mark) {
    if (mark == kLongVowel) {
        word.pronunciation += "cho-oNkingo-";
        word.setAccent(5);
        word.moraCount = 7;
        return;
    }
    word.pronunciation += "kara";
    word.setClass("AC格助詞から");
    word.posText = "(助詞;;格助詞から)";
    word.setAccent(0);
    word.moraCount = 2;
}

/// The accent of an unknown katakana word lies two moras before its end, or one earlier when that
/// mora cannot carry it.
bool setKatakanaAccent(TTS_WORD& word) {
    std::string_view text = word.pronunciation;
    while (text.ends_with('-') && CountMoras(text) > 1)
        text.remove_suffix(1);
    const int moras = CountMoras(text);
    if (moras == 0)
        return false;
    int nucleus = moras <= 3 ? 1 : moras - 2;
    if (moras > 3) {
        int mora = 0;
        const auto carrier = std::find_if(text.begin(), text.end(),
                                          [&](char c) { return endsMora(c) && ++mora == nucleus; });
        nucleus -= *carrier == 'N' || *carrier == '-' || *carrier == 'Q';
    }
    word.setAccent(nucleus);
    return true;
}

} // namespace

int CountMoras(std::string_view pronunciation) {
    return int(std::count_if(pronunciation.begin(), pronunciation.end(), endsMora));
}

int CountReadingMoras(std::string_view kana) {
    int count = 0;
    uint16_t before = 0;
    for (size_t at = 0; at < kana.size(); at += characterAt(kana, at)) {
        const uint16_t c = codeAt(kana, at);
        const bool small = IsSmallKana(c);
        const bool vowel = small && c != 0x82E1 && c != 0x82E3 && c != 0x82E5 && c != 0x8383 &&
                           c != 0x8385 && c != 0x8387;
        // A small vowel after any kana but ふ, フ and ヴ is a mora of its own.
        const bool joined = isKatakana(c) ? before == 0x8374 || before == 0x8394 : before == 0x82D3;
        count += !small || (vowel && !joined);
        before = c;
    }
    return count;
}

std::string toKatakana(std::string_view text) {
    std::string result(text);
    for (size_t at = 0; at < result.size(); at += characterAt(result, at)) {
        const uint16_t c = codeAt(result, at);
        if (!isHiragana(c))
            continue;
        int trail = (c & 0xFF) - 95;
        trail += trail > 0x7E;
        result[at] = char(0x83);
        result[at + 1] = char(trail);
    }
    return result;
}

int ReadKanaWord(WordChain& words, int index) {
    TTS_WORD& word = words[index];
    word.pronunciation.clear();
    word.moraCount = 0;
    const std::string text = toKatakana(word.surface);
    const std::string_view before = words.surfaceOf(word.prev);
    bool keepsAccent = false;
    for (size_t at = 0; at < text.size();) {
        if (characterAt(text, at) == 1)
            return -1;
        const uint16_t c = codeAt(text, at);
        if (isKatakana(c)) {
            const auto row =
                std::find_if(kKanaCombinations.begin(), kKanaCombinations.end(), [&](auto& r) {
                    return std::string_view(text).substr(at).starts_with(r.from);
                });
            const bool combined = row != kKanaCombinations.end();
            word.pronunciation += combined ? std::string_view(row->to) : readingOf(c);
            at += combined ? std::strlen(row->from) : 2;
            continue;
        }
        if (isLongMark(c)) {
            if (at > 0 || endsInKana(before) || before == "ー" || before == "～")
                word.pronunciation += '-';
            else {
                readLoneMark(word, c);
                keepsAccent = true;
            }
        } else if (c >= kRepeatKatakana && c <= kRepeatVoicedHiragana && at > 0) {
            const uint16_t repeated = codeAt(text, at - 2);
            const bool voice = c == kRepeatVoicedKatakana || c == kRepeatVoicedHiragana;
            if (!isKatakana(repeated))
                word.pronunciation += "onaji";
            else
                word.pronunciation +=
                    voice ? voiced(readingOf(repeated)) : std::string(readingOf(repeated));
        }
        at += 2;
    }
    if (keepsAccent)
        return 0;
    word.setAccent(0);
    const bool katakana = isKatakana(codeAt(word.surface, 0));
    return katakana && !setKatakanaAccent(word) ? -1 : 0;
}

int ClearSymbolWord(WordChain& words, int index) {
    TTS_WORD& word = words[index];
    word.moraCount = 0;
    word.pronunciation.clear();
    for (size_t at = 0; at < word.surface.size(); at += 2)
        if (characterAt(word.surface, at) != 2 || codeAt(word.surface, at) >> 8 > 0x88)
            return -1;
    return 0;
}

void JoinLongVowelWords(WordChain& words) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next) {
        TTS_WORD& word = words[i];
        if (word.surface != "ー" && word.surface != "～")
            continue;
        if (endsInKana(words.surfaceOf(word.prev))) {
            TTS_WORD& longer = words[word.prev];
            longer.pronunciation += '-';
            ++longer.moraCount;
            words.unlink(i);
        } else if (word.surface == "～" && words.isWord(word.next) &&
                   words[word.next].surface != "～") {
            word.setClass("AC格助詞から");
            word.posText = "(助詞;;格助詞から)";
            word.pronunciation = "kara";
            word.moraCount = 2;
        }
    }
}

std::string ToFullWidth(std::string_view text, std::vector<size_t>* sources) {
    static constexpr std::string_view symbols = "!\"#$%&'()*+,-./:;<=>?@[\\]^_{|}~";
    static constexpr std::string_view wide =
        "！”＃＄％＆’（）＊＋，－．／：；＜＝＞？＠［￥］＾＿｛｜｝￣";
    static constexpr std::string_view kana =
        "。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘ"
        "ホマミムメモヤユヨラリルレロワン";
    text = text.substr(0, text.find('\n'));
    std::string result;
    const auto add = [&](std::string_view character, size_t at) {
        result += character;
        if (sources)
            sources->push_back(at);
    };
    size_t end = 0;
    for (size_t at = 0; at < text.size();) {
        const size_t length = characterAt(text, at);
        const auto c = static_cast<unsigned char>(text[at]);
        const size_t old = result.size();
        if (length == 2)
            add(text.substr(at, 2), at);
        else if (c == ' ') {
            if (at + 1 < text.size() && static_cast<unsigned char>(text[at + 1]) > 0x20)
                add("　", at);
        } else if (c < 0x20)
            add(text.substr(at, 1), at);
        else if (const size_t symbol = symbols.find(char(c)); symbol != symbols.npos)
            add(wide.substr(symbol * 2, 2), at);
        else if (c >= '0' && c <= '9')
            add(std::string{char(0x82), char(0x4F + c - '0')}, at);
        else if (c >= 'A' && c <= 'Z')
            add(std::string{char(0x82), char(0x60 + c - 'A')}, at);
        else if (c >= 'a' && c <= 'z')
            add(std::string{char(0x82), char(0x81 + c - 'a')}, at);
        else if (c >= 0xA1 && c <= 0xDD)
            add(kana.substr((c - 0xA1) * 2, 2), at);
        else if ((c == 0xDE || c == 0xDF) && isKatakana(codeAt(result, lastCharacter(result)))) {
            // The voicing mark changes the letter before it.
            if (std::string_view(result).ends_with("ウ"))
                replaceEnd(result, 2, "ヴ");
            else
                result.back() = char(result.back() + (c - 0xDD));
        }
        at += length;
        if (result.size() > old || c >= 0xDE)
            end = at;
    }
    if (sources)
        sources->push_back(end);
    return result;
}

} // namespace tts

namespace {

bool isKeptCharacter(unsigned char lead, unsigned char trail) {
    const bool known = (lead >= 0x81 && lead <= 0x84) || (lead >= 0x87 && lead <= 0x9F) ||
                       (lead >= 0xE0 && lead <= 0xEA) || lead == 0xED || lead == 0xEE ||
                       (lead >= 0xFA && lead <= 0xFC);
    return known && trail >= 0x40 && trail <= 0xFC;
}

} // namespace

void tts_creen_text(char* text) {
    char* out = text;
    for (const char* in = text; *in;) {
        const auto c = static_cast<unsigned char>(*in);
        const bool single =
            c < 0x80 ? c >= 0x20 ? c != 0x7F : c == '\t' || c == '\n' : c >= 0xA1 && c <= 0xDF;
        if (single)
            *out++ = *in;
        else if (c >= 0x80 && isKeptCharacter(c, static_cast<unsigned char>(in[1]))) {
            *out++ = *in++;
            *out++ = *in;
        }
        ++in;
    }
    *out = 0;
}

int tts_kigou_cut(char* text) {
    static constexpr std::string_view symbols = "\"!#$%&'()=~|-^@[;:],./\\`{+*}<>?_";
    constexpr size_t kTooMany = 4;
    tts_creen_text(text);
    const std::string source = text;
    char* out = text;
    for (size_t at = 0; at < source.size();) {
        const size_t length = tts::characterAt(source, at);
        const auto character = std::string_view(source).substr(at, length);
        size_t end = at;
        while (std::string_view(source).substr(end, length) == character)
            end += length;
        const bool symbol =
            length == 2 ? character[0] == char(0x81) : symbols.find(character[0]) != symbols.npos;
        const size_t kept = symbol && (end - at) / length >= kTooMany ? length : end - at;
        std::memcpy(out, source.data() + at, kept);
        out += kept;
        at = end;
    }
    *out = 0;
    return int(source.size());
}
