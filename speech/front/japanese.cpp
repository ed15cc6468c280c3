#include "speech/front/japanese.h"

#include "platform/text/codepage.h"
#include "platform/text/unicode.h"

#include <algorithm>

namespace speech {

std::string toJapanese(std::string_view utf8) {
    std::u16string text = platform::toWide(utf8);
    std::replace(text.begin(), text.end(), u'\u00A5', u'\uFFE5');
    return platform::toCodePage(platform::CodePage::Japanese, text, ' ');
}

std::string fromJapanese(std::string_view bytes) {
    return platform::toUtf8(platform::fromCodePage(platform::CodePage::Japanese, bytes));
}

} // namespace speech
