#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace qzfeed {

class HTMLTextCnv {
public:
    /// The text of a piece of HTML, made to be heard: blocks end a line, white space collapses, and
    /// there is no empty line and no line end at either end, because a voice pauses for each.
    /// Nothing is run or fetched. Not for plain text, where "a<b" would begin a tag. None
    /// when `parseHtml` refuses it.
    static std::optional<std::u16string> Convert(std::u16string_view html);
};

} // namespace qzfeed
