#include "speech/kjx/text.h"

#include <algorithm>

namespace kjx {

namespace {

// 0x20 to 0x7E, then 0xA1 to 0xDF.
constexpr char kAscii[] = "　！”＃＄％＆’（）＊＋，－．／０１２３４５６７８９：；＜＝＞？"
                          "＠ＡＢＣＤＥＦＧＨＩＪＫＬＭＮＯＰＱＲＳＴＵＶＷＸＹＺ［￥］＾＿"
                          "｀ａｂｃｄｅｆｇｈｉｊｋｌｍｎｏｐｑｒｓｔｕｖｗｘｙｚ｛｜｝￣";
constexpr char kHalfKana[] = "。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソ"
                             "タチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワン゛゜";
static_assert(sizeof kAscii == 95 * 2 + 1 && sizeof kHalfKana == 63 * 2 + 1);

constexpr uint8_t kVoiced = 0xDE;     // ﾞ
constexpr uint8_t kSemiVoiced = 0xDF; // ﾟ

// In the code table a voiced kana follows its plain one, and a semi-voiced one comes after that.
uint16_t voicedForm(uint8_t kana, uint8_t mark) {
    const bool haRow = kana >= 0xCA && kana <= 0xCE;
    const bool canVoice = (kana >= 0xB6 && kana <= 0xC4) || haRow;
    const uint16_t plain = codeAt(kHalfKana, size_t(kana - 0xA1) * 2);
    if (mark == kVoiced && canVoice)
        return plain + 1;
    return mark == kSemiVoiced && haRow ? plain + 2 : 0;
}

} // namespace

uint16_t fullWidth(std::string_view text, size_t at, size_t& used) {
    used = charSize(text, at);
    if (used == 2)
        return codeAt(text, at);
    const auto c = uint8_t(text[at]);
    if (c >= 0x20 && c <= 0x7E)
        return codeAt(kAscii, size_t(c - 0x20) * 2);
    if (c < 0xA1 || c > 0xDF)
        return kBlank;
    if (at + 1 < text.size())
        if (const uint16_t voiced = voicedForm(c, uint8_t(text[at + 1]))) {
            used = 2;
            return voiced;
        }
    return codeAt(kHalfKana, size_t(c - 0xA1) * 2);
}

bool contains(std::string_view characters, uint16_t character) {
    for (size_t i = 0; i + 1 < characters.size(); i += 2)
        if (codeAt(characters, i) == character)
            return true;
    return false;
}

bool wildcardMatch(std::string_view text, std::string_view pattern) {
    size_t t = 0, p = 0;
    size_t star = std::string_view::npos, resume = 0; // where to go on when a later part fails
    while (t < text.size()) {
        const size_t size = charSize(text, t);
        if (p < pattern.size() && pattern[p] == '*') {
            star = ++p;
            resume = t;
        } else if (p < pattern.size() && pattern[p] == '?') {
            ++p;
            t += size;
        } else if (p < pattern.size() && pattern.compare(p, size, text, t, size) == 0) {
            p += size;
            t += size;
        } else if (star != std::string_view::npos) {
            resume += charSize(text, resume);
            t = resume;
            p = star;
        } else {
            return false;
        }
    }
    while (p < pattern.size() && pattern[p] == '*')
        ++p;
    return p == pattern.size();
}

void copyText(char* buffer, int length, std::string_view text) {
    if (!buffer || length < 0)
        return;
    size_t size = 0;
    while (size < text.size()) {
        const size_t step = charSize(text, size);
        if (size + step > size_t(length))
            break;
        size += step;
    }
    std::copy_n(text.data(), size, buffer);
    buffer[size] = 0;
}

MarkList::MarkList(std::string_view commaSeparated) {
    std::string mark;
    for (size_t i = 0; i < commaSeparated.size();) {
        const size_t size = charSize(commaSeparated, i);
        if (commaSeparated[i] == ',') {
            if (!mark.empty())
                marks_.push_back(std::move(mark));
            mark.clear();
        } else {
            mark += commaSeparated.substr(i, size);
        }
        i += size;
    }
    if (!mark.empty())
        marks_.push_back(std::move(mark));
}

int MarkList::matchAt(std::string_view text, size_t at) const {
    for (size_t i = 0; i < marks_.size(); ++i)
        if (text.compare(at, marks_[i].size(), marks_[i]) == 0)
            return int(i);
    return -1;
}

std::string_view MarkList::operator[](int i) const {
    return i >= 0 && size_t(i) < marks_.size() ? std::string_view(marks_[size_t(i)])
                                               : std::string_view();
}

size_t findMark(std::string_view text, std::string_view mark, size_t from) {
    if (mark.empty())
        return std::string_view::npos;
    for (size_t i = from; i < text.size(); i += charSize(text, i))
        if (text.compare(i, mark.size(), mark) == 0)
            return i;
    return std::string_view::npos;
}

} // namespace kjx
