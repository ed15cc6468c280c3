#pragma once

#include "base/program.h"
#include "ui/core/wndctrl1.h"
#include "ui/window/propertysheet.h"

#include <functional>

/// Runs `act` once, from inside the loop of the next dialog.
class InNextLoop : public XS_WNDCTRL_wndctrl1 {
public:
    explicit InNextLoop(std::function<void()> act) : act_(std::move(act)) {
        AddCallback(WM_USER, &InNextLoop::run);
        RegisterClass(nullptr, u"InNextLoop");
        Create(0, 0, 0, 0, 0, 0, HWND_MESSAGE, 0);
        PostMessage(GetHwnd(), WM_USER, 0, 0);
    }

private:
    void run() { act_(); }

    std::function<void()> act_;
};

/// Shows a settings page in a sheet of its own, lets `act` work it, and presses OK.
inline void visitPage(XS_WNDPROPERTYPAGE_wndpropertypage1& page, const std::function<void()>& act) {
    const InNextLoop owner([&] {
        act();
        SendMessage(GetParent(page.GetHwnd()), PSM_PRESSBUTTON, PSBTN_OK, 0);
    });
    XS_PROPERTYDLG_propertyseetdlg1 sheet;
    sheet.AddPage(page.CreatePage(nullptr, GetLanguageModule()));
    sheet.DoModal(nullptr, nullptr, u"Settings", 0);
}
