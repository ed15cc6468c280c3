#include "player/media/playlisteditdlg.h"

#include "player/paths/limits.h"

namespace PLAYLISTEDITDLG1 {
namespace {
constexpr int kTextNoName = 170000;
} // namespace

using MEDIALISTWND1::XS_MEDIALISTWND;

XS_PLAYLISTEDITDLG::XS_PLAYLISTEDITDLG() : BrowserDialog(u"IDD_PLAYLISTEDITDLG1", FOLDERS) {
    AddCommandCallback(NAME, EN_CHANGE, &XS_PLAYLISTEDITDLG::updateButtons);
    for (const Control button : {ADD, REMOVE, UP, DOWN})
        AddCommandCallback(button, BN_CLICKED, &XS_PLAYLISTEDITDLG::onButton);
}

void XS_PLAYLISTEDITDLG::Init(DATACTRL2::DATACTRL_HANDLE& database, const char16_t* name,
                              const INT_LIST& items) {
    SetMediaDatabase(database);
    name_ = name;
    list_.SetItemList(items);
}

void XS_PLAYLISTEDITDLG::onInit() {
    createBrowser(u"PlaylistEditDlg1", {5, 20, 125, 120}, {5, 40, 125, 125}, NAME);
    list_.Init(GetInstance(), XS_MEDIALISTWND::Mode::List, this, database_,
               XS_MEDIALISTWND::ShowSelection::Always);
    createAt(list_, 0, 0, {135, 40, 125, 125}, LIST, ADD);
    offerText(NAME, name_);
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
    EnableItem(ADD, canAdd());
    EnableItem(REMOVE, list_.HasListSelection());
    EnableItem(UP, list_.CanMoveUp());
    EnableItem(DOWN, list_.CanMoveDown());
    EnableItem(IDOK, hasText(NAME));
}

void XS_PLAYLISTEDITDLG::onButton() {
    const int button = LOWORD(GetWParam());
    if (button == ADD && canAdd())
        list_.AppendItem(pickedItem());
    else if (button == REMOVE)
        list_.RemoveSelected();
    else if (button == UP)
        list_.MoveSelectedUp();
    else if (button == DOWN)
        list_.MoveSelectedDown();
    updateButtons();
}

void XS_PLAYLISTEDITDLG::onOk() {
    name_ = GetItemText(NAME);
    if (requireText(NAME, kTextNoName))
        accept();
}

} // namespace PLAYLISTEDITDLG1
