#pragma once

#include "player/model/kovadrawwnd1.h"
#include "ui/window/propertysheet.h"

namespace KOVA3DSETPAGE1 {

/// The page of the settings sheet for floor, background and light, with a preview.
class XS_KOVA3DSETPAGE : public XS_WNDPROPERTYPAGE_wndpropertypage1 {
public:
    XS_KOVA3DSETPAGE();

    /// Before the sheet is shown.
    void SetData(const PLAYER_SETTINGS& settings);
    /// After it was confirmed. Touches only the fields of the 3D view.
    void GetData(PLAYER_SETTINGS* settings) const;

private:
    void onInit();
    void onNotify();
    void onLightChosen();
    void onPathTyped();
    void onBrowse();
    void readLightPreset();
    void applyLight();

    XS_KOVADRAWWND1_kovadrawwnd1 preview_;
    WSTRING backPath_, floorPath_;
    std::array<PLAYER_SETTINGS::Color, 3> lights_{};
};

} // namespace KOVA3DSETPAGE1
