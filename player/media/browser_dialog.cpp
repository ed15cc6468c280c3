#include "player/media/browser_dialog.h"

using MEDIATREEWND1::XS_MEDIATREEWND;

BrowserDialog::BrowserDialog(const char16_t* templateName, int boxId)
    : MediaDialog(templateName), boxId_(boxId) {
    AddCommandCallback(boxId, CBN_SELCHANGE, &BrowserDialog::onFolderChange);
}

void BrowserDialog::createBrowser(const char16_t* iniSection, Place box, Place tree, int afterId) {
    box_.Setup(GetInstance(), iniSection, database_);
    createAt(box_, 0, WS_VSCROLL | CBS_DROPDOWNLIST, box, boxId_, afterId);
    tree_.Setup(GetInstance(), XS_MEDIATREEWND::Mode::Browser, this, database_,
                XS_MEDIATREEWND::Popup::None);
    createAt(tree_, 0, 0, tree, kTreeId, boxId_);
    onFolderChange();
}

void BrowserDialog::onFolderChange() {
    box_.RememberSelection();
    tree_.SetRootItem(box_.GetSelectedFolder());
}
