#pragma once
// Pictures of the patterns that a robot was taught, kept by the robot's hardware address.

#include <string>
#include <string_view>

namespace patterns {

/// Empty when the address is not six pairs of hex digits, or the picture's path is too long.
std::string imagePath(std::string_view mac, int model, int id);
/// Moves a picture into the store, in place of an older one.
void keep(const std::string& image, const std::string& path);
void remove(const std::string& path);
bool isFile(const std::string& path);

} // namespace patterns
