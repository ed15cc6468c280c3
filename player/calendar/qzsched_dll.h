#pragma once

#include "base/dll.h"
#include "schedule/qzsched.h"

namespace QZSCHEDCTRL1 {

/// The calendar's plug-in. Without it, or with one that lacks an export, every call is false.
class QZSCHED_DLL : private XS_DLL_dllcontrol1 {
public:
    /// Loaded at the first call and never freed: its window classes cannot be taken back.
    static const QZSCHED_DLL& get();

    bool ScheduleWindowCreate(HWND parent, const RECT& place, uint32_t controlId,
                              IQZScheduleSite* site, IQZScheduleWindow** window) const {
        return isBound_ && create_(parent, &place, controlId, site, window) == S_OK;
    }
    bool EventInit(QZS_EVENT* event) const { return isBound_ && eventInit_(event) == S_OK; }
    bool EventCopy(QZS_EVENT* to, const QZS_EVENT* from) const {
        return isBound_ && eventCopy_(to, from) == S_OK;
    }
    bool DiaryInfoCopy(QZS_DIARYINFO* to, const QZS_DIARYINFO* from) const {
        return isBound_ && SUCCEEDED(diaryInfoCopy_(to, from));
    }

private:
    QZSCHED_DLL() { isBound_ = Bind(); }
    bool Bind();

    bool isBound_ = false;
    decltype(&QZScheduleWindowCreate) create_ = nullptr;
    decltype(&QZSEventInit) eventInit_ = nullptr;
    decltype(&QZSEventCopy) eventCopy_ = nullptr;
    decltype(&QZSDiaryInfoCopy) diaryInfoCopy_ = nullptr;
};

} // namespace QZSCHEDCTRL1
