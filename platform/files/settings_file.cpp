#include "platform/files/settings_file.h"

#include "platform/core/file_lock.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"

namespace platform {
namespace {

std::string_view trim(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r");
    if (first == text.npos)
        return {};
    return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

/// The name in "[name]"; none for other lines.
std::optional<std::string_view> sectionName(std::string_view line) {
    line = trim(line);
    if (line.size() < 2 || line.front() != '[' || line.back() != ']')
        return {};
    return trim(line.substr(1, line.size() - 2));
}

struct Place {
    size_t line; ///< of the key, or where it belongs
    bool hasKey;
    bool hasSection;
};

Place find(const std::vector<std::string>& lines, std::string_view section, std::string_view key) {
    Place place{lines.size(), false, false};
    bool isInside = false;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (const auto name = sectionName(lines[i])) {
            isInside = equalsNoCase(*name, section);
            if (isInside && !place.hasSection)
                place = {i + 1, false, true};
            continue;
        }
        const std::string_view line = lines[i];
        const size_t equals = line.find('=');
        if (!isInside || trim(line).empty())
            continue;
        if (equals != line.npos && trim(line)[0] != ';' &&
            equalsNoCase(trim(line.substr(0, equals)), key))
            return {i, true, true};
        place.line = i + 1;
    }
    return place;
}

bool isPlain(std::string_view text) {
    return text.find_first_of(std::string_view("\n\r\0", 3)) == text.npos;
}

/// Quotes keep the blanks at the ends; one pair is taken off when reading.
std::string quoted(std::string_view value) {
    const bool needsQuotes = trim(value) != value || (value.size() >= 2 && value.front() == '"');
    return needsQuotes ? "\"" + std::string(value) + "\"" : std::string(value);
}

std::string_view unquoted(std::string_view value) {
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"')
        return value.substr(1, value.size() - 2);
    return value;
}

class FileLock {
public:
    explicit FileLock(const std::string& path)
        : file_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
        isHeld_ = file_ >= 0 && waitLock(file_, LockKind::Exclusive);
    }
    ~FileLock() {
        if (file_ >= 0)
            close(file_);
    }
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;
    bool isHeld() const { return isHeld_; }

private:
    int file_;
    bool isHeld_;
};

} // namespace

SettingsFile::Content SettingsFile::load() const {
    Content content;
    const std::string bytes = readFile(path_).value_or("");
    for (size_t start = 0; start < bytes.size();) {
        const size_t end = std::min(bytes.find('\n', start), bytes.size());
        std::string line = bytes.substr(start, end - start);
        start = end + 1;
        if (line.find('\0') == line.npos)
            content.lines.push_back(std::move(line));
        else
            content.isDamaged = true;
    }
    if (!content.lines.empty() && content.lines[0].starts_with("\xEF\xBB\xBF"))
        content.lines[0].erase(0, 3);
    return content;
}

std::optional<std::string> SettingsFile::get(std::string_view section, std::string_view key) const {
    const Content content = load();
    const Place place = find(content.lines, section, key);
    if (!place.hasKey)
        return {};
    const std::string_view line = content.lines[place.line];
    return std::string(unquoted(trim(line.substr(line.find('=') + 1))));
}

bool SettingsFile::set(std::string_view section, std::string_view key, std::string_view value) {
    const std::string text = quoted(value);
    return isPlain(value) && change(section, key, &text);
}

bool SettingsFile::remove(std::string_view section, std::string_view key) {
    return change(section, key, nullptr);
}

bool SettingsFile::change(std::string_view section, std::string_view key,
                          const std::string* value) {
    if (!isPlain(section) || !isPlain(key) || key.empty() || key.find('=') != key.npos)
        return false;
    const FileLock lock(
        joinPath(parentFolder(path_), "." + path_.substr(path_.rfind('/') + 1) + ".lock"));
    if (!lock.isHeld())
        return false;
    if (access(path_.c_str(), F_OK) == 0 && !readFile(path_))
        return false; // there is something that must not be replaced unread

    Content content = load();
    if (content.isDamaged && !keepDamagedFile(path_))
        return false;
    auto& lines = content.lines;
    const Place place = find(lines, section, key);
    if (!value) {
        if (!place.hasKey)
            return true;
        lines.erase(lines.begin() + long(place.line));
    } else {
        std::string line = std::string(key) + "=" + *value;
        if (place.hasKey) {
            if (lines[place.line] == line)
                return true;
            lines[place.line] = std::move(line);
        } else {
            if (!place.hasSection)
                lines.push_back("[" + std::string(section) + "]");
            lines.insert(lines.begin() + long(place.hasSection ? place.line : lines.size()),
                         std::move(line));
        }
    }
    std::string bytes;
    for (const std::string& line : lines)
        bytes += line + "\n";
    return saveFile(path_, bytes, privacy_);
}

} // namespace platform
