#include "player/feeds/htmltextcnv.h"

#include "platform/text/codepage.h"
#include "platform/text/unicode.h"
#include "platform/xml/tree.h"

#include <algorithm>
#include <unordered_map>

namespace qzfeed {
namespace {

enum class Role { Inline, Block, Preformatted, Cell, Silent };

Role roleOf(std::u16string_view element) {
    static const auto roles = [] {
        std::unordered_map<std::u16string_view, Role> all;
        // clang-format off
        for (const char16_t* name : {
                 u"address", u"article", u"aside", u"blockquote", u"br", u"caption", u"center",
                 u"dd", u"details", u"dialog", u"dir", u"div", u"dl", u"dt", u"fieldset",
                 u"figcaption", u"figure", u"footer", u"form", u"h1", u"h2", u"h3", u"h4", u"h5",
                 u"h6", u"header", u"hgroup", u"hr", u"legend", u"li", u"main", u"menu", u"nav",
                 u"ol", u"option", u"p", u"section", u"summary", u"table", u"tr", u"ul"})
            all[name] = Role::Block;
        for (const char16_t* name : {
                 u"audio", u"iframe", u"rp", u"rt", u"script", u"style", u"template", u"title",
                 u"video"})
            all[name] = Role::Silent;
        // clang-format on
        all[u"pre"] = Role::Preformatted;
        all[u"td"] = all[u"th"] = Role::Cell;
        return all;
    }();
    const auto found = roles.find(element);
    return found == roles.end() ? Role::Inline : found->second;
}

bool isWhiteSpace(char16_t unit) {
    return unit <= u' ' || unit == u'\u00A0';
}

/// Pages mean the signs of the Western code page by the numbers 128 to 159, and browsers agree.
char16_t asBrowsersRead(char16_t unit) {
    if (unit < 0x80 || unit > 0x9F)
        return unit;
    const char byte = char(unit);
    const char16_t sign = platform::fromCodePage(platform::CodePage::Western, {&byte, 1})[0];
    return sign == unit || sign == u'\uFFFD' ? u' ' : sign;
}

/// Collects text. A gap is only written when something follows it, and the wider of two wins.
class SpokenText {
public:
    enum class Lines { Flowing, Kept };

    void addText(std::u16string_view text, Lines lines) {
        for (const char16_t written : text) {
            const char16_t unit = asBrowsersRead(written);
            if (isWhiteSpace(unit)) {
                widen(unit == u'\n' && lines == Lines::Kept ? Gap::LineEnd : Gap::Blank);
                continue;
            }
            if (gap_ != Gap::None && !text_.empty())
                text_ += gap_ == Gap::LineEnd ? u'\n' : u' ';
            gap_ = Gap::None;
            text_ += unit;
        }
    }

    void addNode(const platform::XmlNode& node, Lines lines) {
        const Role role = roleOf(node.name);
        if (role == Role::Silent)
            return;
        const Gap around = role == Role::Inline ? Gap::None
                           : role == Role::Cell ? Gap::Blank
                                                : Gap::LineEnd;
        widen(around);
        addText(node.text, lines);
        for (const platform::XmlNode& child : node.children)
            addNode(child, role == Role::Preformatted ? Lines::Kept : lines);
        widen(around);
    }

    std::u16string take() { return std::move(text_); }

private:
    enum class Gap { None, Blank, LineEnd };
    void widen(Gap gap) { gap_ = std::max(gap_, gap); }

    std::u16string text_;
    Gap gap_ = Gap::None;
};

} // namespace

std::optional<std::u16string> HTMLTextCnv::Convert(std::u16string_view html) {
    SpokenText text;
    if (html.find_first_of(u"<&") == html.npos)
        text.addText(html, SpokenText::Lines::Flowing);
    else if (const auto page = platform::parseHtml("<body>" + platform::toUtf8(html), "UTF-8"))
        text.addNode(*page, SpokenText::Lines::Flowing);
    else
        return {};
    return text.take();
}

} // namespace qzfeed
