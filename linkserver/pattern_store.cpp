#include "linkserver/pattern_store.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "platform/files/paths.h"

namespace patterns {
namespace fs = std::filesystem;

std::string imagePath(std::string_view mac, int model, int id) {
    constexpr size_t kDigits = 12;
    constexpr size_t kLongest = 255;
    std::string digits(mac);
    std::erase(digits, ':');
    const bool plain = std::ranges::all_of(digits, [](unsigned char c) { return isxdigit(c); });
    if (digits.size() != kDigits || !plain) // the robot's text must not lead elsewhere
        return {};
    char name[32];
    snprintf(name, sizeof name, "_%02x_%04x.bmp", unsigned(model), unsigned(id));
    std::string path = platform::dataFolder() + "VPR_" + digits + "/" + name;
    return path.size() <= kLongest ? path : std::string();
}

bool isFile(const std::string& path) {
    std::error_code ignored;
    return fs::is_regular_file(path, ignored);
}

void keep(const std::string& image, const std::string& path) {
    std::error_code error;
    fs::create_directories(fs::path(path).parent_path(), error);
    fs::rename(image, path, error);
    if (!error)
        return;
    fs::copy_file(image, path, fs::copy_options::overwrite_existing, error); // across drives
    if (!error)
        fs::remove(image, error);
}

void remove(const std::string& path) {
    std::error_code ignored;
    if (isFile(path))
        fs::remove(path, ignored);
}

} // namespace patterns
