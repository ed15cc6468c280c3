#pragma once
// Settings: a sheet of pages with tabs.

#include "ui/window/dialog.h"

#include <vector>

namespace platform {
class ResourceModule;
}

class INTERFACECTRL_wndpropertypage1 {
public:
    /// 1 when the page comes to the front, 0 when it leaves it.
    virtual void OnPageActive(int page, int active) = 0;

protected:
    ~INTERFACECTRL_wndpropertypage1() = default;
};

/// One tab. Its window is made when the tab is first shown, and only such pages hear PSN_APPLY.
/// In a handler of WM_NOTIFY `GetLParam` is the NMHDR; PSN_APPLY and PSN_QUERYCANCEL count as
/// accepted unless `SetResult` says otherwise.
class XS_WNDPROPERTYPAGE_wndpropertypage1 : public ui::Dialog {
public:
    explicit XS_WNDPROPERTYPAGE_wndpropertypage1(const char16_t* templateName)
        : templateName_(templateName) {}

    /// For `AddPage`. The template comes from the module, the object has to outlive the sheet.
    PROPSHEETPAGE CreatePage(HINSTANCE instance, const platform::ResourceModule* module);
    void SetOwnerInterface(int page, INTERFACECTRL_wndpropertypage1* owner);
    void DestroyWindow() override {} // the sheet's affair

protected:
    bool filter(uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    std::u16string templateName_;
    int page_ = 0;
    INTERFACECTRL_wndpropertypage1* owner_ = nullptr;
};

class XS_PROPERTYDLG_propertyseetdlg1 {
public:
    void AddPage(PROPSHEETPAGE page) { pages_.push_back(std::move(page)); }
    /// True when it was closed with OK. False at once without pages. The sheet has OK and Cancel;
    /// the pages are gone afterwards.
    bool DoModal(HINSTANCE instance, const WndParent& parent, const char16_t* caption,
                 int startPage);

private:
    std::vector<PROPSHEETPAGE> pages_;
};
