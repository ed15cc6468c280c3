#pragma once

#include <string>
#include <string_view>

namespace speech {

/// The text in characters that code page 932 has. Marks are composed with their letters, what only
/// chooses a glyph is dropped, and a missing character becomes its nearest form (𠮷 吉, é e, €
/// ユーロ) or, without one, a space. The yen sign becomes its wide form, which is read as a price.
std::u16string inJapaneseCharacters(std::string_view utf8);
/// True when a character of the text has no nearest form.
bool losesCharacters(std::string_view utf8);

/// Text as the dictionaries and the text engine have it: these characters in code page 932.
std::string toJapanese(std::string_view utf8);
std::string fromJapanese(std::string_view bytes);

} // namespace speech
