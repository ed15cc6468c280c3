// Where a top-level window stands, from one run of the program to the next.
#include "base/inifile.h"
#include "ui/core/wndctrl1.h"

#include <algorithm>
#include <array>

namespace {

constexpr int kRecordLength = 44; // of the stored record; the key is kept for older programs

struct Field {
    const char16_t* key;
    int32_t* value;
};

struct Record {
    WINDOWPLACEMENT placement;
    int32_t flags = 0, show = SW_SHOWNORMAL;

    std::array<Field, 10> fields() {
        WINDOWPLACEMENT& p = placement;
        return {{{u"Flags", &flags},
                 {u"ShowCmd", &show},
                 {u"MinPos.x", &p.ptMinPosition.x},
                 {u"MinPos.y", &p.ptMinPosition.y},
                 {u"MaxPos.x", &p.ptMaxPosition.x},
                 {u"MaxPos.y", &p.ptMaxPosition.y},
                 {u"NormalPos.left", &p.rcNormalPosition.left},
                 {u"NormalPos.top", &p.rcNormalPosition.top},
                 {u"NormalPos.right", &p.rcNormalPosition.right},
                 {u"NormalPos.bottom", &p.rcNormalPosition.bottom}}};
    }
};

} // namespace

void XS_WNDCTRL_wndctrl1::SavePlacement(const char16_t* section) const {
    Record record;
    if (!IsCreated() || !GetWindowPlacement(GetHwnd(), &record.placement))
        return;
    record.flags = record.placement.flags;
    record.show = record.placement.showCmd;
    SetIniInt(section, u"Length", kRecordLength);
    for (const Field& field : record.fields())
        SetIniInt(section, field.key, *field.value);
}

void XS_WNDCTRL_wndctrl1::RestorePlacement(const char16_t* section, uint8_t hidden, int defaultShow,
                                           int left, int top, int right, int bottom) {
    if (!IsCreated())
        return;
    Record record;
    record.show = defaultShow;
    record.placement.rcNormalPosition = {left, top, right, bottom};
    for (const Field& field : record.fields())
        *field.value = GetIniInt(section, field.key, *field.value);

    const bool isMinimized = record.show == SW_SHOWMINIMIZED || record.show == SW_MINIMIZE;
    record.placement.flags = record.flags;
    record.placement.showCmd = hidden == 1 ? SW_HIDE : isMinimized ? SW_SHOWNORMAL : record.show;
    RECT& place = record.placement.rcNormalPosition;
    if (!(GetWindowLongPtr(GetHwnd(), GWL_STYLE) & WS_THICKFRAME)) {
        SIZE size; // its picture gives it
        GetWindowSize(&size);
        place.right = place.left + size.cx;
        place.bottom = place.top + size.cy;
    }
    const bool isLost = !IsOnScreen(place);
    SetWindowPlacement(GetHwnd(), record.placement);
    if (isLost)
        FitToWorkArea();
}

void XS_WNDCTRL_wndctrl1::FitToWorkArea() {
    if (!IsCreated())
        return;
    RECT rect;
    GetWindowRect(&rect);
    const RECT area = GetWorkArea({(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
    // A window that is too large shows its top left corner.
    const int x = std::max(area.left, std::min(rect.left, area.right - rect.width()));
    const int y = std::max(area.top, std::min(rect.top, area.bottom - rect.height()));
    if (x != rect.left || y != rect.top)
        SetWindowPos(HWND_TOP, x, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}
