#pragma once
// Files and folders. Paths are native (platform/files/paths.h); what is opened for reading is
// looked for by findForReading first.

#include "platform/text/datetime.h"

#include <atomic>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct FolderEntry {
    std::string name;
    bool isFolder = false;
    uint64_t size = 0;
    FileTime lastWrite = 0; ///< UTC
};

bool isFile(const std::string& path);
bool isFolder(const std::string& path);

/// A whole file; none when it cannot be read or is larger than `limit`.
std::optional<std::string> readFile(const std::string& path, uint64_t limit = 1u << 30);

/// Files and folders by name, whatever their case. `pattern` knows "*" and "?"; hidden files are
/// left out, and so is what would keep a reader waiting, such as a pipe.
/// Below the data folder, entries beside the program are listed too, unless their name is taken.
std::vector<FolderEntry> listFolder(const std::string& path, std::string_view pattern = "*");
bool matchesPattern(std::string_view name, std::string_view pattern);

/// With all missing folders above it; true when it exists in the end.
bool createFolders(const std::string& path);

/// Fails when it is not empty; what a crash during saving has left in it does not count.
bool removeFolder(const std::string& path);
/// `from` takes the place of `to`, also from another disk. False when both are as they were.
bool replaceFile(const std::string& from, const std::string& to);

/// Shared with the thread that waits for a copy.
struct CopyProgress {
    std::atomic<bool> cancel = false;
    std::atomic<uint64_t> copied = 0; ///< bytes that have reached the disk
};

/// Of any size, with its time of last writing. The copy appears only when it is whole; false when
/// `to` is as it was, also when both are the same file.
bool copyFile(const std::string& from, const std::string& to, CopyProgress* progress = nullptr);

/// Bytes that the user can still write there; 0 when that cannot be learned.
uint64_t freeSpace(const std::string& path);

/// Makes an empty file that only its owner can read, in the system's folder for such files.
/// Returns its path, empty when that failed.
std::string makeTemporaryFile(const std::string& prefix, const std::string& extension);

} // namespace platform
