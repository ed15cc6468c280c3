#include "player/settings/kovasetpage.h"

#include "player/settings/kovasearchdlg.h"
#include "player/settings/list_rows.h"

using Page = XS_KOVASETPAGE_kovasetpage1;

namespace {

constexpr int kTextNoRobotFound = 101100, kTextChooseRobot = 101101;

uint32_t packed(const KOVA_CONNECT_INFO::Address& address) {
    uint32_t bits = 0;
    for (const uint32_t number : address)
        bits = bits << 8 | (number & 0xFF);
    return bits;
}

KOVA_CONNECT_INFO::Address unpacked(uint32_t bits) {
    return {bits >> 24, bits >> 16 & 0xFF, bits >> 8 & 0xFF, bits & 0xFF};
}

} // namespace

Page::XS_KOVASETPAGE_kovasetpage1() : SettingsPage(u"IDD_KOVASETPAGE1") {
    AddCommandCallback(kRobotListId, CBN_SELCHANGE, &Page::readChoice);
    AddCommandCallback(kSearchId, BN_CLICKED, &Page::onSearch);
    AddCommandCallback(kUseListId, BN_CLICKED, &Page::onMode);
    AddCommandCallback(kUseAddressId, BN_CLICKED, &Page::onMode);
    AddCommandCallback(kLogInId, BN_CLICKED, &Page::enableControls);
    AddCommandCallback(kConnectNowId, BN_CLICKED, &Page::onConnectNow);
}

void Page::GetData(PLAYER_SETTINGS& settings) const {
    settings.connection = values_.connection;
    settings.connectCheck = values_.connectCheck;
    settings.reconnect = values_.reconnect;
    settings.webLoginOn = values_.webLoginOn;
    settings.webUser = values_.webUser;
    settings.webPassword = values_.webPassword;
}

void Page::onInit() {
    SetCheck(kConnectAtStartId, values_.connectCheck);
    SetCheck(kReconnectId, values_.reconnect);
    SetCheck(kLogInId, values_.webLoginOn);
    SetItemText(kUserId, values_.webUser);
    SetItemText(kPasswordId, values_.webPassword);
    showRobots();
}

void Page::onApply() {
    readChoice();
    values_.connectCheck = IsItemChecked(kConnectAtStartId);
    values_.reconnect = IsItemChecked(kReconnectId);
    values_.webLoginOn = IsItemChecked(kLogInId);
    values_.webUser = GetItemText(kUserId);
    values_.webPassword = GetItemText(kPasswordId);
}

void Page::showRobots() {
    const KOVA_CONNECT_INFO& robots = values_.connection;
    ResetComboContent(kRobotListId);
    AddComboString(kRobotListId, kNoText);
    for (int i = 0; i < robots.GetCount(); ++i)
        AddComboString(
            kRobotListId,
            robots.GetEntryName(i).Concat(u"(").Concat(robots.GetEntryAddress(i)).Concat(u")"));

    bool useTyped = false;
    int selected = -1;
    KOVA_CONNECT_INFO::Address typed;
    robots.GetAll(&useTyped, &selected, &typed);
    sendToItem(kAddressId, IPM_SETADDRESS, 0, packed(typed));
    SetComboSel(kRobotListId, selected + 1);
    SetCheck(kUseListId, !useTyped);
    SetCheck(kUseAddressId, useTyped);
    enableControls();
}

void Page::readChoice() {
    uint32_t address = 0;
    sendToItem(kAddressId, IPM_GETADDRESS, 0, reinterpret_cast<LPARAM>(&address));
    values_.connection.SetAll(!IsItemChecked(kUseListId), GetComboSel(kRobotListId) - 1,
                              unpacked(address));
    enableControls();
}

void Page::enableControls() {
    const bool usesList = IsItemChecked(kUseListId);
    enableItems({kRobotListLabelId, kRobotListId, kSearchId}, usesList);
    enableItems({kAddressLabelId, kAddressId}, !usesList);
    enableItems({kUserId, kPasswordId}, IsItemChecked(kLogInId));
    EnableItem(kConnectNowId, values_.connection.GetSelectedAddress(nullptr));
}

void Page::onMode() {
    const int clicked = LOWORD(GetWParam());
    SetCheck(kUseListId, clicked == kUseListId);
    SetCheck(kUseAddressId, clicked == kUseAddressId);
    readChoice();
}

void Page::onSearch() {
    readChoice();
    if (!IsItemChecked(kUseListId))
        return;
    const bool isFirstList = values_.connection.GetCount() == 0;
    XS_KOVASEARCHDLG_kovasearchdlg1 dialog;
    dialog.SetInfo(values_.connection);
    if (!dialog.DoModal(this)) // the robots that are known stay
        return showSettingsNotice(*this, kTextNoRobotFound);
    values_.connection = dialog.GetInfo();
    showRobots();
    if (isFirstList && values_.webLoginOn) { // a stored login was for a robot that is not known
        SetComboSel(kRobotListId, 0);
        readChoice();
    }
    if (!values_.connection.GetSelectedAddress(nullptr)) {
        showSettingsNotice(*this, kTextChooseRobot);
        ::SetFocus(GetDlgItem(GetHwnd(), kRobotListId));
    }
}

void Page::onConnectNow() {
    connectRequest_ = true; // `onActive` takes it back when another page refuses
    PostMessage(GetParent(GetHwnd()), PSM_PRESSBUTTON, PSBTN_OK, 0);
}
