// The menu of the tree, with the export and import of lists.
#include "player/feeds/feedlist.h"
#include "player/library/medialist_file.h"
#include "player/media/media_dialog.h"
#include "player/media/mediatreewnd.h"
#include "player/media/top_folders.h"
#include "ui/services/filedialog.h"

namespace MEDIATREEWND1 {
namespace {

enum Text {
    kTextExport = 159013,
    kTextImport,
    kTextPlay,
    kTextNew,
    kTextEdit,
    kTextDelete,
    kTextExportFailed = 159020,
};

struct ListDialog {
    const char16_t *iniSection, *filter, *extension;
    int mode;
};
constexpr char16_t kFeedFilter[] = u"Opml file(*.xml)\0*.xml\0";
// By ImportKind. Ini files have the two spellings of the feeds' section.
constexpr ListDialog kExportDialogs[] = {
    {u"MediaExport", u"Media file(*.zvkl)\0*.zvkl\0", u"zvkl", kFileDialogSave},
    {u"RSS OPLM", kFeedFilter, u"xml", kFileDialogSave}};
constexpr ListDialog kImportDialogs[] = {
    {u"MediaExport", u"Media file(*.wpl,*.zvkl)\0*.wpl;*.zvkl\0", u"wpl", kFileDialogOpen},
    {u"RSS OPML", kFeedFilter, u"xml", kFileDialogOpen}};

bool askForFile(const WndParent& owner, const ListDialog& dialog, WSTRING* path) {
    return ShowFileDialog(owner, path, dialog.iniSection, GetIniFilePath(), dialog.filter,
                          dialog.mode, nullptr, dialog.extension);
}

OwnerCommand ownerCommandOf(int id) {
    return OwnerCommand(int(OwnerCommand::Play) + id - XS_MEDIATREEWND::kPlayId);
}

} // namespace

void XS_MEDIATREEWND::buildMenu() {
    const auto add = [&](Id command, Text text) {
        menuIndexes_[command] = menu_.AddItem(-1, GetMessageText(text), command);
    };
    add(kPlayId, kTextPlay);
    add(kNewId, kTextNew);
    add(kEditId, kTextEdit);
    add(kDeleteId, kTextDelete);
    menu_.AddSeparator();
    add(kExportId, kTextExport);
    add(kImportId, kTextImport);
}

void XS_MEDIATREEWND::onContextMenu() {
    if (popup_ == Popup::None)
        return;
    tree_.SetFocus(); // else the commands would mean the row of the list
    POINT at{GET_X_LPARAM(GetLParam()), GET_Y_LPARAM(GetLParam())};
    if (GetLParam() == -1)
        ClientToScreen(&at, {});
    else
        tree_.SelectAt(at);

    menu_.SetItemEnabled(menuIndexes_[kExportId], exportKind().has_value());
    menu_.SetItemEnabled(menuIndexes_[kImportId], importKind().has_value());
    for (const Id id : {kPlayId, kNewId, kEditId, kDeleteId})
        menu_.SetItemEnabled(menuIndexes_[id], owner_ && owner_->IsCommandEnabled(
                                                             GetControlId(), ownerCommandOf(id)));
    menu_.Track(this, at.x, at.y, true);
}

void XS_MEDIATREEWND::onOwnerCommand() {
    if (owner_)
        owner_->OnCommand(GetControlId(), ownerCommandOf(LOWORD(GetWParam())));
}

std::optional<ImportKind> XS_MEDIATREEWND::exportKind() {
    const int id = GetSelectedItem();
    const SpecialFolder root = rootOf(*database_, id);
    if (root == SpecialFolder::Playlist && database_->GetItemKind(id) == MediaKind::PlaylistFolder)
        return ImportKind::MediaList;
    return root == SpecialFolder::Feeds ? std::optional(ImportKind::FeedList) : std::nullopt;
}

std::optional<ImportKind> XS_MEDIATREEWND::importKind() {
    const int id = GetSelectedItem();
    if (database_->GetSpecialSlot(id) == SpecialFolder::Playlist)
        return ImportKind::MediaList;
    return rootOf(*database_, id) == SpecialFolder::Feeds ? std::optional(ImportKind::FeedList)
                                                          : std::nullopt;
}

void XS_MEDIATREEWND::onExport() {
    const int id = GetSelectedItem();
    const std::optional<ImportKind> kind = exportKind();
    WSTRING path;
    if (!kind || !askForFile(this, kExportDialogs[int(*kind)], &path))
        return;
    const bool isSaved = kind == ImportKind::MediaList ? WriteMediaListFile(path, id, *database_)
                                                       : WriteFeedListFile(path, id, database_);
    if (!isSaved)
        showNotice(this, GetMessageText(kTextExportFailed));
}

void XS_MEDIATREEWND::onImport() {
    const std::optional<ImportKind> kind = importKind();
    WSTRING path;
    if (owner_ && kind && askForFile(this, kImportDialogs[int(*kind)], &path))
        owner_->OnImport(GetControlId(), *kind, path);
}

} // namespace MEDIATREEWND1
