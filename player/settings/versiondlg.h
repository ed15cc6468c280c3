#pragma once

#include "ui/controls/basiccontrols.h"
#include "ui/window/versionimagedlg2.h"

namespace KOVAVERSIONDLG1 {

/// Name and version of the program, and where the licences of its dictionaries and voices lie.
class XS_VERSIONDLG : public VERSIONIMAGEDLG2::XS_VERSIONIMAGEDLG {
public:
    XS_VERSIONDLG();

    bool DoModal(const WndParent& parent);

private:
    void addText();

    XS_COLORSTATICWND_staticwnd1 text_;
};

} // namespace KOVAVERSIONDLG1
