#pragma once
// How motion and keyword tables write their numbers.

#include "base/xml.h"
#include "platform/text/unicode.h"

#include <cstdlib>
#include <optional>

/// The hexadecimal number that the element's text begins with.
inline std::optional<uint32_t> hexNumberOf(const XMLNODE& element) {
    if (element.children.size() != 1)
        return {};
    const std::string text = platform::toUtf8(element.children[0].text.view());
    char* end = nullptr;
    const auto number = std::strtoull(text.c_str(), &end, 16);
    return end == text.c_str() ? std::nullopt : std::optional(uint32_t(number));
}
