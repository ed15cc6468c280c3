#include "speech/dict/kanacodes.h"

#include "speech/dict/sjis.h"

#include <cstring>
#include <vector>

namespace speech {

// clang-format off
const KanaRow kKanaRows[kKanaCodeCount] = {
    {"", "", ""}, {"ぁ", "ァ", "ｧ"}, {"あ", "ア", "ｱ"}, {"ぃ", "ィ", "ｨ"}, {"い", "イ", "ｲ"},
    {"ぅ", "ゥ", "ｩ"}, {"う", "ウ", "ｳ"}, {"ぇ", "ェ", "ｪ"}, {"え", "エ", "ｴ"}, {"ぉ", "ォ", "ｫ"},
    {"お", "オ", "ｵ"}, {"か", "カ", "ｶ"}, {"が", "ガ", "ｶﾞ"}, {"き", "キ", "ｷ"},
    {"ぎ", "ギ", "ｷﾞ"}, {"く", "ク", "ｸ"}, {"ぐ", "グ", "ｸﾞ"}, {"け", "ケ", "ｹ"},
    {"げ", "ゲ", "ｹﾞ"}, {"こ", "コ", "ｺ"}, {"ご", "ゴ", "ｺﾞ"}, {"さ", "サ", "ｻ"},
    {"ざ", "ザ", "ｻﾞ"}, {"し", "シ", "ｼ"}, {"じ", "ジ", "ｼﾞ"}, {"す", "ス", "ｽ"},
    {"ず", "ズ", "ｽﾞ"}, {"せ", "セ", "ｾ"}, {"ぜ", "ゼ", "ｾﾞ"}, {"そ", "ソ", "ｿ"},
    {"ぞ", "ゾ", "ｿﾞ"}, {"た", "タ", "ﾀ"}, {"だ", "ダ", "ﾀﾞ"}, {"ち", "チ", "ﾁ"},
    {"ぢ", "ヂ", "ﾁﾞ"}, {"っ", "ッ", "ｯ"}, {"つ", "ツ", "ﾂ"}, {"づ", "ヅ", "ﾂﾞ"},
    {"て", "テ", "ﾃ"}, {"で", "デ", "ﾃﾞ"}, {"と", "ト", "ﾄ"}, {"ど", "ド", "ﾄﾞ"},
    {"な", "ナ", "ﾅ"}, {"に", "ニ", "ﾆ"}, {"ぬ", "ヌ", "ﾇ"}, {"ね", "ネ", "ﾈ"}, {"の", "ノ", "ﾉ"},
    {"は", "ハ", "ﾊ"}, {"ば", "バ", "ﾊﾞ"}, {"ぱ", "パ", "ﾊﾟ"}, {"ひ", "ヒ", "ﾋ"},
    {"び", "ビ", "ﾋﾞ"}, {"ぴ", "ピ", "ﾋﾟ"}, {"ふ", "フ", "ﾌ"}, {"ぶ", "ブ", "ﾌﾞ"},
    {"ぷ", "プ", "ﾌﾟ"}, {"へ", "ヘ", "ﾍ"}, {"べ", "ベ", "ﾍﾞ"}, {"ぺ", "ペ", "ﾍﾟ"},
    {"ほ", "ホ", "ﾎ"}, {"ぼ", "ボ", "ﾎﾞ"}, {"ぽ", "ポ", "ﾎﾟ"}, {"ま", "マ", "ﾏ"},
    {"み", "ミ", "ﾐ"}, {"む", "ム", "ﾑ"}, {"め", "メ", "ﾒ"}, {"も", "モ", "ﾓ"}, {"ゃ", "ャ", "ｬ"},
    {"や", "ヤ", "ﾔ"}, {"ゅ", "ュ", "ｭ"}, {"ゆ", "ユ", "ﾕ"}, {"ょ", "ョ", "ｮ"}, {"よ", "ヨ", "ﾖ"},
    {"ら", "ラ", "ﾗ"}, {"り", "リ", "ﾘ"}, {"る", "ル", "ﾙ"}, {"れ", "レ", "ﾚ"}, {"ろ", "ロ", "ﾛ"},
    {"わ", "ワ", "ﾜ"}, {"ゎ", "ヮ", "ﾜ"}, {"ゐ", "ゐ", "ｲ"}, {"ゑ", "ゑ", "ｴ"}, {"を", "ヲ", "ｦ"},
    {"ん", "ン", "ﾝ"}, {"ー", "ー", "ｰ"}, {"ぶ", "ヴ", "ｳﾞ"}, {"か", "ヵ", "ｶ"},
    {"け", "ヶ", "ｹ"},
};
// clang-format on

uint8_t kanaCode(uint16_t character) {
    static const std::vector<uint8_t> codes = [] {
        std::vector<uint8_t> codes(0x10000);
        for (const auto column : {&KanaRow::hiragana, &KanaRow::katakana})
            for (int code = 1; code < kKanaCodeCount; ++code)
                if (uint8_t& entry = codes[charCode(kKanaRows[code].*column)]; !entry)
                    entry = uint8_t(code);
        return codes;
    }();
    return codes[character];
}

bool encodeKana(std::string_view reading, std::string& codes) {
    codes.clear();
    for (size_t at = 0; at < reading.size();) {
        uint8_t code = 0;
        if (isLeadByte(reading[at])) {
            if (at + 1 == reading.size())
                return false;
            code = kanaCode(uint16_t(uint8_t(reading[at]) << 8 | uint8_t(reading[at + 1])));
            at += 2;
        } else {
            // A letter with its voicing mark is one kana; without such a kana the mark has no code.
            size_t length = 1;
            for (int row = 1; row < kKanaCodeCount; ++row) {
                const char* text = kKanaRows[row].halfWidth;
                const size_t size = std::strlen(text);
                if ((!code || size > length) && reading.substr(at, size) == text) {
                    code = uint8_t(row);
                    length = size;
                }
            }
            at += length;
        }
        if (!code)
            return false;
        codes += char(code);
    }
    return true;
}

} // namespace speech
