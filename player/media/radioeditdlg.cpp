#include "player/media/radioeditdlg.h"

#include "base/folders.h"
#include "player/media/downloaddlg.h"
#include "player/paths/paths.h"

namespace RADIOEDITDLG1 {
namespace {
constexpr int kFirstStationColumnText = 171004;
} // namespace

XS_RADIOEDITDLG::XS_RADIOEDITDLG() : MediaDialog(u"IDD_RADIOEDITDLG1") {
    AddCommandCallback(kAddressId, EN_CHANGE, &XS_RADIOEDITDLG::updateButtons);
    AddCommandCallback(kDownloadId, BN_CLICKED, &XS_RADIOEDITDLG::onDownload);
}

void XS_RADIOEDITDLG::SetGroup(const RADIO_GENRE& group) {
    CreateFolderTree(PathWorkRadioFolder());
    group_ = group;
}

void XS_RADIOEDITDLG::onInit() {
    stationList_.RegisterClass(GetInstance());
    createAt(stationList_, WS_EX_CLIENTEDGE, StationList::kStyle, {5, 65, 205, 130}, kStationsId,
             kDownloadId);
    stationList_.addColumns(kFirstStationColumnText, 200);
    offerText(kAddressId, group_.address);
    SetItemText(kTitleId, group_.title);
    updateButtons();
}

void XS_RADIOEDITDLG::updateButtons() {
    EnableItem(IDOK, hasText(kAddressId));
    EnableItem(kDownloadId, hasText(kAddressId));
}

void XS_RADIOEDITDLG::onDownload() {
    ASXDOWNLOADDLG1::XS_ASXDOWNLOADDLG download;
    download.SetUrl(typedAddress(GetItemText(kAddressId)));
    if (hasText(kAddressId) && download.DoModal(this))
        group_ = RADIO_GENRE::of(download.GetResult());
    stationList_.show(group_.stations);
    SetItemText(kTitleId, group_.title);
}

void XS_RADIOEDITDLG::onOk() {
    if (const WSTRING address = typedAddress(GetItemText(kAddressId)); address != group_.address)
        group_ = {.address = address};
    group_.title = GetItemText(kTitleId);
    accept();
}

} // namespace RADIOEDITDLG1
