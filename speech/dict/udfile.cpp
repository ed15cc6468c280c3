// Loading and saving: which kind a file is, whether somebody else uses it, and replacing it safely.

#include "speech/dict/userdictionary.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>

#include <fcntl.h>
#include <strings.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace speech;
namespace fs = std::filesystem;

namespace {

constexpr size_t kMaxPathBytes = 260;

enum class FileKind { Binary, Listing, Other };

FileKind kindOf(const std::string& path) {
    const size_t dot = path.rfind('.');
    const char* extension = dot == std::string::npos ? "" : path.c_str() + dot + 1;
    return !strcasecmp(extension, "dic")   ? FileKind::Binary
           : !strcasecmp(extension, "txt") ? FileKind::Listing
                                           : FileKind::Other;
}

/// Files are only ever replaced whole, so that whoever has one open can read it to its end.
class OpenFile {
public:
    OpenFile() = default;
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    ~OpenFile() {
        if (fd_ >= 0)
            close(fd_);
    }

    int open(const std::string& path) {
        fd_ = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
        if (fd_ >= 0)
            return kUdOk;
        return errno == ENOENT || errno == ENOTDIR ? kUdNoFile : kUdCannotOpen;
    }

    /// Until it is closed no other of our programs can replace it. One that waited would undo what
    /// the first one saved, so it is refused.
    int lock() const {
        return flock(fd_, LOCK_EX | LOCK_NB) && errno == EWOULDBLOCK ? kUdInUse : kUdOk;
    }

    std::optional<int64_t> writeTime() const {
        struct stat info;
        if (fstat(fd_, &info))
            return std::nullopt;
        return int64_t(info.st_mtim.tv_sec) * 1'000'000'000 + info.st_mtim.tv_nsec;
    }

    bool read(std::string& content) const {
        struct stat info;
        if (fstat(fd_, &info) || !S_ISREG(info.st_mode))
            return false;
        content.resize(size_t(info.st_size));
        size_t done = 0;
        while (done < content.size()) {
            const ssize_t got = ::read(fd_, content.data() + done, content.size() - done);
            if (got <= 0)
                return false;
            done += size_t(got);
        }
        return true;
    }

private:
    int fd_ = -1;
};

int checkName(const std::string& path) {
    return path.empty() ? kUdNameEmpty : path.size() > kMaxPathBytes ? kUdNameTooLong : kUdOk;
}

int openForReading(const std::string& path, OpenFile& file) {
    const int error = checkName(path);
    return error ? error : file.open(path);
}

std::optional<int64_t> writeTimeOf(const std::string& path) {
    OpenFile file;
    return file.open(path) ? std::nullopt : file.writeTime();
}

/// Writes beside the target and renames, so that a failed save never costs the old file. With
/// `loadedFrom`, the write time of the content that was loaded, newer content is kept.
int replaceFile(const std::string& path, const std::string& content,
                std::optional<int64_t> loadedFrom) {
    std::error_code ignored;
    const fs::path link = fs::read_symlink(path, ignored);
    const std::string target = link.empty() ? path : (fs::path(path).parent_path() / link).string();

    OpenFile old;
    int error = old.open(target);
    if (!error)
        error = old.lock();
    if (error && error != kUdNoFile)
        return error;
    if (loadedFrom && writeTimeOf(path) != loadedFrom)
        return kUdFileChanged;

    std::string draft = target + ".XXXXXX";
    const int fd = mkstemp(draft.data());
    if (fd < 0)
        return kUdCannotOpen;
    struct stat info;
    const mode_t mask = umask(0);
    umask(mask);
    bool written = !fchmod(fd, stat(target.c_str(), &info) ? 0666 & ~mask : info.st_mode & 0777);
    for (size_t done = 0; written && done < content.size();) {
        const ssize_t put = write(fd, content.data() + done, content.size() - done);
        written = put > 0;
        done += written ? size_t(put) : 0;
    }
    written = written && !fsync(fd);
    const bool closed = !close(fd);
    if (written && closed && !rename(draft.c_str(), target.c_str()))
        return kUdOk;
    unlink(draft.c_str());
    return written && !closed ? kUdCannotClose : kUdWriteFailed;
}

} // namespace

