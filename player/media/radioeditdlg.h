#pragma once

#include "player/media/media_dialog.h"
#include "player/media/station_list.h"

namespace RADIOEDITDLG1 {

/// Changes address and title of a radio folder; a download shows its stations and takes its texts.
class XS_RADIOEDITDLG : public MediaDialog {
public:
    enum Control { kStationsId = 100, kAddressId = 1064, kDownloadId = 1065, kTitleId = 1068 };

    XS_RADIOEDITDLG();

    void SetGroup(const RADIO_GENRE& group);
    /// Author, copyright, abstract and stations stay as long as they belong to the address.
    const RADIO_GENRE& GetGroup() const { return group_; }

private:
    void onInit() override;
    void onOk() override;
    void onDownload();
    void updateButtons();

    StationList stationList_;
    RADIO_GENRE group_;
};

} // namespace RADIOEDITDLG1
