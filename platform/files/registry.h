#pragma once
// Settings that several programs share, by root, key and name, all compared without case. Each
// value keeps its kind, and is found only as that. The store lies in the session folder when
// `QUILLON_SESSION` is set, else in the user's data folder, readable by its owner alone.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

enum class RegistryRoot { CurrentUser, LocalMachine };

/// `key` is written with "\", for example "Software\\Velt\\VirtualKOVA\\Server".
std::optional<std::string> registryText(RegistryRoot root, std::string_view key,
                                        std::string_view name);
std::optional<uint32_t> registryNumber(RegistryRoot root, std::string_view key,
                                       std::string_view name);
std::optional<std::string> registryBinary(RegistryRoot root, std::string_view key,
                                          std::string_view name);

/// False when the value could not be saved; the old one then holds.
bool setRegistryText(RegistryRoot root, std::string_view key, std::string_view name,
                     std::string_view text);
bool setRegistryNumber(RegistryRoot root, std::string_view key, std::string_view name,
                       uint32_t number);
bool setRegistryBinary(RegistryRoot root, std::string_view key, std::string_view name,
                       std::string_view bytes);
/// True when there is no such value in the end.
bool removeRegistryValue(RegistryRoot root, std::string_view key, std::string_view name);

} // namespace platform