extern "C" {

int UdCheckFileDate(const UD_CONTEXT* ctx) {
    return ctx->path.empty() || writeTimeOf(ctx->path) == ctx->fileTime;
}

int UdLoad(UD_CONTEXT* ctx, const char* path, char* version, int versionLength) {
    ctx->clearError();
    if (!ctx->flagsLoaded)
        return ctx->fail(kUdNoFlags);
    ctx->path.clear();
    ctx->clearEntries();
    ctx->modified = false;

    const std::string name(path ? path : "");
    OpenFile file;
    if (const int error = openForReading(name, file))
        return ctx->fail(error);
    const auto time = file.writeTime();
    if (!time)
        return ctx->fail(kUdNoFileTime);
    const FileKind kind = kindOf(name);
    std::string content;
    if (kind == FileKind::Other || !file.read(content))
        return ctx->fail(kUdMalformed);

    const int error =
        kind == FileKind::Binary ? readBinary(*ctx, content) : readListing(*ctx, name, content, 0);
    if (error) {
        ctx->clearEntries();
        return ctx->fail(error);
    }
    if (kind == FileKind::Binary) {
        ctx->path = name;
        ctx->fileTime = *time;
    }
    if (version && versionLength > 0)
        version[ctx->version.copy(version, size_t(versionLength) - 1)] = 0;
    return 1;
}

int UdLoadDamaged(UD_CONTEXT* ctx, const char* path) {
    ctx->clearError();
    if (!ctx->flagsLoaded)
        return ctx->fail(kUdNoFlags);
    ctx->path.clear();
    ctx->clearEntries();
    OpenFile file;
    if (const int error = openForReading(path ? path : "", file))
        return ctx->fail(error);
    std::string content;
    if (!file.read(content))
        return ctx->fail(kUdMalformed);
    readDamaged(*ctx, content);
    ctx->modified = true;
    return 1;
}

int UdAdd(UD_CONTEXT* ctx, const char* path) {
    ctx->clearError();
    if (!ctx->flagsLoaded)
        return ctx->fail(kUdNoFlags);
    ctx->closeEntry();
    const std::string name(path ? path : "");
    OpenFile file;
    if (const int error = openForReading(name, file))
        return ctx->fail(error);
    std::string content;
    if (kindOf(name) != FileKind::Listing || !file.read(content))
        return ctx->fail(kUdMalformed);
    const int error = readListing(*ctx, name, content, ctx->highestNumber + 1);
    ctx->modified = true; // a failed merge keeps what was read so far
    return error ? ctx->fail(error) : 1;
}

int UdSave(UD_CONTEXT* ctx, const char* path, int mode) {
    ctx->clearError();
    const std::string name = path ? path : ctx->path;
    if (!path && name.empty())
        return ctx->fail(kUdNoRememberedFile);
    if (const int error = checkName(name))
        return ctx->fail(error);

    UdSortByHyouki(ctx);
    std::string content;
    const bool listing = mode == kUdSaveText;
    if (listing ? !writeListing(*ctx, content) : !writeBinary(*ctx, content))
        return ctx->fail(kUdWriteFailed);
    const bool checked = mode == kUdSaveChecked && name == ctx->path;
    if (const int error =
            replaceFile(name, content, checked ? std::optional(ctx->fileTime) : std::nullopt))
        return ctx->fail(error);
    ctx->modified = false;
    if (listing)
        return 1;
    const auto time = writeTimeOf(name);
    if (!time)
        return ctx->fail(kUdNoFileTime);
    ctx->path = name;
    ctx->fileTime = *time;
    return 1;
}

} // extern "C"
