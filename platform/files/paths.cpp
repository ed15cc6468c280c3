#include "platform/files/paths.h"

#include "platform/files/files.h"
#include "platform/text/unicode.h"

#include <cstdlib>
#include <dirent.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace platform {
namespace {

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

std::string homeFolder() {
    if (std::string home = environment("HOME"); !home.empty())
        return home;
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? user->pw_dir : "/tmp";
}

std::string dataFolderName() {
    if (std::string own = environment("QUILLON_HOME"); !own.empty())
        return own;
    if (std::string data = environment("XDG_DATA_HOME"); data.starts_with("/"))
        return joinPath(data, "quillon");
    return joinPath(homeFolder(), ".local/share/quillon");
}

bool exists(const std::string& path) {
    return access(path.c_str(), F_OK) == 0;
}

/// Name of the entry that differs from `name` by case alone.
std::string entryIgnoringCase(const std::string& folder, std::string_view name) {
    std::string found;
    DIR* listing = opendir(folder.c_str());
    if (!listing)
        return found;
    while (const dirent* entry = readdir(listing)) {
        // The smallest, so that the answer does not depend on the order on the disk.
        if (equalsNoCase(entry->d_name, name) && (found.empty() || entry->d_name < found))
            found = entry->d_name;
    }
    closedir(listing);
    return found;
}

std::string findBelow(const std::string& root, std::string_view relative) {
    std::string path = root + std::string(relative);
    if (exists(path))
        return path;
    path = root;
    while (!relative.empty()) {
        const size_t end = std::min(relative.find('/'), relative.size());
        const std::string_view name = relative.substr(0, end);
        relative.remove_prefix(std::min(end + 1, relative.size()));
        const std::string entry =
            exists(joinPath(path, name)) ? std::string(name) : entryIgnoringCase(path, name);
        if (entry.empty())
            return {};
        path = joinPath(path, entry);
    }
    return path;
}

} // namespace

std::string dataFolder() {
    // Asked for anew each time: a static initialiser may come before main() has chosen a folder.
    std::string folder = nativePath(std::filesystem::absolute(dataFolderName()).string() + "/");
    if (!exists(folder) && createFolders(folder))
        chmod(folder.c_str(), 0700);
    return folder;
}

const std::string& shippedFolder() {
    static const std::string folder = [] {
        std::error_code error;
        const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
        return error ? std::string("./") : parentFolder(program.string()) + "/";
    }();
    return folder;
}

std::string nativePath(std::string_view path) {
    if (path.size() >= 2 && path[1] == ':' && std::isalpha(uint8_t(path[0])))
        return {};
    std::string native;
    native.reserve(path.size());
    for (const char c : path) {
        const char unit = c == '\\' ? '/' : c;
        if (unit != '/' || native.empty() || native.back() != '/')
            native += unit;
    }
    return native;
}

std::string nativePath(std::u16string_view path) {
    return nativePath(toUtf8(path));
}

std::string expandHome(const std::string& path) {
    return path == "~" || path.starts_with("~/") ? homeFolder() + path.substr(1) : path;
}

std::string besideProgram(const std::string& path) {
    const std::string data = dataFolder();
    return path.starts_with(data) ? shippedFolder() + path.substr(data.size()) : path;
}

std::string findForReading(const std::string& path) {
    const std::string data = dataFolder();
    if (!path.starts_with(data))
        return !path.empty() && exists(path) ? path : std::string();
    const std::string_view relative = std::string_view(path).substr(data.size());
    for (const std::string& root : {data, shippedFolder()}) {
        if (std::string found = findBelow(root, relative); !found.empty())
            return found;
    }
    return {};
}

std::string parentFolder(const std::string& path) {
    const size_t separator = path.find_last_of('/');
    if (separator == std::string::npos)
        return ".";
    return separator == 0 ? "/" : path.substr(0, separator);
}

std::string joinPath(std::string_view folder, std::string_view name) {
    std::string path(folder);
    if (!path.empty() && path.back() != '/')
        path += '/';
    return path.append(name);
}

} // namespace platform
