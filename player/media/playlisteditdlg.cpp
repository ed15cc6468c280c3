#include "player/media/playlisteditdlg.h"

#include "player/paths/limits.h"

namespace PLAYLISTEDITDLG1 {
namespace {
constexpr int kTextNoName = 170000;
} // namespace

using MEDIALISTWND1::XS_MEDIALISTWND;

XS_PLAYLISTEDITDLG::XS_PLAYLISTEDITDLG() : BrowserDialog(u"IDD_PLAYLISTEDITDLG1", kFoldersId) {
    AddCommandCallback(kNameId, EN_CHANGE, &XS_PLAYLISTEDITDLG::updateButtons);
    for (const Control button : {kAddId, kRemoveId, kUpId, kDownId})
        AddCommandCallback(button, BN_CLICKED, &XS_PLAYLISTEDITDLG::onButton);
}

void XS_PLAYLISTEDITDLG::Init(DATACTRL2::DataCtrlHandle& database, const char16_t* name,
                              const INT_LIST& items) {
    SetMediaDatabase(database);
    name_ = name;
    list_.SetItemList(items);
}

void XS_PLAYLISTEDITDLG::onInit() {
    createBrowser(u"PlaylistEditDlg1", {5, 20, 125, 120}, {5, 40, 125, 125}, kNameId);
    list_.Init(GetInstance(), XS_MEDIALISTWND::Mode::List, this, database_,
               XS_MEDIALISTWND::ShowSelection::Always);
    createAt(list_, 0, 0, {135, 40, 125, 125}, kListId, kAddId);
    offerText(kNameId, name_);
    updateButtons();
}

bool XS_PLAYLISTEDITDLG::canAdd() {
    const MediaKind kind = pickedKind();
    // Radio goes in as a whole list: a single station cannot be saved with the way to it.
    const bool fits =
        isFolderKind(kind) ? kind == MediaKind::RadioFolder : kind != MediaKind::Radio;
    return fits && list_.GetListCount() < GetMaxPlaylistItems();
}

void XS_PLAYLISTEDITDLG::updateButtons() {
    EnableItem(kAddId, canAdd());
    EnableItem(kRemoveId, list_.HasListSelection());
    EnableItem(kUpId, list_.CanMoveUp());
    EnableItem(kDownId, list_.CanMoveDown());
    EnableItem(IDOK, hasText(kNameId));
}

void XS_PLAYLISTEDITDLG::onButton() {
    const int button = LOWORD(GetWParam());
    if (button == kAddId && canAdd())
        list_.AppendItem(pickedItem());
    else if (button == kRemoveId)
        list_.RemoveSelected();
    else if (button == kUpId)
        list_.MoveSelectedUp();
    else if (button == kDownId)
        list_.MoveSelectedDown();
    updateButtons();
}

void XS_PLAYLISTEDITDLG::onOk() {
    name_ = GetItemText(kNameId);
    if (requireText(kNameId, kTextNoName))
        accept();
}

} // namespace PLAYLISTEDITDLG1
