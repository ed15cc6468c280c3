#pragma once

#include <string>
#include <string_view>

namespace kjx {

/// Pronunciation symbols of a kana reading: がっこう is "gaQko-". False, with nothing written, for
/// a reading that holds anything but kana. The user dictionary has rules of its own.
bool kanaToHat(std::string_view reading, std::string& symbols);

} // namespace kjx
