#pragma once

#include "player/library/datactrl.h"
#include "ui/controls/basiccontrols.h"
#include "ui/controls/listviewwnd1.h"

namespace ERRORLOGWND1 {

/// Lists the calendar entries that came due and were passed over. It is made once and kept; its
/// owner calls `Refresh` and `Show`. Closing it empties the list and only hides it.
class XS_ERRORLOGWND : public XS_WNDCTRL_wndctrl1 {
public:
    enum Control { kEntryListId = 100, kClearId = 101, kCaptionId = 103 };

    XS_ERRORLOGWND();

    /// Before `Create`.
    void Setup(HINSTANCE instance, DATACTRL2::DataCtrlHandle& database);
    /// Hidden at first. 400 x 260 shows both columns.
    bool Create(int x, int y, int width, int height, const WndParent& parent);
    void Refresh();

private:
    void onCreate();
    void onSize();
    void onLeastSize();
    void clearAndHide();

    DATACTRL2::DataCtrlHandle database_;
    XS_LISTVIEWWND_listviewwnd1 list_;
    XS_BUTTONWND_buttonwnd1 button_;
    XS_STATICWND_staticwnd1 caption_;
};

} // namespace ERRORLOGWND1
