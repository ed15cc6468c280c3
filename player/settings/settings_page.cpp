#include "player/settings/settings_page.h"

#include "base/program.h"

SettingsPage::SettingsPage(const char16_t* templateName)
    : XS_WNDPROPERTYPAGE_wndpropertypage1(templateName) {
    AddCallback(WM_INITDIALOG, &SettingsPage::onInit);
    AddCallback(WM_NOTIFY, &SettingsPage::onNotify);
}

void SettingsPage::onNotify() {
    const int code = reinterpret_cast<const NMHDR*>(GetLParam())->code;
    if (code == PSN_APPLY)
        onApply();
    else if (code == PSN_SETACTIVE)
        onActive();
}

LRESULT SettingsPage::sendToItem(int id, uint32_t message, WPARAM wParam, LPARAM lParam) const {
    return SendDlgItemMessage(GetHwnd(), id, message, wParam, lParam);
}

void SettingsPage::enableItems(std::initializer_list<int> ids, bool enable) {
    for (const int id : ids)
        EnableItem(id, enable);
}

void SettingsPage::setSliderRange(int id, int most) {
    sendToItem(id, TBM_SETRANGE, true, most << 16);
    sendToItem(id, TBM_SETLINESIZE, 0, most / 100);
    sendToItem(id, TBM_SETPAGESIZE, 0, most / 10);
}

void showSettingsNotice(const XS_WNDBASE_wndbase2& owner, int textId) {
    MessageBox(owner.GetHwnd(), GetMessageText(textId), u"MESSAGE", MB_ICONINFORMATION);
}
