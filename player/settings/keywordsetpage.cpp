#include "player/settings/keywordsetpage.h"

namespace KEYWORDSETPAGE1 {

XS_KEYWORDSETPAGE::XS_KEYWORDSETPAGE() : SettingsPage(u"IDD_KEYWORDSETPAGE1") {
    AddCommandCallback(kKeywordId, EN_CHANGE, &XS_KEYWORDSETPAGE::enableButtons);
    AddCommandCallback(kAddKeywordId, BN_CLICKED, &XS_KEYWORDSETPAGE::onAdd);
    AddCommandCallback(kDeleteKeywordId, BN_CLICKED, &XS_KEYWORDSETPAGE::onDelete);
}

void XS_KEYWORDSETPAGE::onInit() {
    motions_.Init(GetInstance(), kMotionTableTts);
    createInPlaceOf(kMotionPlaceId, motions_, WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST,
                    kMotionId);
    list_.Init(GetInstance(), keywords_, this);
    createInPlaceOf(kKeywordListPlaceId, list_, 0, kKeywordListId);
    enableButtons();
}

/// On the screen, and in the order of the Tab key.
void XS_KEYWORDSETPAGE::createInPlaceOf(int placeId, XS_WNDCTRL_wndctrl1& window, uint32_t style,
                                        int id) {
    const WNDREF place(GetDlgItem(GetHwnd(), placeId));
    RECT rect;
    place.GetWindowRect(&rect);
    POINT corner;
    ScreenToClient(&corner, {rect.left, rect.top});
    window.Create(0, WS_CHILD | WS_VISIBLE | style, corner.x, corner.y, rect.width(), rect.height(),
                  this, id);
    window.SetWindowPos(place.GetHwnd(), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

void XS_KEYWORDSETPAGE::enableButtons() {
    EnableItem(kAddKeywordId, !GetItemText(kKeywordId).IsEmpty());
    EnableItem(kDeleteKeywordId, list_.HasSelection());
}

void XS_KEYWORDSETPAGE::OnListChange(int) {
    enableButtons();
    if (const KEYWORD_ENTRY* entry = list_.GetSelectedKeyword()) {
        motions_.SelectMotion(entry->motionId, entry->mw, entry->inf);
        SetItemText(kKeywordId, entry->keyword);
    }
}

void XS_KEYWORDSETPAGE::onAdd() {
    const WSTRING keyword = GetItemText(kKeywordId);
    int table = 0, slot = 0;
    if (keyword.IsEmpty() || !motions_.GetSelectedMotion(&table, &slot))
        return;
    list_.AddKeyword(keyword, table, slot, true);
}

void XS_KEYWORDSETPAGE::onDelete() {
    list_.RemoveSelected();
    SetItemText(kKeywordId, u"");
    OnListChange(kKeywordListId); // the next row, if there is one, has come up without a notice
}

} // namespace KEYWORDSETPAGE1
