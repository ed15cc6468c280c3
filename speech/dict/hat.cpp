#include "speech/dict/hat.h"

#include "speech/dict/sjis.h"

#include <algorithm>

namespace speech {
namespace {

// clang-format off

/// ァ to ヶ.
constexpr std::string_view kSingle[] = {
    "a", "a", "i", "i", "u", "u", "e", "e", "o", "o", "ka", "ga", "ki", "gi", "ku", "gu", "ke",
    "ge", "ko", "go", "sa", "za", "shi", "ji", "su", "zu", "se", "ze", "so", "zo", "ta", "da",
    "chi", "ji", "Q", "tsu", "zu", "te", "de", "to", "do", "na", "ni", "nu", "ne", "no", "ha",
    "ba", "pa", "hi", "bi", "pi", "fu", "bu", "pu", "he", "be", "pe", "ho", "bo", "po", "ma",
    "mi", "mu", "me", "mo", "ya", "ya", "yu", "yu", "yo", "yo", "ra", "ri", "ru", "re", "ro",
    "wa", "wa", "i", "e", "o", "N", "vu", "ka", "ke",
};

struct Combination {
    std::string_view kana, symbol;
};

/// Tried in this order, so the longer ones come first.
constexpr Combination kCombinations[] = {
    {"フィェ", "fye"}, {"ティェ", "tye"}, {"スゥィ", "swi"}, {"ズゥィ", "zwi"},
    {"ドゥァ", "dwa"}, {"ドゥィ", "dwi"}, {"ドゥェ", "dwe"}, {"ドゥォ", "dwo"},
    {"トゥァ", "twa"}, {"トゥィ", "twi"}, {"トゥェ", "twe"}, {"トゥォ", "two"},
    {"ヴゥァ", "vwa"}, {"ヴゥィ", "vwi"}, {"ヴゥェ", "vwe"}, {"ヴゥォ", "vwo"}, {"スィ", "si"},
    {"ティ", "ti"}, {"トゥ", "tu"}, {"ズィ", "zi"}, {"ディ", "di"}, {"ドゥ", "du"},
    {"ヴァ", "va"}, {"ヴィ", "vi"}, {"ヴェ", "ve"}, {"ヴォ", "vo"}, {"キャ", "kya"},
    {"キュ", "kyu"}, {"キェ", "kye"}, {"キョ", "kyo"}, {"シャ", "sha"}, {"シュ", "shu"},
    {"シェ", "she"}, {"ショ", "sho"}, {"チャ", "cha"}, {"チュ", "chu"}, {"チェ", "che"},
    {"チョ", "cho"}, {"ニャ", "nya"}, {"ニュ", "nyu"}, {"ニェ", "nye"}, {"ニョ", "nyo"},
    {"ヒャ", "hya"}, {"ヒュ", "hyu"}, {"ヒェ", "hye"}, {"ヒョ", "hyo"}, {"フャ", "fya"},
    {"フュ", "fyu"}, {"フョ", "fyo"}, {"ミャ", "mya"}, {"ミュ", "myu"}, {"ミェ", "mye"},
    {"ミョ", "myo"}, {"リャ", "rya"}, {"リュ", "ryu"}, {"リェ", "rye"}, {"リョ", "ryo"},
    {"ギャ", "gya"}, {"ギュ", "gyu"}, {"ギェ", "gye"}, {"ギョ", "gyo"}, {"ジャ", "ja"},
    {"ジュ", "ju"}, {"ジェ", "je"}, {"ジョ", "jo"}, {"デャ", "dya"}, {"デュ", "dyu"},
    {"デェ", "dye"}, {"デョ", "dyo"}, {"ビャ", "bya"}, {"ビュ", "byu"}, {"ビェ", "bye"},
    {"ビョ", "byo"}, {"ピャ", "pya"}, {"ピュ", "pyu"}, {"ピェ", "pye"}, {"ピョ", "pyo"},
    {"テャ", "tya"}, {"テュ", "tyu"}, {"テョ", "tyo"}, {"ヴャ", "vya"}, {"ヴュ", "vyu"},
    {"ヴョ", "vyo"}, {"ウィ", "wi"}, {"ウェ", "we"}, {"ウォ", "wo"}, {"クァ", "kwa"},
    {"クィ", "kwi"}, {"クェ", "kwe"}, {"クォ", "kwo"}, {"スァ", "swa"}, {"スェ", "swe"},
    {"スォ", "swo"}, {"ツァ", "tsa"}, {"ツィ", "tsi"}, {"ツェ", "tse"}, {"ツォ", "tso"},
    {"ヌァ", "nwa"}, {"ヌィ", "nwi"}, {"ヌェ", "nwe"}, {"ヌォ", "nwo"}, {"ファ", "fa"},
    {"フィ", "fi"}, {"フゥ", "fu"}, {"フェ", "fe"}, {"フォ", "fo"}, {"ムァ", "mwa"},
    {"ムィ", "mwi"}, {"ムェ", "mwe"}, {"ムォ", "mwo"}, {"ルァ", "rwa"}, {"ルィ", "rwi"},
    {"ルェ", "rwe"}, {"ルォ", "rwo"}, {"グァ", "gwa"}, {"グィ", "gwi"}, {"グェ", "gwe"},
    {"グォ", "gwo"}, {"ズァ", "zwa"}, {"ズェ", "zwe"}, {"ズォ", "zwo"}, {"ブァ", "bwa"},
    {"ブィ", "bwi"}, {"ブェ", "bwe"}, {"ブォ", "bwo"}, {"プァ", "pwa"}, {"プィ", "pwi"},
    {"プェ", "pwe"}, {"プォ", "pwo"},
};

// clang-format on

constexpr std::string_view kDevoicable[] = {"ki",  "ku", "shi", "su", "chi",
                                            "tsu", "hi", "hu",  "pi", "pu"};
constexpr std::string_view kVoiceless[] = {"ka", "ki", "ku",  "ke",  "ko", "sa", "shi", "su", "se",
                                           "so", "ta", "chi", "tsu", "Q",  "te", "to",  "ha", "hi",
                                           "hu", "he", "ho",  "pa",  "pi", "pu", "pe",  "po"};
constexpr uint16_t kFirstKatakana = 0x8340; // ァ
constexpr uint16_t kLastKatakana = 0x8396;  // ヶ
constexpr uint16_t kNoTrail = 0x837F;       // never a trail byte

bool isKatakana(uint16_t code) {
    return code >= kFirstKatakana && code <= kLastKatakana && code != kNoTrail;
}

std::string_view singleSymbol(uint16_t katakana) {
    return kSingle[katakana - kFirstKatakana - (katakana > kNoTrail)];
}

/// What "ヽ" and, when voiced, "ヾ" repeat.
std::string repeated(uint16_t before, bool voiced) {
    if (!isKatakana(before))
        return "onaji";
    std::string text(singleSymbol(before));
    if (!voiced)
        return text;
    switch (text[0]) {
    case 'k':
        return "ng" + text.substr(1);
    case 'h':
        return "b" + text.substr(1);
    case 't':
        return "d" + text.substr(1);
    case 's':
        return text.starts_with("sh") ? "j" + text.substr(2) : "z" + text.substr(1);
    default:
        return text;
    }
}

} // namespace

uint16_t toKatakana(uint16_t code) {
    if (code < 0x829F || code > 0x82F1) // ぁ to ん
        return code;
    const uint16_t katakana = code + 0xA1;
    return katakana + (katakana >= kNoTrail);
}

bool kanaToSymbols(std::string_view kana, std::string& symbols) {
    symbols.clear();
    std::string text;
    bool whole = true;
    for (size_t at = 0; at < kana.size(); at += 2) {
        if (!isLeadByte(kana[at]) || at + 1 == kana.size()) {
            whole = false; // a single-byte character ends the reading
            break;
        }
        const uint16_t code = toKatakana(uint16_t(uint8_t(kana[at]) << 8 | uint8_t(kana[at + 1])));
        text += char(code >> 8);
        text += char(code);
    }

    uint16_t before = 0;
    for (size_t at = 0; at < text.size();) {
        const std::string_view rest = std::string_view(text).substr(at);
        const auto combination = std::ranges::find_if(
            kCombinations, [&](const Combination& c) { return rest.starts_with(c.kana); });
        if (combination != std::end(kCombinations)) {
            symbols += combination->symbol;
            at += combination->kana.size();
            before = charCode(text.data() + at - 2);
            continue;
        }
        const uint16_t code = charCode(rest.data());
        if (isKatakana(code))
            symbols += singleSymbol(code);
        else if (rest.starts_with("ー") || rest.starts_with("～"))
            symbols += '-';
        else if (at > 0 && (rest.starts_with("ヽ") || rest.starts_with("ゝ")))
            symbols += repeated(before, false);
        else if (at > 0 && (rest.starts_with("ヾ") || rest.starts_with("ゞ")))
            symbols += repeated(before, true);
        before = code;
        at += 2;
    }
    return whole;
}

void devoice(std::string& symbols) {
    bool justDevoiced = false;
    for (size_t at = 0; at < symbols.size();) {
        const auto startsWith = [&](size_t from) {
            return [rest = std::string_view(symbols).substr(from)](std::string_view mora) {
                return rest.starts_with(mora);
            };
        };
        const auto mora = std::ranges::find_if(kDevoicable, startsWith(at));
        if (mora != std::end(kDevoicable)) {
            justDevoiced =
                !justDevoiced && std::ranges::any_of(kVoiceless, startsWith(at + mora->size()));
            if (justDevoiced)
                symbols.insert(at + mora->size() - 1, 1, '#');
        }
        at = symbols.find_first_of(kMoraEnds, at);
        if (at == std::string::npos)
            return;
        ++at;
    }
}

int countMoras(std::string_view symbols) {
    return int(std::ranges::count_if(
        symbols, [](char c) { return kMoraEnds.find(c) != std::string_view::npos; }));
}

} // namespace speech
