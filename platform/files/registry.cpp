#include "platform/files/registry.h"

#include "platform/files/paths.h"
#include "platform/files/settings_file.h"

#include <charconv>
#include <cstdlib>

namespace platform {
namespace {

// A value stands as "text:...", "number:..." or "binary:..." in its line.
constexpr std::string_view kText = "text:", kNumber = "number:", kBinary = "binary:";
constexpr char kHexDigits[] = "0123456789abcdef";

SettingsFile store() {
    const char* session = std::getenv("QUILLON_SESSION");
    return SettingsFile(joinPath(session && *session ? session : dataFolder(), "registry"),
                        Privacy::OwnerOnly);
}

std::string section(RegistryRoot root, std::string_view key) {
    return (root == RegistryRoot::CurrentUser ? "CurrentUser\\" : "LocalMachine\\") +
           std::string(key);
}

std::optional<std::string> find(RegistryRoot root, std::string_view key, std::string_view name,
                                std::string_view kind) {
    std::optional<std::string> value = store().get(section(root, key), name);
    if (!value || !value->starts_with(kind))
        return {};
    return value->substr(kind.size());
}

/// Line breaks and the sign that marks them.
std::string escape(std::string_view text) {
    std::string result;
    for (const char c : text) {
        if (c == '%' || uint8_t(c) < 0x20)
            (result += '%').append({kHexDigits[c >> 4], kHexDigits[c & 15]});
        else
            result += c;
    }
    return result;
}

/// Two digits at `position`; -1 when they are none.
int hexByte(std::string_view text, size_t position) {
    unsigned value = 0;
    if (position + 2 > text.size())
        return -1;
    const char* end = text.data() + position + 2;
    const auto [stop, error] = std::from_chars(end - 2, end, value, 16);
    return error == std::errc() && stop == end ? int(value) : -1;
}

} // namespace

std::optional<std::string> registryText(RegistryRoot root, std::string_view key,
                                        std::string_view name) {
    const auto value = find(root, key, name, kText);
    if (!value)
        return {};
    std::string text;
    for (size_t i = 0; i < value->size(); ++i) {
        const int escaped = (*value)[i] == '%' ? hexByte(*value, i + 1) : -1;
        text += escaped >= 0 ? char(escaped) : (*value)[i];
        i += escaped >= 0 ? 2 : 0;
    }
    return text;
}

std::optional<uint32_t> registryNumber(RegistryRoot root, std::string_view key,
                                       std::string_view name) {
    const auto value = find(root, key, name, kNumber);
    if (!value)
        return {};
    uint32_t number = 0;
    const char* end = value->data() + value->size();
    const auto [stop, error] = std::from_chars(value->data(), end, number);
    if (error != std::errc() || stop != end)
        return {};
    return number;
}

std::optional<std::string> registryBinary(RegistryRoot root, std::string_view key,
                                          std::string_view name) {
    const auto value = find(root, key, name, kBinary);
    if (!value || value->size() % 2 != 0)
        return {};
    std::string bytes;
    for (size_t i = 0; i < value->size(); i += 2) {
        const int byte = hexByte(*value, i);
        if (byte < 0)
            return {};
        bytes += char(byte);
    }
    return bytes;
}

bool setRegistryText(RegistryRoot root, std::string_view key, std::string_view name,
                     std::string_view text) {
    return store().set(section(root, key), name, std::string(kText) + escape(text));
}

bool setRegistryNumber(RegistryRoot root, std::string_view key, std::string_view name,
                       uint32_t number) {
    return store().set(section(root, key), name, std::string(kNumber) + std::to_string(number));
}

bool setRegistryBinary(RegistryRoot root, std::string_view key, std::string_view name,
                       std::string_view bytes) {
    std::string value(kBinary);
    for (const char c : bytes)
        value.append({kHexDigits[uint8_t(c) >> 4], kHexDigits[c & 15]});
    return store().set(section(root, key), name, value);
}

bool removeRegistryValue(RegistryRoot root, std::string_view key, std::string_view name) {
    return store().remove(section(root, key), name);
}

} // namespace platform
