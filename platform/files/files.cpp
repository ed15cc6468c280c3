#include "platform/files/files.h"

#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <cerrno>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace platform {
namespace {

constexpr uint64_t kFileTime1970 = 116'444'736'000'000'000;
constexpr size_t kReadBlock = 64 * 1024;
constexpr size_t kCopiedPiece = 2 << 20; ///< a slow stick takes seconds for it

FileTime toFileTime(const timespec& time) {
    return kFileTime1970 + FileTime(time.tv_sec) * kFileTimeSecond + FileTime(time.tv_nsec / 100);
}

void addEntries(std::vector<FolderEntry>& entries, const std::string& folder,
                std::string_view pattern) {
    DIR* listing = opendir(folder.c_str());
    if (!listing)
        return;
    const size_t before = entries.size();
    while (const dirent* item = readdir(listing)) {
        const std::string_view name = item->d_name;
        struct stat status;
        if (name.starts_with('.') || !matchesPattern(name, pattern) ||
            fstatat(dirfd(listing), item->d_name, &status, 0) != 0 ||
            !(S_ISREG(status.st_mode) || S_ISDIR(status.st_mode)))
            continue;
        const bool isTaken =
            std::any_of(entries.begin(), entries.begin() + long(before),
                        [&](const FolderEntry& e) { return equalsNoCase(e.name, name); });
        if (!isTaken)
            entries.push_back({std::string(name), S_ISDIR(status.st_mode), uint64_t(status.st_size),
                               toFileTime(status.st_mtim)});
    }
    closedir(listing);
}

bool hasMode(const std::string& path, mode_t kind) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && (status.st_mode & S_IFMT) == kind;
}

} // namespace

bool isFile(const std::string& path) {
    return hasMode(path, S_IFREG);
}
bool isFolder(const std::string& path) {
    return hasMode(path, S_IFDIR);
}

std::optional<std::string> readFile(const std::string& path, uint64_t limit) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return {};
    std::string content;
    std::optional<std::string> result;
    if (struct stat status; fstat(file, &status) == 0 && uint64_t(status.st_size) <= limit)
        content.reserve(size_t(status.st_size));
    // Read to the end and not to the size, which the system's own files do not tell.
    for (char block[kReadBlock];;) {
        const ssize_t count = read(file, block, sizeof block);
        if (count < 0 && errno == EINTR)
            continue;
        if (count == 0)
            result = std::move(content);
        if (count <= 0 || content.size() + size_t(count) > limit)
            break;
        content.append(block, size_t(count));
    }
    close(file);
    return result;
}

bool matchesPattern(std::string_view name, std::string_view pattern) {
    if (pattern == "*" || pattern == "*.*")
        return true;
    const std::u16string text = toWide(name), mask = toWide(pattern);
    size_t t = 0, m = 0, star = mask.npos, starText = 0;
    while (t < text.size()) {
        if (m < mask.size() && mask[m] == u'*') {
            star = m++;
            starText = t;
        } else if (m < mask.size() && (mask[m] == u'?' || foldCase(mask[m]) == foldCase(text[t]))) {
            ++m;
            ++t;
        } else if (star != mask.npos) {
            m = star + 1;
            t = ++starText; // let the star take one more
        } else {
            return false;
        }
    }
    return mask.find_first_not_of(u'*', m) == mask.npos;
}

std::vector<FolderEntry> listFolder(const std::string& path, std::string_view pattern) {
    std::vector<FolderEntry> entries;
    addEntries(entries, path, pattern);
    if (const std::string shipped = besideProgram(path); shipped != path)
        addEntries(entries, shipped, pattern);

    std::vector<std::pair<std::u16string, size_t>> order;
    for (size_t i = 0; i < entries.size(); ++i) {
        std::u16string key = toWide(entries[i].name);
        std::transform(key.begin(), key.end(), key.begin(), foldCase);
        order.emplace_back(std::move(key), i);
    }
    std::sort(order.begin(), order.end(), [&](const auto& a, const auto& b) {
        return a.first != b.first ? a.first < b.first
                                  : entries[a.second].name < entries[b.second].name;
    });
    std::vector<FolderEntry> sorted;
    for (const auto& [key, index] : order)
        sorted.push_back(std::move(entries[index]));
    return sorted;
}

bool createFolders(const std::string& path) {
    if (path.empty())
        return false;
    for (size_t end = path.find('/', 1);; end = path.find('/', end + 1)) {
        const std::string folder = path.substr(0, end);
        if (mkdir(folder.c_str(), 0777) != 0 && errno != EEXIST && !isFolder(folder))
            return false;
        if (end == path.npos)
            return isFolder(path);
    }
}

bool removeFolder(const std::string& path) {
    if (rmdir(path.c_str()) == 0)
        return true;
    // Only hidden leftovers may go, and only when there is nothing else.
    std::vector<std::filesystem::path> leftovers;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(path, error)) {
        if (!entry.path().filename().string().starts_with(kUnfinishedFile))
            return false;
        leftovers.push_back(entry.path());
    }
    for (const auto& leftover : leftovers)
        unlink(leftover.c_str());
    return rmdir(path.c_str()) == 0;
}

bool replaceFile(const std::string& from, const std::string& to) {
    if (rename(from.c_str(), to.c_str()) == 0)
        return true;
    if (errno != EXDEV)
        return false;
    return copyFile(from, to) && unlink(from.c_str()) == 0;
}

bool copyFile(const std::string& from, const std::string& to, CopyProgress* progress) {
    struct stat source, target;
    if (stat(from.c_str(), &source) != 0 || !S_ISREG(source.st_mode))
        return false;
    if (stat(to.c_str(), &target) == 0 && target.st_dev == source.st_dev &&
        target.st_ino == source.st_ino)
        return false;
    std::ifstream in(from, std::ios::binary);
    SafeFile out;
    if (!in || !out.open(to))
        return false;
    std::vector<char> piece(kCopiedPiece);
    while (in.read(piece.data(), std::streamsize(piece.size())).gcount() > 0) {
        if (!out.write(piece.data(), size_t(in.gcount())))
            return false;
        if (!progress)
            continue;
        if (!out.sync() || progress->cancel)
            return false;
        progress->copied += uint64_t(in.gcount());
    }
    return !in.bad() && out.commit(&source.st_mtim);
}

uint64_t freeSpace(const std::string& path) {
    struct statvfs status;
    if (statvfs(path.c_str(), &status) != 0)
        return 0;
    return uint64_t(status.f_bavail) * status.f_frsize;
}

std::string makeTemporaryFile(const std::string& prefix, const std::string& extension) {
    std::error_code error;
    const auto folder = std::filesystem::temp_directory_path(error);
    if (error)
        return {};
    const std::string ending = extension.empty() ? "" : "." + extension;
    std::string path = joinPath(folder.string(), prefix + "-XXXXXX" + ending);
    const int file = mkostemps(path.data(), int(ending.size()), O_CLOEXEC);
    if (file < 0)
        return {};
    close(file);
    return path;
}

} // namespace platform
