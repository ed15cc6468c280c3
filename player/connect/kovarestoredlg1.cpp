#include "player/connect/kovarestoredlg1.h"

#include "components/commonctrl/kovacommonctrlmanager1.h"

namespace KOVARESTOREDLG1 {

XS_KOVARESTOREDLG::XS_KOVARESTOREDLG() {
    AddCallback(WM_INITDIALOG, &XS_KOVARESTOREDLG::onInit);
}

bool XS_KOVARESTOREDLG::Run(HINSTANCE instance, const WndParent& owner) {
    SetBackImage(LoadSkinImage(u"BASE_KOVARESTOREDLG1").ref());
    SetCloseButtonPicture(LoadSkinImage(u"CLOSE_KOVARESTOREDLG1").ref());
    SetCloseButtonPosition({280, 200});
    return DoModal(instance, owner);
}

} // namespace KOVARESTOREDLG1
