#include "player/media/actionselectdlg.h"

namespace ACTIONSELECTDLG1 {
namespace {
constexpr int kTextNothingPicked = 176000;
} // namespace

void XS_ACTIONSELECTDLG::onInit() {
    createBrowser(u"ActionSelectDlg1", {5, 5, 180, 120}, {5, 25, 180, 180}, 0);
}

bool XS_ACTIONSELECTDLG::isActionPicked() {
    return pickedKind() != MediaKind::SystemFolder && pickedKind() != MediaKind::Radio;
}

void XS_ACTIONSELECTDLG::OnSelectionChange(int) {
    EnableItem(IDOK, isActionPicked());
}

void XS_ACTIONSELECTDLG::onOk() {
    if (!isActionPicked())
        return showNotice(this, GetMessageText(kTextNothingPicked));
    selection_ = pickedItem();
    accept();
}

} // namespace ACTIONSELECTDLG1
