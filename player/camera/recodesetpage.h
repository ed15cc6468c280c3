#pragma once

#include "player/library/player_settings.h"
#include "ui/window/propertysheet.h"

namespace RECODESETPAGE1 {

/// The page of the settings sheet that says how recordings are made.
class XS_RECODESETPAGE : public XS_WNDPROPERTYPAGE_wndpropertypage1 {
public:
    XS_RECODESETPAGE();

    /// Before the sheet is shown. Read only while a recording runs.
    void LoadFrom(const PLAYER_SETTINGS& settings, bool isReadOnly);
    /// After the sheet was confirmed. Touches only the fields of recordings.
    void SaveTo(PLAYER_SETTINGS& settings) const;

private:
    struct NumberField;

    void onInit();
    void onNotify();
    void onBrowse();
    void tidyNumbers();
    int readNumber(const NumberField& field) const;
    void showNumber(const NumberField& field, int value);

    PLAYER_SETTINGS values_;
    bool isReadOnly_ = false;
};

} // namespace RECODESETPAGE1
