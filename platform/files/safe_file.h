#pragma once
// Saving without risk: the new content is written beside the old file and takes its place only
// when it is complete and on the disk.

#include <cstdio>
#include <ctime>
#include <string>
#include <string_view>

namespace platform {

enum class Privacy {
    Usual,
    OwnerOnly, ///< for files with logins
};

/// How the names of files begin that are not yet in their place.
constexpr std::string_view kUnfinishedFile = ".saving-";

class SafeFile {
public:
    SafeFile() = default;
    ~SafeFile() { discard(); }
    SafeFile(const SafeFile&) = delete;
    SafeFile& operator=(const SafeFile&) = delete;

    /// False when the folder is missing or cannot be written.
    bool open(const std::string& path, Privacy privacy = Privacy::Usual);
    bool isOpen() const { return file_ != nullptr; }
    bool write(const void* data, size_t size);
    /// Returns when all that was written is on the disk. Only for those who show how far it has
    /// come: `commit` does it too.
    bool sync();
    /// Puts the new content in place. False when that, or any write before, has failed; the old
    /// file is then as it was. `lastWrite`: the time that the file shall bear, where the disk lets
    /// it.
    bool commit(const timespec* lastWrite = nullptr);
    void discard();

private:
    std::string target_, temporary_;
    std::FILE* file_ = nullptr;
    bool failed_ = false;
};

bool saveFile(const std::string& path, std::string_view content, Privacy privacy = Privacy::Usual);

/// For a file that cannot be made sense of, before it is replaced: copies it to "<name>.damaged"
/// and notes that in the error log. True when there is nothing to lose.
bool keepDamagedFile(const std::string& path);

} // namespace platform
