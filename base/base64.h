#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Padded, in one line.
std::string encodeBase64(std::string_view bytes);
/// None when it is not of that form.
std::optional<std::string> decodeBase64(std::string_view text);
