#include "player/calendar/qzsched_dll.h"

#include "player/paths/paths.h"

namespace QZSCHEDCTRL1 {

const QZSCHED_DLL& QZSCHED_DLL::get() {
    static const QZSCHED_DLL* const forGood = new QZSCHED_DLL;
    return *forGood;
}

bool QZSCHED_DLL::Bind() {
    if (!Load(PathScheduleDll()))
        return false;
    create_ = GetProc<decltype(create_)>(u"QZScheduleWindowCreate");
    eventInit_ = GetProc<decltype(eventInit_)>(u"QZSEventInit");
    eventCopy_ = GetProc<decltype(eventCopy_)>(u"QZSEventCopy");
    diaryInfoCopy_ = GetProc<decltype(diaryInfoCopy_)>(u"QZSDiaryInfoCopy");
    // The site lends its texts to the two copies, so it has no record of its own to clear.
    return create_ && eventInit_ && eventCopy_ && diaryInfoCopy_ && GetProc(u"QZSEventClear") &&
           GetProc(u"QZSDiaryInfoInit") && GetProc(u"QZSDiaryInfoClear");
}

} // namespace QZSCHEDCTRL1
