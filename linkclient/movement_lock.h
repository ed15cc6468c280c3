#pragma once

#include "linkclient/client_window.h"

/// Holds the lock of the robot's movements around a request. Notices are served all the while, and
/// a movement that an observer asks for in one of them shares the lock.
class MovementLock {
public:
    explicit MovementLock(CLUMEXClientWnd& window) : window_(window), stops_(window.stopsSent) {
        if (++window_.movementLocks == 1)
            window_.request(kLockRequest, {1});
    }
    ~MovementLock() {
        if (window_.movementLocks == 1)
            window_.request(kLockRequest, {0});
        --window_.movementLocks;
    }
    MovementLock(const MovementLock&) = delete;
    MovementLock& operator=(const MovementLock&) = delete;

    /// True for a walk when an observer has sent a stop since: it must not follow that.
    bool isOvertaken(MovementKind kind) const {
        return kind == MovementKind::Walk && window_.stopsSent != stops_;
    }

private:
    CLUMEXClientWnd& window_;
    const unsigned stops_;
};
