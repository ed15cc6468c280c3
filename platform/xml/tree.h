#pragma once
// XML and HTML as plain trees. Nothing is ever fetched: no outside entity, no network.

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

struct XmlNode {
    std::u16string name; ///< with its prefix; "#text" for text, "#document" for the whole
    std::u16string text; ///< of a text node
    std::vector<std::pair<std::u16string, std::u16string>> attributes;
    std::vector<XmlNode> children; ///< elements and text; comments and the like are left out
};

/// The document node; none when the text is not well-formed or nested too deeply. `error` then
/// says why, with line and position. Text of white space alone is no node.
std::optional<XmlNode> parseXml(std::string_view bytes, std::string* error = nullptr);

/// Takes any page as browsers do: element names in lower case, white space kept. The encoding is
/// found out when none is given.
XmlNode parseHtml(std::string_view bytes, const char* encoding = nullptr);

} // namespace platform
