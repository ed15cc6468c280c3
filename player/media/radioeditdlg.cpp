#include "player/media/radioeditdlg.h"

#include "base/folders.h"
#include "player/media/downloaddlg.h"
#include "player/paths/paths.h"

namespace RADIOEDITDLG1 {
namespace {
constexpr int kFirstStationColumnText = 171004;
} // namespace

XS_RADIOEDITDLG::XS_RADIOEDITDLG() : MediaDialog(u"IDD_RADIOEDITDLG1") {
    AddCommandCallback(ADDRESS, EN_CHANGE, &XS_RADIOEDITDLG::updateButtons);
    AddCommandCallback(DOWNLOAD, BN_CLICKED, &XS_RADIOEDITDLG::onDownload);
}

void XS_RADIOEDITDLG::SetGroup(const RADIO_GENRE& group) {
    CreateFolderTree(PathWorkRadioFolder());
    group_ = group;
}

void XS_RADIOEDITDLG::onInit() {
    stationList_.RegisterClass(GetInstance());
    createAt(stationList_, WS_EX_CLIENTEDGE, StationList::kStyle, {5, 65, 205, 130}, STATIONS,
             DOWNLOAD);
    stationList_.addColumns(kFirstStationColumnText, 200);
    offerText(ADDRESS, group_.address);
    SetItemText(TITLE, group_.title);
    updateButtons();
}

void XS_RADIOEDITDLG::updateButtons() {
    EnableItem(IDOK, hasText(ADDRESS));
    EnableItem(DOWNLOAD, hasText(ADDRESS));
}

void XS_RADIOEDITDLG::onDownload() {
    ASXDOWNLOADDLG1::XS_ASXDOWNLOADDLG download;
    download.SetUrl(typedAddress(GetItemText(ADDRESS)));
    if (hasText(ADDRESS) && download.DoModal(this))
        group_ = RADIO_GENRE::of(download.GetResult());
    stationList_.show(group_.stations);
    SetItemText(TITLE, group_.title);
}

void XS_RADIOEDITDLG::onOk() {
    if (const WSTRING address = typedAddress(GetItemText(ADDRESS)); address != group_.address)
        group_ = {.address = address};
    group_.title = GetItemText(TITLE);
    accept();
}

} // namespace RADIOEDITDLG1
