#include "player/media/filenewdlg.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "ui/services/filedialog.h"

namespace FILENEWDLG1 {
namespace {
constexpr int kTextChooseFolder = 170100, kTextNewFolder = 170101;
} // namespace

XS_FILENEWDLG::XS_FILENEWDLG() : MediaDialog(u"IDD_FILENEWDLG1") {
    AddCommandCallback(kNameId, EN_CHANGE, &XS_FILENEWDLG::onNameChange);
    AddCommandCallback(kFolderId, EN_CHANGE, &XS_FILENEWDLG::onFolderChange);
    AddCommandCallback(kBrowseId, BN_CLICKED, &XS_FILENEWDLG::onBrowse);
    AddCommandCallback(kSubfoldersId, BN_CLICKED, &XS_FILENEWDLG::updateControls);
}

void XS_FILENEWDLG::onInit() {
    setAutomaticName(GetMessageText(kTextNewFolder));
    if (!startFolder_.IsEmpty())
        SetItemText(kFolderId, startFolder_);
    updateControls();
}

void XS_FILENEWDLG::setAutomaticName(const WSTRING& name) {
    automaticName_ = name; // first: the box reports its change inside the call
    SetItemText(kNameId, name);
}

void XS_FILENEWDLG::onNameChange() {
    const WSTRING name = GetItemText(kNameId);
    isUserNamed_ = !name.IsEmpty() && (isUserNamed_ || name != automaticName_);
    updateControls();
}

void XS_FILENEWDLG::onFolderChange() {
    if (!isUserNamed_)
        setAutomaticName(GetItemText(kFolderId).GetFileName());
    updateControls();
}

void XS_FILENEWDLG::onBrowse() {
    WSTRING folder;
    if (!SelectFolderDialog(this, &folder, GetMessageText(kTextChooseFolder), u"FileNewDlg1"))
        return;
    SetItemText(kFolderId, folder);
    onFolderChange(); // also for the folder that stood there already
}

void XS_FILENEWDLG::updateControls() {
    const bool isNamedByDisk = IsItemChecked(kSubfoldersId);
    EnableItem(kNameId, !isNamedByDisk);
    EnableItem(IDOK, hasText(isNamedByDisk ? kFolderId : kNameId));
}

void XS_FILENEWDLG::onOk() {
    const Subfolders subfolders =
        IsItemChecked(kSubfoldersId) ? Subfolders::With : Subfolders::Without;
    if (hasText(kFolderId)) {
        auto listed = listMediaFiles(this, GetItemText(kFolderId), subfolders);
        if (!listed)
            return;
        groups_ = std::move(*listed);
    }
    if (subfolders == Subfolders::Without) {
        groups_.resize(1);
        groups_[0].name = GetItemText(kNameId);
    }
    accept();
}

} // namespace FILENEWDLG1
