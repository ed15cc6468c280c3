#pragma once

#include "base/callbacklist.h"
#include "base/handle.h"
#include "player/diary/diary_worker.h"
#include "player/robot/ck_kova.h"
#include "ui/core/timerwnd1.h"

namespace DATACTRL2 {
class XS_DATACTRL;
}

/// What the listeners of the diary control hear, with their two values.
enum DIARY_NOTICE : int {
    kDiaryNoticeStarted = 0,
    kDiaryNoticeProgress = 1, ///< each second: days written, days to write (-1 until known)
    kDiaryNoticeEnded = 2,
    kDiaryNoticeResult = 3, ///< right after it: a DIARY_RESULT, days written
};

namespace DIARYCTRL1 {

/// Keeps the diary going: fetches the robot's days whenever the link comes up, takes two pictures a
/// day through its camera, and counts what the owner does with it. The program has one, which the
/// main window makes and others share. On the user-interface thread.
class DIARYCTRL : public KOVACTRLMANAGER1::CK_KOVA, public XS_DATACALLBACK_callbackctrl1 {
public:
    DIARYCTRL();

    void Init(const HANDLE_handle2<DATACTRL2::XS_DATACTRL>& data, const CK_KOVA& robot);
    /// Once the main window stands: the worker draws. Returns what `StartDownload` does.
    bool Start();
    /// False when no robot is chosen, or the last download has not been reported yet.
    bool StartDownload();
    /// Whether the settings had a login for the last download.
    bool hadLogin() const { return hadLogin_; }
    /// Saves the usage log; returns when the worker has ended, which takes a moment at most.
    bool Shutdown();

    /// `kind` is a UsageKind.
    void CountUsage(int kind) { usageLog_.Count(kind); }
    static WSTRING GetDefaultTitle();

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    void OnTimer();
    void followStation();
    void saveRobotPicture(const WSTRING& path);

    WndRefTo<XS_TIMERWND_timerwnd1> timer_;
    HANDLE_handle2<DATACTRL2::XS_DATACTRL> data_;
    DIARYWORKER1::DIARY_WORKER worker_;
    bool isBusy_ = false, hadLogin_ = false;
    USAGE_LOG usageLog_;

    // Ticks, as long as their picture is still to be taken.
    std::optional<uint32_t> connectedAt_, leftStationAt_;
    bool isOnStation_ = false;
};

} // namespace DIARYCTRL1

using DiaryHandle = HEAPHANDLE_handle2<DIARYCTRL1::DIARYCTRL>;
