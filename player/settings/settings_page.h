#pragma once

#include "platform/window/controls.h"
#include "ui/window/propertysheet.h"

/// What the pages of this folder share. A page that is never shown hears neither call, and gives
/// back what it was given.
class SettingsPage : public XS_WNDPROPERTYPAGE_wndpropertypage1 {
protected:
    explicit SettingsPage(const char16_t* templateName);

    /// From the page's fields into its controls.
    virtual void onInit() = 0;
    /// And back, when the sheet is confirmed.
    virtual void onApply() = 0;
    /// It comes to the front, or the sheet stays open because a page has refused OK.
    virtual void onActive() {}

    LRESULT sendToItem(int id, uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    void enableItems(std::initializer_list<int> ids, bool enable);

    /// From 0 to `most`; an arrow key moves it by a hundredth.
    void setSliderRange(int id, int most);
    void setSlider(int id, int position) { sendToItem(id, TBM_SETPOS, true, position); }
    int sliderPosition(int id) const { return int(sendToItem(id, TBM_GETPOS)); }

private:
    void onNotify();
};

/// Numbered text in a box with the information sign.
void showSettingsNotice(const XS_WNDBASE_wndbase2& owner, int textId);
