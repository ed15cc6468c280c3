#include "platform/core/session.h"

#include "platform/core/file_lock.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <sys/stat.h>

namespace platform {

namespace {

constexpr size_t kLongestName = 120;

/// Makes the folder when it is missing; false unless it is a folder of this user alone.
bool ensurePrivateFolder(const std::string& path) {
    if (mkdir(path.c_str(), 0700) != 0 && errno != EEXIST)
        return false;
    struct stat info;
    if (lstat(path.c_str(), &info) != 0 || !S_ISDIR(info.st_mode) || info.st_uid != geteuid())
        return false;
    return (info.st_mode & 0077) == 0 || chmod(path.c_str(), 0700) == 0;
}

/// Programs cannot do without it, and most of them have no window yet in which to say so.
std::string lastChoice(const std::string& path) {
    if (ensurePrivateFolder(path))
        return path;
    std::fprintf(stderr,
                 "%s: the session folder %s cannot be made, or belongs to somebody else. "
                 "QUILLON_SESSION names another.\n",
                 program_invocation_short_name, path.c_str());
    return {};
}

std::string findSessionFolder() {
    if (const char* named = getenv("QUILLON_SESSION"); named && *named)
        return lastChoice(named);
    if (const char* runtime = getenv("XDG_RUNTIME_DIR"); runtime && *runtime)
        if (std::string path = std::string(runtime) + "/quillon"; ensurePrivateFolder(path))
            return path;
    std::error_code error;
    return lastChoice(std::filesystem::temp_directory_path(error).string() + "/quillon-" +
                      std::to_string(geteuid()));
}

} // namespace

const std::string& sessionFolder() {
    static const std::string folder = findSessionFolder();
    return folder;
}

std::string sessionFileName(const std::string& prefix, const std::string& name) {
    std::string result = prefix;
    for (const unsigned char c : name) {
        if (isalnum(c) || c == '-' || c == '_') {
            result += char(c);
        } else {
            constexpr char digits[] = "0123456789abcdef";
            result += {'.', digits[c >> 4], digits[c & 15]};
        }
    }
    if (result.size() > kLongestName)
        result =
            result.substr(0, kLongestName) + '.' + std::to_string(std::hash<std::string>()(name));
    return result;
}

SessionLock::SessionLock() {
    if (sessionFolder().empty())
        return;
    file_ = open((sessionFolder() + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file_ >= 0)
        waitLock(file_, LockKind::Exclusive);
}

SessionLock::~SessionLock() {
    if (file_ >= 0)
        close(file_);
}

} // namespace platform
