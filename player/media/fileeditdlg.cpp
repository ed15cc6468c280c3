#include "player/media/fileeditdlg.h"

#include "base/program.h"
#include "player/paths/limits.h"
#include "ui/services/filedialog.h"

namespace FILEEDITDLG1 {
namespace {

enum Text {
    kTextChooseFolder = 172000,
    kTextNoName = 172001,
    kTextTitleColumn = 172003,
    kTextPathColumn = 172004,
    kTextNewCaption = 172005,
    kTextEditCaption = 172006,
    kTextTooManyFiles = 172007,
};
enum Column { kTitleColumn, kPathColumn };
constexpr char16_t kIniSection[] = u"FileEditDlg1";

} // namespace

XS_FILEEDITDLG::XS_FILEEDITDLG() : MediaDialog(u"IDD_FILEEDITDLG1") {
    AddCommandCallback(kAddFileId, BN_CLICKED, &XS_FILEEDITDLG::onAddFile);
    AddCommandCallback(kAddFolderId, BN_CLICKED, &XS_FILEEDITDLG::onAddFolder);
    AddCommandCallback(kRemoveId, BN_CLICKED, &XS_FILEEDITDLG::onRemove);
}

void XS_FILEEDITDLG::SetFolder(Caption caption, const char16_t* name) {
    caption_ = caption;
    folder_.name = name;
}

void XS_FILEEDITDLG::AddFile(const char16_t* title, const char16_t* path) {
    folder_.files.push_back({path, title});
}

void XS_FILEEDITDLG::onInit() {
    SetWindowText(GetHwnd(),
                  GetMessageText(caption_ == Caption::New ? kTextNewCaption : kTextEditCaption));
    offerText(kNameId, folder_.name);
    list_.RegisterClass(GetInstance(), true);
    list_.AddIcon(GetLanguageModule(), u"ICON_0_FILEEDITDLG1");
    createAt(list_, WS_EX_CLIENTEDGE, LVS_SHOWSELALWAYS, {5, 25, 230, 165}, kFilesId, kNameId);
    list_.InsertColumn(GetMessageText(kTextTitleColumn), kTitleColumn, 100);
    list_.InsertColumn(GetMessageText(kTextPathColumn), kPathColumn, 300);
    for (const FILE_ENTRY& file : folder_.files)
        appendRow(file);
}

void XS_FILEEDITDLG::appendRow(const FILE_ENTRY& file) {
    list_.SetItemText(file.path, kPathColumn, list_.AppendItemWithImage(file.title, 0));
}

void XS_FILEEDITDLG::onAddFile() {
    WSTRING path;
    if (ShowFileDialog(this, &path, kIniSection, GetIniFilePath(), GetMediaFileFilter(),
                       kFileDialogOpen))
        appendRow({path, path.GetFileName().RemoveExtension()});
}

void XS_FILEEDITDLG::onAddFolder() {
    WSTRING folder;
    if (!SelectFolderDialog(this, &folder, GetMessageText(kTextChooseFolder), kIniSection))
        return;
    if (const auto groups = listMediaFiles(this, folder, Subfolders::With))
        for (const FILE_GROUP& group : *groups)
            for (const FILE_ENTRY& file : group.files)
                appendRow(file);
}

void XS_FILEEDITDLG::onRemove() {
    const INT_LIST rows = list_.GetSelectedItems();
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        list_.DeleteItem(*row);
}

void XS_FILEEDITDLG::onOk() {
    if (!requireText(kNameId, kTextNoName))
        return;
    if (list_.GetItemCount() > GetMaxFileItems())
        return showNotice(this, GetLimitText(kTextTooManyFiles, GetMaxFileItems()));
    folder_ = {.name = GetItemText(kNameId)};
    for (int row = 0; row < list_.GetItemCount(); ++row)
        AddFile(list_.GetItemText(kTitleColumn, row), list_.GetItemText(kPathColumn, row));
    accept();
}

} // namespace FILEEDITDLG1
