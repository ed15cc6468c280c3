#pragma once

#include "player/diary/ownerimagectrl.h"
#include "player/library/player_settings.h"
#include "ui/skin/imagewnd2.h"
#include "ui/window/propertysheet.h"

namespace OWNERSETPAGE1 {

/// The settings page with the robot's name and its three owners: their names, their birthdays, and
/// their pictures, which it fetches from the robot when it is first shown.
class XS_OWNERSETPAGE : public XS_WNDPROPERTYPAGE_wndpropertypage1 {
public:
    XS_OWNERSETPAGE();

    /// Returns whether the settings hold a login for the robot.
    bool SetData(const PLAYER_SETTINGS& settings);
    /// Owners and name alone. A page that was never shown gives back what it got.
    void GetData(PLAYER_SETTINGS& settings) const;

private:
    void OnInitDialog();
    void onNotify();
    void fillDateBoxes(size_t owner);
    void createPictureWindow(size_t owner);
    void ShowOwners();
    void StoreOwners();
    void OnImagesReady();

    OWNERIMAGECTRL1::OWNERIMAGECTRL images_;
    std::array<WndRefTo<IMAGEWND2::XS_IMAGEWND>, kDiaryOwnerCount> pictureWindows_;
    decltype(PLAYER_SETTINGS::owners) owners_;
    WSTRING robotName_;
    RobotWeb web_;
};

} // namespace OWNERSETPAGE1
