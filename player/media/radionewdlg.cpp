#include "player/media/radionewdlg.h"

#include "base/program.h"
#include "player/media/downloaddlg.h"

namespace RADIONEWDLG1 {
namespace {
constexpr int kFirstStationColumnText = 183004, kTextTitleColumn = 183009,
              kTextAddressColumn = 183010, kTextNothingFound = 181900;
enum Column { kTitleColumn, kAddressColumn };
} // namespace

XS_RADIONEWDLG::XS_RADIONEWDLG() : MediaDialog(u"IDD_RADIONEWDLG1") {
    AddCallback(WM_NOTIFY, &XS_RADIONEWDLG::onNotify);
    AddCommandCallback(kAddressId, EN_CHANGE, &XS_RADIONEWDLG::onAddressChange);
    AddCommandCallback(kSearchId, BN_CLICKED, &XS_RADIONEWDLG::onSearch);
}

void XS_RADIONEWDLG::onInit() {
    groupList_.RegisterClass(GetInstance());
    createAt(groupList_, WS_EX_CLIENTEDGE, StationList::kStyle | LVS_EDITLABELS, {5, 60, 140, 140},
             kGroupsId, kSearchId);
    groupList_.InsertColumn(GetMessageText(kTextTitleColumn), kTitleColumn, 100);
    groupList_.InsertColumn(GetMessageText(kTextAddressColumn), kAddressColumn, 600);
    stationList_.RegisterClass(GetInstance());
    createAt(stationList_, WS_EX_CLIENTEDGE, StationList::kStyle, {150, 60, 140, 140}, kStationsId,
             kGroupsId);
    stationList_.addColumns(kFirstStationColumnText, 150);
    updateButtons(kSearchId);
}

void XS_RADIONEWDLG::updateButtons(int next) {
    EnableItem(kSearchId, hasText(kAddressId));
    EnableItem(IDOK, !groups_.empty());
    for (const int id : {+kSearchId, IDOK}) {
        const HWND button = GetDlgItem(GetHwnd(), id);
        const intptr_t others = GetWindowLongPtr(button, GWL_STYLE) & ~intptr_t(BS_DEFPUSHBUTTON);
        const uint32_t kind = id == next ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
        SetWindowLongPtr(button, GWL_STYLE, others | kind);
        SendMessage(button, BM_SETSTYLE, kind, 1);
    }
}

void XS_RADIONEWDLG::onSearch() {
    HTTPASXDOWNLOADDLG1::XS_HTTPASXDOWNLOADDLG search;
    search.SetUrl(typedAddress(GetItemText(kAddressId)));
    const bool isSearched = hasText(kAddressId) && search.DoModal(this);
    if (isSearched) {
        groups_.clear();
        for (const PLAYLIST_RECORD& list : search.GetResults())
            groups_.push_back(RADIO_GENRE::of(list));
    }
    showGroups();
    updateButtons(groups_.empty() ? +kSearchId : IDOK);
    if (isSearched && groups_.empty())
        showNotice(this, GetMessageText(kTextNothingFound));
}

void XS_RADIONEWDLG::showGroups() {
    groupList_.DeleteAllItems();
    for (const RADIO_GENRE& group : groups_)
        groupList_.SetItemText(group.address, kAddressColumn, groupList_.AppendItem(group.title));
    showStations();
}

void XS_RADIONEWDLG::showStations() {
    const size_t row = size_t(groupList_.GetSelectedIndex());
    stationList_.show(row < groups_.size() ? groups_[row].stations : ARRAY<RADIO_STATION_ENTRY>());
}

void XS_RADIONEWDLG::onNotify() {
    const auto* notice = reinterpret_cast<const NMHDR*>(GetLParam());
    if (notice->idFrom != kGroupsId)
        return;
    if (notice->code == LVN_ITEMCHANGED)
        showStations();
    if (notice->code != LVN_ENDLABELEDIT)
        return;
    const LVITEM& label = reinterpret_cast<const NMLVDISPINFO*>(notice)->item;
    const WSTRING title = label.pszText;
    if (size_t(label.iItem) < groups_.size() && !title.IsEmpty()) {
        groups_[size_t(label.iItem)].title = title;
        SetResult(true); // the row takes it too
    }
}

} // namespace RADIONEWDLG1
