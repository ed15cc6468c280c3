#pragma once

#include "player/media/media_dialog.h"
#include "player/media/station_list.h"

namespace RADIONEWDLG1 {

/// Searches an address for playlists, and lets the user rename those found.
class XS_RADIONEWDLG : public MediaDialog {
public:
    enum Control { kGroupsId = 200, kStationsId = 201, kAddressId = 1064, kSearchId = 1065 };

    XS_RADIONEWDLG();

    /// All that the last successful search found.
    const ARRAY<RADIO_GENRE>& GetGroups() const { return groups_; }

private:
    /// Only its titles can be chosen, as they are what can be changed.
    struct GroupList : XS_LISTVIEWWND_listviewwnd1 {
        template <class... Arguments>
        bool Create(Arguments... arguments) {
            return CreatePlain(arguments...);
        }
    };

    void onInit() override;
    void onSearch();
    void onNotify();
    void showGroups();
    void showStations();
    void onAddressChange() { updateButtons(kSearchId); }
    /// `next` is the one that Enter presses.
    void updateButtons(int next);

    GroupList groupList_;
    StationList stationList_;
    ARRAY<RADIO_GENRE> groups_;
};

} // namespace RADIONEWDLG1
