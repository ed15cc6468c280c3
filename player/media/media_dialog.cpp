#include "player/media/media_dialog.h"

#include "base/program.h"
#include "platform/text/codepage.h"
#include "platform/window/controls.h"

namespace {
/// Places begin at 5 units; this brings them to the margin that all forms have.
constexpr int kInset = 4;
} // namespace

void showNotice(const WndParent& owner, const char16_t* text) {
    MessageBox(owner.handle(), text, u"message", MB_ICONINFORMATION);
}

MediaDialog::MediaDialog(const char16_t* templateName) : templateName_(templateName) {
    AddCallback(WM_INITDIALOG, &MediaDialog::onInit);
    AddCommandCallback(IDOK, kAnyCode, &MediaDialog::onOk);
    AddCommandCallback(IDCANCEL, kAnyCode, &MediaDialog::onCancel);
}

bool MediaDialog::DoModal(const WndParent& parent) {
    return XS_WNDDIALOG_wnddlg1::DoModal(GetLanguageModule(), templateName_, parent) == 1;
}

RECT MediaDialog::pixelsOf(Place place) {
    const int x = DialogUnitsX(place.x) + kInset, y = DialogUnitsY(place.y) + kInset;
    return {x, y, x + DialogUnitsX(place.width), y + DialogUnitsY(place.height)};
}

void MediaDialog::putAfter(int id, int afterId) {
    ::SetWindowPos(GetDlgItem(GetHwnd(), id), afterId ? GetDlgItem(GetHwnd(), afterId) : HWND_TOP,
                   0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

void MediaDialog::offerText(int id, const char16_t* text) {
    SetItemText(id, text);
    ::SetFocus(GetDlgItem(GetHwnd(), id));
    SendDlgItemMessage(GetHwnd(), id, EM_SETSEL, 0, -1);
}

WSTRING MediaDialog::textWithin(int id, size_t bytes) const {
    return platform::withinCodePageLength(GetItemText(id).view(), bytes);
}

bool MediaDialog::requireText(int id, int messageId) {
    if (hasText(id))
        return true;
    showNotice(this, GetMessageText(messageId));
    return false;
}
