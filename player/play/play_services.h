#pragma once

#include <functional>

#include "base/handle.h"
#include "base/wstring.h"

class RobotPatience;
namespace DANCECTRL1 {
class DANCECTRL;
}
namespace DATACTRL2 {
class XS_DATACTRL;
}
namespace KOVACTRLMANAGER1 {
class CK_KOVA;
}
namespace KOVAMEDIA2 {
class MEDIA;
}
namespace STREAMCTRL1 {
class STREAMCTRL;
}

using DanceHandle = HANDLE_handle2<DANCECTRL1::DANCECTRL>;

/// What a transaction works with. It gets it in `Init`, which comes before anything else, and hands
/// it on to its children. The handles must hold their objects: an empty one shares nothing.
struct PlayServices {
    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database;
    /// To attach to; only used within `Init`.
    const KOVACTRLMANAGER1::CK_KOVA* robot = nullptr;
    HANDLE_handle2<STREAMCTRL1::STREAMCTRL> stream;
    DanceHandle dance;
    /// Brings the program to the front again after it has opened a page; may be empty.
    std::function<void()> activateMainWindow = {};
    /// Only for what an appointment plays; all else waits for the robot without a limit.
    RobotPatience* patience = nullptr;

    /// For a page that a feed or a playlist names: all but http and https is ignored.
    void openPage(const WSTRING& address) const;
};
