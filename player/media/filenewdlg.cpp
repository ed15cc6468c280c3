#include "player/media/filenewdlg.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "ui/services/filedialog.h"

namespace FILENEWDLG1 {
namespace {
constexpr int kTextChooseFolder = 170100, kTextNewFolder = 170101;
} // namespace

XS_FILENEWDLG::XS_FILENEWDLG() : MediaDialog(u"IDD_FILENEWDLG1") {
    AddCommandCallback(NAME, EN_CHANGE, &XS_FILENEWDLG::onNameChange);
    AddCommandCallback(FOLDER, EN_CHANGE, &XS_FILENEWDLG::onFolderChange);
    AddCommandCallback(BROWSE, BN_CLICKED, &XS_FILENEWDLG::onBrowse);
    AddCommandCallback(SUBFOLDERS, BN_CLICKED, &XS_FILENEWDLG::updateControls);
}

void XS_FILENEWDLG::onInit() {
    setAutomaticName(GetMessageText(kTextNewFolder));
    if (!startFolder_.IsEmpty())
        SetItemText(FOLDER, startFolder_);
    updateControls();
}

void XS_FILENEWDLG::setAutomaticName(const WSTRING& name) {
    automaticName_ = name; // first: the box reports its change inside the call
    SetItemText(NAME, name);
}

void XS_FILENEWDLG::onNameChange() {
    const WSTRING name = GetItemText(NAME);
    isUserNamed_ = !name.IsEmpty() && (isUserNamed_ || name != automaticName_);
    updateControls();
}

void XS_FILENEWDLG::onFolderChange() {
    if (!isUserNamed_)
        setAutomaticName(GetItemText(FOLDER).GetFileName());
    updateControls();
}

void XS_FILENEWDLG::onBrowse() {
    WSTRING folder;
    if (!SelectFolderDialog(this, &folder, GetMessageText(kTextChooseFolder), u"FileNewDlg1"))
        return;
    SetItemText(FOLDER, folder);
    onFolderChange(); // also for the folder that stood there already
}

void XS_FILENEWDLG::updateControls() {
    const bool isNamedByDisk = IsItemChecked(SUBFOLDERS);
    EnableItem(NAME, !isNamedByDisk);
    EnableItem(IDOK, hasText(isNamedByDisk ? FOLDER : NAME));
}

void XS_FILENEWDLG::onOk() {
    const Subfolders subfolders =
        IsItemChecked(SUBFOLDERS) ? Subfolders::With : Subfolders::Without;
    if (hasText(FOLDER)) {
        auto listed = listMediaFiles(this, GetItemText(FOLDER), subfolders);
        if (!listed)
            return;
        groups_ = std::move(*listed);
    }
    if (subfolders == Subfolders::Without) {
        groups_.resize(1);
        groups_[0].name = GetItemText(NAME);
    }
    accept();
}

} // namespace FILENEWDLG1
