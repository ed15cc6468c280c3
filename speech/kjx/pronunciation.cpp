#include "speech/kjx/pronunciation.h"

#include "speech/kjx/text.h"

#include <array>
#include <unordered_map>
#include <vector>

namespace kjx {

namespace {

struct Mora {
    std::string_view kana;
    std::string_view symbol;
};

// The last rows begin with a character that no reading has: devoiced moras, which only the rules
// below produce, a second h row and pauses.
constexpr Mora kMoras[] = {
    {"", ""},           {"ア", "a"},        {"イ", "i"},        {"ウ", "u"},
    {"エ", "e"},        {"オ", "o"},        {"カ", "ka"},       {"キ", "ki"},
    {"ク", "ku"},       {"ケ", "ke"},       {"コ", "ko"},       {"サ", "sa"},
    {"スィ", "si"},     {"ス", "su"},       {"セ", "se"},       {"ソ", "so"},
    {"タ", "ta"},       {"ティ", "ti"},     {"トゥ", "tu"},     {"テ", "te"},
    {"ト", "to"},       {"ナ", "na"},       {"ニ", "ni"},       {"ヌ", "nu"},
    {"ネ", "ne"},       {"ノ", "no"},       {"ハ", "ha"},       {"ヒ", "hi"},
    {"フ", "hu"},       {"ヘ", "he"},       {"ホ", "ho"},       {"マ", "ma"},
    {"ミ", "mi"},       {"ム", "mu"},       {"メ", "me"},       {"モ", "mo"},
    {"ラ", "ra"},       {"リ", "ri"},       {"ル", "ru"},       {"レ", "re"},
    {"ロ", "ro"},       {"ガ", "ga"},       {"ギ", "gi"},       {"グ", "gu"},
    {"ゲ", "ge"},       {"ゴ", "go"},       {"ザ", "za"},       {"ズィ", "zi"},
    {"ズ", "zu"},       {"ゼ", "ze"},       {"ゾ", "zo"},       {"ダ", "da"},
    {"ディ", "di"},     {"ドゥ", "du"},     {"デ", "de"},       {"ド", "do"},
    {"バ", "ba"},       {"ビ", "bi"},       {"ブ", "bu"},       {"ベ", "be"},
    {"ボ", "bo"},       {"パ", "pa"},       {"ピ", "pi"},       {"プ", "pu"},
    {"ペ", "pe"},       {"ポ", "po"},       {"ヴァ", "va"},     {"ヴィ", "vi"},
    {"ヴ", "vu"},       {"ヴェ", "ve"},     {"ヴォ", "vo"},     {"カ゜", "nga"},
    {"キ゜", "ngi"},    {"ク゜", "ngu"},    {"ケ゜", "nge"},    {"コ゜", "ngo"},
    {"ヤ", "ya"},       {"ユ", "yu"},       {"イェ", "ye"},     {"ヨ", "yo"},
    {"キャ", "kya"},    {"キュ", "kyu"},    {"キェ", "kye"},    {"キョ", "kyo"},
    {"シャ", "sha"},    {"シ", "shi"},      {"シュ", "shu"},    {"シェ", "she"},
    {"ショ", "sho"},    {"チャ", "cha"},    {"チ", "chi"},      {"チュ", "chu"},
    {"チェ", "che"},    {"チョ", "cho"},    {"ニャ", "nya"},    {"ニュ", "nyu"},
    {"ニェ", "nye"},    {"ニョ", "nyo"},    {"ヒャ", "hya"},    {"ヒュ", "hyu"},
    {"ヒェ", "hye"},    {"ヒョ", "hyo"},    {"フャ", "fya"},    {"フュ", "fyu"},
    {"フィェ", "fye"},  {"フョ", "fyo"},    {"ミャ", "mya"},    {"ミュ", "myu"},
    {"ミェ", "mye"},    {"ミョ", "myo"},    {"リャ", "rya"},    {"リュ", "ryu"},
    {"リェ", "rye"},    {"リョ", "ryo"},    {"ギャ", "gya"},    {"ギュ", "gyu"},
    {"ギェ", "gye"},    {"ギョ", "gyo"},    {"ジャ", "ja"},     {"ジ", "ji"},
    {"ジュ", "ju"},     {"ジェ", "je"},     {"ジョ", "jo"},     {"デャ", "dya"},
    {"デュ", "dyu"},    {"ディェ", "dye"},  {"デョ", "dyo"},    {"ビャ", "bya"},
    {"ビュ", "byu"},    {"ビェ", "bye"},    {"ビョ", "byo"},    {"ピャ", "pya"},
    {"ピュ", "pyu"},    {"ピェ", "pye"},    {"ピョ", "pyo"},    {"テャ", "tya"},
    {"テュ", "tyu"},    {"ティェ", "tye"},  {"テョ", "tyo"},    {"ヴャ", "vya"},
    {"ヴュ", "vyu"},    {"ヴィェ", "vye"},  {"ヴョ", "vyo"},    {"キ゜ャ", "ngya"},
    {"キ゜ュ", "ngyu"}, {"キ゜ェ", "ngye"}, {"キ゜ョ", "ngyo"}, {"ワ", "wa"},
    {"ウィ", "wi"},     {"ウェ", "we"},     {"ウォ", "wo"},     {"クァ", "kwa"},
    {"クィ", "kwi"},    {"クェ", "kwe"},    {"クォ", "kwo"},    {"スァ", "swa"},
    {"スゥィ", "swi"},  {"スェ", "swe"},    {"スォ", "swo"},    {"ツァ", "tsa"},
    {"ツィ", "tsi"},    {"ツ", "tsu"},      {"ツェ", "tse"},    {"ツォ", "tso"},
    {"ヌァ", "nwa"},    {"ヌィ", "nwi"},    {"ヌェ", "nwe"},    {"ヌォ", "nwo"},
    {"ファ", "fa"},     {"フィ", "fi"},     {"フゥ", "fu"},     {"フェ", "fe"},
    {"フォ", "fo"},     {"ムァ", "mwa"},    {"ムィ", "mwi"},    {"ムェ", "mwe"},
    {"ムォ", "mwo"},    {"ルァ", "rwa"},    {"ルィ", "rwi"},    {"ルェ", "rwe"},
    {"ルォ", "rwo"},    {"グァ", "gwa"},    {"グィ", "gwi"},    {"グェ", "gwe"},
    {"グォ", "gwo"},    {"ズァ", "zwa"},    {"ズゥィ", "zwi"},  {"ズェ", "zwe"},
    {"ズォ", "zwo"},    {"ドゥァ", "dwa"},  {"ドゥィ", "dwi"},  {"ドゥェ", "dwe"},
    {"ドゥォ", "dwo"},  {"ブァ", "bwa"},    {"ブィ", "bwi"},    {"ブェ", "bwe"},
    {"ブォ", "bwo"},    {"プァ", "pwa"},    {"プィ", "pwi"},    {"プェ", "pwe"},
    {"プォ", "pwo"},    {"トゥァ", "twa"},  {"トゥィ", "twi"},  {"トゥェ", "twe"},
    {"トゥォ", "two"},  {"ヴゥァ", "vwa"},  {"ヴゥィ", "vwi"},  {"ヴゥェ", "vwe"},
    {"ヴゥォ", "vwo"},  {"ク゜ァ", "ngwa"}, {"ク゜ィ", "ngwi"}, {"ク゜ェ", "ngwe"},
    {"ク゜ォ", "ngwo"}, {"ン", "N"},        {"ッ", "Q"},        {"ー", "-"},
    {"#カ", "k#a"},     {"#キ", "k#i"},     {"#ク", "k#u"},     {"#コ", "k#o"},
    {"#スィ", "s#i"},   {"#ス", "s#u"},     {"#ティ", "t#i"},   {"#トゥ", "t#u"},
    {"#ヒ", "h#i"},     {"#フ", "h#u"},     {"#ピ", "p#i"},     {"#プ", "p#u"},
    {"#シ", "sh#i"},    {"#シュ", "sh#u"},  {"#チ", "ch#i"},    {"#チュ", "ch#u"},
    {"#ツィ", "ts#i"},  {"#ツ", "ts#u"},    {"#フィ", "f#i"},   {"#フゥ", "f#u"},
    {"&ハ", "&ha"},     {"&ヒ", "&hi"},     {"&フ", "&hu"},     {"&ヘ", "&he"},
    {"&ホ", "&ho"},     {"<P1>", "<P1>"},   {"<P2>", "<P2>"},   {"<P3>", "<P3>"},
};
constexpr size_t kMoraCount = std::size(kMoras);
static_assert(kMoraCount == 244);

enum : uint8_t { A = 1, I, U, E, O }; // the bare vowels, and the vowel of every mora
constexpr uint8_t kLastSyllable = 212;
constexpr uint8_t kLongVowel = 215;
constexpr uint8_t kFirstOwnGa = 41, kLastOwnGa = 45; // が ぎ ぐ げ ご
constexpr uint8_t kFirstNasalGa = 71, kLastNasalGa = 75;

constexpr bool isVoiceless(uint8_t code) {
    return (code >= 6 && code <= 20) || code == 27 || code == 28 || (code >= 61 && code <= 65) ||
           (code >= 84 && code <= 93) || code == 160 || code == 161 || code == 169 || code == 170 ||
           (code >= 236 && code <= 240);
}

constexpr uint8_t vowelOf(uint8_t code) {
    if (code == 0 || (code > kLastSyllable && !(code >= 236 && code <= 240)))
        return 0;
    switch (kMoras[code].symbol.back()) {
    case 'a':
        return A;
    case 'i':
        return I;
    case 'u':
        return U;
    case 'e':
        return E;
    default:
        return O;
    }
}

constexpr uint8_t kDevoiced[][2] = {
    {7, 217},  {8, 218},  {12, 220}, {13, 221}, {17, 222}, {18, 223}, {27, 224},  {28, 225},
    {62, 226}, {63, 227}, {85, 228}, {86, 229}, {90, 230}, {91, 231}, {161, 233}, {170, 235},
};

uint8_t devoiced(uint8_t code) {
    for (const auto& pair : kDevoiced)
        if (pair[0] == code)
            return pair[1];
    return code;
}

constexpr size_t kLongestMora = 8; // bytes

const std::unordered_map<std::string_view, uint8_t>& codesByKana() {
    static const auto codes = [] {
        std::unordered_map<std::string_view, uint8_t> map;
        for (size_t i = 1; i < kMoraCount; ++i)
            map.emplace(kMoras[i].kana, uint8_t(i));
        return map;
    }();
    return codes;
}

bool toKatakana(std::string_view reading, std::string& kana) {
    if (reading.size() % 2)
        return false;
    for (size_t i = 0; i < reading.size(); i += 2) {
        uint16_t c = codeAt(reading, i);
        if (c != codeAt("ー", 0) && (c < codeAt("ぁ", 0) || c > codeAt("ヶ", 0)))
            return false;
        if (c >= codeAt("ぁ", 0) && c <= codeAt("ん", 0))
            c += c < codeAt("む", 0) ? 0xA1 : 0xA2; // the katakana skip one code before ム
        if (c == codeAt("ヅ", 0))
            c = codeAt("ズ", 0);
        else if (c == codeAt("ヂ", 0))
            c = codeAt("ジ", 0);
        else if (c == codeAt("ヲ", 0))
            c = codeAt("オ", 0);
        append(kana, c);
    }
    return true;
}

bool toMoras(std::string_view kana, std::vector<uint8_t>& codes) {
    const auto& table = codesByKana();
    for (size_t at = 0; at < kana.size();) {
        size_t size = std::min(kLongestMora, kana.size() - at);
        auto found = table.find(kana.substr(at, size));
        while (found == table.end() && (size -= 2) > 0)
            found = table.find(kana.substr(at, size));
        if (found == table.end())
            return false;
        codes.push_back(found->second);
        at += size;
    }
    return true;
}

} // namespace

bool kanaToHat(std::string_view reading, std::string& symbols) {
    std::string kana;
    std::vector<uint8_t> codes;
    if (!toKatakana(reading, kana) || !toMoras(kana, codes))
        return false;

    for (size_t i = 0; i < codes.size(); ++i) {
        uint8_t& code = codes[i];
        if (i > 0 && code >= A && code <= O) {
            const uint8_t vowel = vowelOf(codes[i - 1]);
            if (vowel == code || (vowel == E && code == I) || (vowel == O && code == U))
                code = kLongVowel;
        }
        // が inside a word is nasal.
        if (i > 0 && code >= kFirstOwnGa && code <= kLastOwnGa)
            code += kFirstNasalGa - kFirstOwnGa;
        else if (i == 0 && code >= kFirstNasalGa && code <= kLastNasalGa)
            code -= kFirstNasalGa - kFirstOwnGa;
        if (isVoiceless(code) && i + 1 < codes.size() && isVoiceless(codes[i + 1])) {
            const uint8_t next = vowelOf(codes[i + 1]);
            if (next == I || next == U)
                code = devoiced(code);
        }
    }
    for (const uint8_t code : codes)
        symbols += kMoras[code].symbol;
    return true;
}

} // namespace kjx
