#pragma once

#include "base/program.h"
#include "player/settings/kovasetpage.h"

/// The robot page alone: for a connection that is wanted while no robot is chosen.
class XS_KOVASETDLG {
public:
    void SetData(const PLAYER_SETTINGS& settings) { page_.SetData(settings); }
    /// True for OK and for "connect now".
    bool DoModal(const WndParent& parent, const char16_t* caption) {
        XS_PROPERTYDLG_propertyseetdlg1 sheet;
        sheet.AddPage(page_.CreatePage(GetInstanceHandle(), GetLanguageModule()));
        return sheet.DoModal(GetInstanceHandle(), parent, caption, 0);
    }
    /// Writes the robot page's fields alone.
    void GetData(PLAYER_SETTINGS& settings) const { page_.GetData(settings); }

private:
    XS_KOVASETPAGE_kovasetpage1 page_;
};
