#pragma once

#include <cstdint>

namespace KOVACTRLUNIT1 {

/// Where the machines report, and where they ask other machines for something.
class MESSAGE_INTERFACE {
public:
    virtual void ReportEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                             const int32_t* extra) = 0;
    /// Its end comes back to the machine that owns the request code.
    virtual bool SendCommand(int requestCode, int command, int p1, int p2, int p3, int p4) = 0;
    virtual bool PlayMotion(int requestCode, int motion, int flag1, int flag2, int target) = 0;

protected:
    ~MESSAGE_INTERFACE() = default;
};

/// Request codes of our own machines; what answers them never reaches the host.
enum OwnRequest : int {
    kImageRequest = -100,   ///< commands
    kReleaseRequest = -100, ///< motions
    kMicrophoneRequest = -101,
    kRobotObjectRequest = -101,
    kRemoteRequest = -102,
    kConnectionRequest = -103,
    kFirstOwnRequest = -100, ///< and all below it
};

} // namespace KOVACTRLUNIT1
