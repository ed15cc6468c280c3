#include "player/settings/kovasetpage.h"

#include "player/settings/kovasearchdlg.h"
#include "player/settings/list_rows.h"

using Page = XS_KOVASETPAGE_kovasetpage1;

namespace {

constexpr int kTextNoRobotFound = 101100;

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
    AddCommandCallback(ROBOT_LIST, CBN_SELCHANGE, &Page::readChoice);
    AddCommandCallback(SEARCH, BN_CLICKED, &Page::onSearch);
    AddCommandCallback(USE_LIST, BN_CLICKED, &Page::onMode);
    AddCommandCallback(USE_ADDRESS, BN_CLICKED, &Page::onMode);
    AddCommandCallback(LOG_IN, BN_CLICKED, &Page::enableControls);
    AddCommandCallback(CONNECT_NOW, BN_CLICKED, &Page::onConnectNow);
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
    SetCheck(CONNECT_AT_START, values_.connectCheck);
    SetCheck(RECONNECT, values_.reconnect);
    SetCheck(LOG_IN, values_.webLoginOn);
    SetItemText(USER, values_.webUser);
    SetItemText(PASSWORD, values_.webPassword);
    showRobots();
}

void Page::onApply() {
    readChoice();
    values_.connectCheck = IsItemChecked(CONNECT_AT_START);
    values_.reconnect = IsItemChecked(RECONNECT);
    values_.webLoginOn = IsItemChecked(LOG_IN);
    values_.webUser = GetItemText(USER);
    values_.webPassword = GetItemText(PASSWORD);
}

void Page::showRobots() {
    const KOVA_CONNECT_INFO& robots = values_.connection;
    ResetComboContent(ROBOT_LIST);
    AddComboString(ROBOT_LIST, kNoText);
    for (int i = 0; i < robots.GetCount(); ++i)
        AddComboString(
            ROBOT_LIST,
            robots.GetEntryName(i).Concat(u"(").Concat(robots.GetEntryAddress(i)).Concat(u")"));

    bool useTyped = false;
    int selected = -1;
    KOVA_CONNECT_INFO::Address typed;
    robots.GetAll(&useTyped, &selected, &typed);
    sendToItem(ADDRESS, IPM_SETADDRESS, 0, packed(typed));
    SetComboSel(ROBOT_LIST, selected + 1);
    SetCheck(USE_LIST, !useTyped);
    SetCheck(USE_ADDRESS, useTyped);
    enableControls();
}

void Page::readChoice() {
    uint32_t address = 0;
    sendToItem(ADDRESS, IPM_GETADDRESS, 0, reinterpret_cast<LPARAM>(&address));
    values_.connection.SetAll(!IsItemChecked(USE_LIST), GetComboSel(ROBOT_LIST) - 1,
                              unpacked(address));
    enableControls();
}

void Page::enableControls() {
    const bool usesList = IsItemChecked(USE_LIST);
    enableItems({ROBOT_LIST_LABEL, ROBOT_LIST, SEARCH}, usesList);
    enableItems({ADDRESS_LABEL, ADDRESS}, !usesList);
    enableItems({USER, PASSWORD}, IsItemChecked(LOG_IN));
    EnableItem(CONNECT_NOW, values_.connection.GetSelectedAddress(nullptr));
}

void Page::onMode() {
    const int clicked = LOWORD(GetWParam());
    SetCheck(USE_LIST, clicked == USE_LIST);
    SetCheck(USE_ADDRESS, clicked == USE_ADDRESS);
    readChoice();
}

void Page::onSearch() {
    readChoice();
    if (!IsItemChecked(USE_LIST))
        return;
    XS_KOVASEARCHDLG_kovasearchdlg1 dialog;
    dialog.SetInfo(values_.connection);
    const bool hasSearched = dialog.DoModal(this);
    if (hasSearched) { // else the robots that are known stay
        values_.connection = dialog.GetInfo();
        showRobots();
    }
    if (!hasSearched || values_.connection.GetCount() == 0)
        showSettingsNotice(*this, kTextNoRobotFound);
}

void Page::onConnectNow() {
    connectRequest_ = true; // `onActive` takes it back when another page refuses
    PostMessage(GetParent(GetHwnd()), PSM_PRESSBUTTON, PSBTN_OK, 0);
}
