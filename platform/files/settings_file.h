#pragma once
// A text file of sections and "key=value" lines, shared between programs: the ini file, and the
// ground of the registry. Names are compared without case, and lines that mean nothing here are
// kept as they are.

#include "platform/files/safe_file.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class SettingsFile {
public:
    explicit SettingsFile(std::string path, Privacy privacy = Privacy::Usual)
        : path_(std::move(path)), privacy_(privacy) {}

    std::optional<std::string> get(std::string_view section, std::string_view key) const;
    /// Reads, changes and saves under a lock. False when a name or the value holds a line break,
    /// or when the file cannot be saved; it is then as it was.
    ///
    /// A damaged file (zero bytes in it, as a power failure leaves them) gives what is still
    /// readable, and is kept as "<name>.damaged" before it is replaced.
    bool set(std::string_view section, std::string_view key, std::string_view value);
    bool remove(std::string_view section, std::string_view key);

private:
    struct Content {
        std::vector<std::string> lines;
        bool isDamaged = false;
    };
    Content load() const;
    bool change(std::string_view section, std::string_view key, const std::string* value);

    std::string path_;
    Privacy privacy_;
};

} // namespace platform
