#pragma once

#include "base/callbacklist.h"
#include "base/thread.h"
#include "player/diary/robot_web.h"
#include "ui/core/timerwnd1.h"
#include "ui/graphics/image_store.h"

namespace OWNERIMAGECTRL1 {

/// Fetches the thumbnails of the owners that the robot's album names.
class IMAGE_WORKER : public THREAD_thread1 {
public:
    /// As the robot sent them; none for an owner whom the album does not name.
    using Pictures = std::array<std::optional<std::string>, kDiaryOwnerCount>;

    ~IMAGE_WORKER() override;

    /// Starts nothing for the robot and login of the last call, or for none at all.
    bool Start(const RobotWeb& web);
    /// Once it has finished; none unless all of them came.
    const std::optional<Pictures>& pictures() const { return pictures_; }

private:
    void Run() override;
    void stop();

    RobotWeb web_;
    platform::HttpProgress transfer_;
    std::optional<Pictures> pictures_;
};

/// The owners' pictures on this computer. After each fetch the listeners hear (0, 0, 0): the
/// pictures then mirror the robot's album, or are as they were when anything failed.
class OWNERIMAGECTRL : public XS_DATACALLBACK_callbackctrl1 {
public:
    OWNERIMAGECTRL();

    bool Start(const RobotWeb& web);
    static WSTRING GetImagePath(size_t owner);
    /// Empty when there is none.
    static ui::Image GetImage(size_t owner);

private:
    void OnTimer();

    WndRefTo<XS_TIMERWND_timerwnd1> timer_;
    IMAGE_WORKER worker_;
};

} // namespace OWNERIMAGECTRL1
