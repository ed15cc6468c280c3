#pragma once
// The session folder, in which the programs of one user meet.

#include <string>

namespace platform {

/// `$QUILLON_SESSION`, else `quillon` in `$XDG_RUNTIME_DIR`, else a folder of the user's own among
/// the temporary files. Made at first use, for the user alone; empty when that is impossible.
const std::string& sessionFolder();

/// A file name made of any text; the same for the same text, different for different ones.
std::string sessionFileName(const std::string& prefix, const std::string& name);

/// Holds the lock of the session, for short changes of what all programs share.
class SessionLock {
public:
    SessionLock();
    ~SessionLock();
    SessionLock(const SessionLock&) = delete;
    SessionLock& operator=(const SessionLock&) = delete;

private:
    int file_ = -1;
};

} // namespace platform
