#include "player/media/filenewdlg.h"

#include "base/program.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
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
        setAutomaticName(folder().GetFileName());
    updateControls();
}

void XS_FILENEWDLG::onBrowse() {
    WSTRING folder;
    if (!SelectFolderDialog(this, &folder, GetMessageText(kTextChooseFolder), u"FileNewDlg1"))
        return;
    SetItemText(kFolderId, folder);
    onFolderChange(); // also for the folder that stood there already
}

WSTRING XS_FILENEWDLG::folder() const {
    std::string path = platform::expandHome(platform::toUtf8(GetItemText(kFolderId).view()));
    while (path.size() > 1 && path.ends_with('/')) // as a shell completes it
        path.pop_back();
    return platform::toWide(path);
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
        auto listed = listMediaFiles(this, folder(), subfolders);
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
