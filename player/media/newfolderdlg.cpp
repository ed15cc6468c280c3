#include "player/media/newfolderdlg.h"

#include "platform/window/controls.h"

namespace NEWFOLDERDLG1 {
namespace {
constexpr int kTextNoName = 161000;
constexpr size_t kMostBytes = 255;
} // namespace

XS_NEWFOLDERDLG::XS_NEWFOLDERDLG() : MediaDialog(u"IDD_NEWFOLDERDLG1") {
    AddCommandCallback(kNameId, EN_CHANGE, &XS_NEWFOLDERDLG::updateOk);
}

void XS_NEWFOLDERDLG::onInit() {
    offerText(kNameId, name_);
    updateOk();
}

void XS_NEWFOLDERDLG::onOk() {
    name_ = textWithin(kNameId, kMostBytes);
    if (requireText(kNameId, kTextNoName))
        accept();
}

} // namespace NEWFOLDERDLG1
