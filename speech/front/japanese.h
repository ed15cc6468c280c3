#pragma once

#include <string>
#include <string_view>

namespace speech {

/// Text as the dictionaries and the text engine have it: code page 932. Whatever that lacks becomes
/// a space, and the yen sign its wide form, which is read as a price.
std::string toJapanese(std::string_view utf8);
std::string fromJapanese(std::string_view bytes);

} // namespace speech
