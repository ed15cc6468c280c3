#pragma once
// Locks on open files. They belong to the open file, not to the process, so two holders in one
// program exclude each other too, and they vanish with a killed holder.

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace platform {

enum class LockKind : short { Shared = F_RDLCK, Exclusive = F_WRLCK };

inline struct flock wholeFile(short type) {
    struct flock range = {};
    range.l_type = type;
    range.l_whence = SEEK_SET;
    return range;
}

/// Also turns a lock that this file holds into the other kind.
inline bool tryLock(int file, LockKind kind) {
    struct flock range = wholeFile(short(kind));
    return fcntl(file, F_OFD_SETLK, &range) == 0;
}

inline bool waitLock(int file, LockKind kind) {
    struct flock range = wholeFile(short(kind));
    while (fcntl(file, F_OFD_SETLKW, &range) != 0)
        if (errno != EINTR)
            return false;
    return true;
}

/// Whether somebody else holds a lock on it.
inline bool isLockedByOther(int file) {
    struct flock range = wholeFile(F_WRLCK);
    return fcntl(file, F_OFD_GETLK, &range) == 0 && range.l_type != F_UNLCK;
}

} // namespace platform
