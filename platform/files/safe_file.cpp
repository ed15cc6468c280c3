#include "platform/files/safe_file.h"

#include "platform/files/files.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <dirent.h>
#include <fcntl.h>
#include <mutex>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {
namespace {

/// Where the file really lies, so that a link to it stays a link.
std::string followLinks(const std::string& path) {
    char* real = realpath(path.c_str(), nullptr);
    if (!real)
        return path;
    std::string result = real;
    std::free(real);
    return result;
}

/// What programs that died while saving have left behind. Each folder is looked at once in a run.
void removeLeftovers(const std::string& folder) {
    static std::mutex mutex;
    static auto* seen = new std::set<std::string>;
    if (const std::scoped_lock lock(mutex); !seen->insert(folder).second)
        return;
    DIR* listing = opendir(folder.c_str());
    if (!listing)
        return;
    while (const dirent* item = readdir(listing)) {
        if (!std::string_view(item->d_name).starts_with(kUnfinishedFile))
            continue;
        const int writer = std::atoi(item->d_name + kUnfinishedFile.size());
        if (writer > 0 && kill(writer, 0) != 0 && errno == ESRCH)
            unlinkat(dirfd(listing), item->d_name, 0);
    }
    closedir(listing);
}

} // namespace

bool SafeFile::open(const std::string& path, Privacy privacy) {
    discard();
    if (path.empty() || path.back() == '/')
        return false;
    target_ = followLinks(path);
    // A folder that ships with the program is there for the callers, though not yet here.
    const std::string folder = parentFolder(target_);
    if (!isFolder(folder) && !findForReading(folder).empty())
        createFolders(folder);
    removeLeftovers(folder);

    struct stat old;
    const bool replaces = stat(target_.c_str(), &old) == 0;
    if (replaces && !S_ISREG(old.st_mode))
        return false;
    static std::atomic<unsigned> counter;
    int file = -1;
    do {
        // A crashed program may have left a file of that name, hence the loop.
        temporary_ = joinPath(folder, std::string(kUnfinishedFile) + std::to_string(getpid()) +
                                          "-" + std::to_string(++counter));
        file = ::open(temporary_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC,
                      privacy == Privacy::OwnerOnly ? 0600 : 0666);
    } while (file < 0 && errno == EEXIST);
    if (file < 0)
        return false;
    if (replaces && privacy == Privacy::Usual)
        (void)!fchmod(file, old.st_mode & 0777);
    file_ = fdopen(file, "wb");
    failed_ = false;
    return true;
}

bool SafeFile::write(const void* data, size_t size) {
    if (!file_ || failed_)
        return false;
    failed_ = size > 0 && fwrite_unlocked(data, 1, size, file_) != size;
    return !failed_;
}

bool SafeFile::sync() {
    if (!file_ || failed_)
        return false;
    failed_ = std::fflush(file_) != 0 || fdatasync(fileno(file_)) != 0;
    return !failed_;
}

bool SafeFile::commit(const timespec* lastWrite) {
    if (!file_)
        return false;
    const bool flushed = !failed_ && std::fflush(file_) == 0 && fsync(fileno(file_)) == 0;
    if (lastWrite) {
        const timespec times[] = {{0, UTIME_OMIT}, *lastWrite};
        futimens(fileno(file_), times);
    }
    const bool closed = std::fclose(file_) == 0;
    file_ = nullptr;
    if (flushed && closed && rename(temporary_.c_str(), target_.c_str()) == 0)
        return true;
    unlink(temporary_.c_str());
    return false;
}

void SafeFile::discard() {
    if (!file_)
        return;
    std::fclose(file_);
    file_ = nullptr;
    unlink(temporary_.c_str());
}

bool saveFile(const std::string& path, std::string_view content, Privacy privacy) {
    SafeFile file;
    return file.open(path, privacy) && file.write(content.data(), content.size()) && file.commit();
}

bool keepDamagedFile(const std::string& path) {
    if (!isFile(path))
        return access(path.c_str(), F_OK) != 0;
    const auto content = readFile(path);
    // Whatever it is, it may hold a login.
    const bool isKept = content && saveFile(path + ".damaged", *content, Privacy::OwnerOnly);
    logError("files", "%s is damaged and %s", path.c_str(), isKept ? "was copied" : "stays");
    return isKept;
}

} // namespace platform
