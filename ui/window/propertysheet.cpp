#include "ui/window/propertysheet.h"

#include "platform/modules/resource_module.h"
#include "platform/window/controls.h"

#include <utility>

PROPSHEETPAGE
XS_WNDPROPERTYPAGE_wndpropertypage1::CreatePage(HINSTANCE instance,
                                                const platform::ResourceModule* module) {
    setCreation(instance, 0);
    return {const_cast<platform::ResourceModule*>(module), templateName_, dialogProc, self()};
}

void XS_WNDPROPERTYPAGE_wndpropertypage1::SetOwnerInterface(int page,
                                                            INTERFACECTRL_wndpropertypage1* owner) {
    page_ = page;
    owner_ = owner;
}

bool XS_WNDPROPERTYPAGE_wndpropertypage1::filter(uint32_t message, WPARAM, LPARAM lParam) {
    if (message == WM_NOTIFY && owner_) {
        const int code = reinterpret_cast<const NMHDR*>(lParam)->code;
        if (code == PSN_SETACTIVE || code == PSN_KILLACTIVE)
            owner_->OnPageActive(page_, code == PSN_SETACTIVE);
    }
    return false;
}

bool XS_PROPERTYDLG_propertyseetdlg1::DoModal(HINSTANCE instance, const WndParent& parent,
                                              const char16_t* caption, int startPage) {
    const PROPSHEETHEADER header{.flags = PSH_NOAPPLYNOW | PSH_NOCONTEXTHELP,
                                 .parent = parent.handle(),
                                 .instance = instance,
                                 .caption = caption,
                                 .startPage = startPage,
                                 .pages = std::exchange(pages_, {})};
    return !header.pages.empty() && PropertySheet(header) > 0;
}
