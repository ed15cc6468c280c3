#pragma once

#include "player/library/player_settings.h"
#include "player/settings/settings_page.h"

/// Which robot the program connects to, its login, and when it connects by itself.
class XS_KOVASETPAGE_kovasetpage1 : public SettingsPage {
public:
    enum Control {
        kRobotListId = 1037,
        kSearchId,
        kAddressId,
        kUseListId,
        kUseAddressId,
        kRobotListLabelId,
        kAddressLabelId,
        kLogInId,
        kUserId,
        kPasswordId,
        kConnectAtStartId,
        kReconnectId,
        kConnectNowId,
    };

    XS_KOVASETPAGE_kovasetpage1();

    void SetData(const PLAYER_SETTINGS& settings) { values_ = settings; }
    /// Writes this page's fields alone.
    void GetData(PLAYER_SETTINGS& settings) const;
    /// The sheet was closed by "connect now".
    bool HasConnectRequest() const { return connectRequest_; }

private:
    void onInit() override;
    void onApply() override;
    void onActive() override { connectRequest_ = false; }
    void onMode();
    void onSearch();
    void onConnectNow();

    void showRobots();
    void readChoice();
    void enableControls();

    PLAYER_SETTINGS values_;
    bool connectRequest_ = false;
};
