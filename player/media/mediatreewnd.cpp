#include "player/media/mediatreewnd.h"

#include "platform/window/accessible.h"
#include "player/media/top_folders.h"
#include "player/media/tree_state.h"

namespace MEDIATREEWND1 {
namespace {
enum Text { kTextFace = 159000, kTextLibrary, kTextLoading = 159010, kTextFailed };
} // namespace

XS_MEDIATREEWND::XS_MEDIATREEWND() {
    AddCallback(WM_CREATE, &XS_MEDIATREEWND::onCreate);
    AddCallback(WM_DESTROY, &XS_MEDIATREEWND::onDestroy);
    AddCallback(WM_SIZE, &XS_MEDIATREEWND::onSize);
    AddCallback(WM_SETFOCUS, &XS_MEDIATREEWND::onFocus);
    AddCallback(WM_NOTIFY, &XS_MEDIATREEWND::onNotify);
    AddCallback(WM_CONTEXTMENU, &XS_MEDIATREEWND::onContextMenu);
    AddCallback(WM_TIMER, &XS_MEDIATREEWND::onScrollTimer);
    AddCommandCallback(kExportId, kAnyCode, &XS_MEDIATREEWND::onExport);
    AddCommandCallback(kImportId, kAnyCode, &XS_MEDIATREEWND::onImport);
    for (const Id command : {kPlayId, kNewId, kEditId, kDeleteId})
        AddCommandCallback(command, kAnyCode, &XS_MEDIATREEWND::onOwnerCommand);
}

void XS_MEDIATREEWND::Setup(HINSTANCE instance, Mode mode, INTERFACECTRL* owner,
                            DATACTRL2::DataCtrlHandle& database, Popup popup) {
    mode_ = mode;
    owner_ = owner;
    popup_ = popup;
    database_.Attach(database);
    database_.Register([](int kind, void* self, int,
                          int) { static_cast<XS_MEDIATREEWND*>(self)->OnDataChanged(kind); },
                       this);
    if (popup == Popup::Menu)
        buildMenu();

    FONTOBJ_fontsys1 font;
    font.SetFaceName(GetMessageText(kTextFace));
    tree_.SetFont(font);
    tree_.RegisterClass(instance);
    tree_.CreateImageList(16, 16);
    addIcons(tree_, "MEDIATREEWND1", kTreeIconCount);
    RegisterClass(instance, u"MediaTreeWnd1");
}

void XS_MEDIATREEWND::onCreate() {
    Register(this);
    tree_.Create(WS_EX_CLIENTEDGE,
                 WS_CHILD | WS_VISIBLE | TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS, 0, 0,
                 0, 0, this, kTreeId);
    SetAccessible(tree_.GetHwnd(), {.text = GetMessageText(kTextLibrary).GetText()});
    topNodes_.clear();
    if (mode_ == Mode::Browser) {
        topNodes_.push_back(TVI_ROOT);
    } else {
        const HTREEITEM library =
            tree_.InsertItem(TVI_ROOT, kNoItem, GetMessageText(kTextLibrary), kTreeIconLibrary,
                             chosenIcon(kTreeIconLibrary), true);
        for (const TopFolder& folder : topFoldersOf(*database_))
            topNodes_.push_back(tree_.InsertItem(folder.isInLibrary ? library : TVI_ROOT, folder.id,
                                                 folder.text, folder.icon, chosenIcon(folder.icon),
                                                 false));
    }
    Refresh();
}

void XS_MEDIATREEWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    tree_.Move(0, 0, size.cx, size.cy);
}

void XS_MEDIATREEWND::onNotify() {
    const auto* notice = reinterpret_cast<const NMTREEVIEW*>(GetLParam());
    // A node that a refresh deletes takes the selection elsewhere; the owner hears of it at the
    // end.
    if (notice->hdr.idFrom != kTreeId || isRefreshing_)
        return;
    if (notice->hdr.code == TVN_SELCHANGED) {
        readDrive(notice->itemNew.hItem);
        retryChosenFolder();
        if (owner_)
            owner_->OnSelectionChange(GetControlId());
    } else if (notice->hdr.code == NM_SETFOCUS && owner_) {
        owner_->OnTreeFocus(GetControlId());
    } else if (notice->hdr.code == NM_CLICK) {
        retryChosenFolder();
    } else if (notice->hdr.code == TVN_ITEMEXPANDING && !readDrive(notice->itemNew.hItem)) {
        Fill(notice->itemNew.hItem);
    }
}

bool XS_MEDIATREEWND::readDrive(HTREEITEM node) {
    const int drive = database_->GetCdDriveOfFolder(itemOf(node));
    if (drive == -1)
        return false;
    database_->UpdateCdDrive(drive);
    return true;
}

void XS_MEDIATREEWND::retryChosenFolder() {
    if (database_->GetFillState(GetSelectedItem()) != FillState::Failed)
        return;
    DATACTRL2::ChangeBatch batch(*database_, kChangeRadioFilled);
    database_->RetryFill(GetSelectedItem());
}

void XS_MEDIATREEWND::OnDataChanged(int kind) {
    if (kind == kChangeRadioFilled || (kind >= kChangeDisc && kind <= kChangeItemsEdited))
        Refresh();
}

void XS_MEDIATREEWND::SetRootItem(int id) {
    // Else what was open and chosen below the old root would pass to other items.
    if (std::exchange(rootItem_, id) != id && mode_ == Mode::Browser)
        tree_.DeleteAllItems();
    Refresh();
}

void XS_MEDIATREEWND::Refresh() {
    if (!IsCreated())
        return;
    isRefreshing_ = true;
    for (const HTREEITEM node : topNodes_)
        Fill(node);
    isRefreshing_ = false;
    if (owner_)
        owner_->OnSelectionChange(kTreeId);
}

/// Closed nodes below it wait until they are opened.
void XS_MEDIATREEWND::Fill(HTREEITEM node) {
    const int id = node == TVI_ROOT ? rootItem_ : itemOf(node);
    if (id == kNoItem)
        return;
    fillChildren(node, id);
    if (node != TVI_ROOT)
        tree_.SetHasChildren(node, hasButton(id));
    for (HTREEITEM child = tree_.GetChild(node, 0); child; child = tree_.GetNextSibling(child))
        if (tree_.IsExpanded(child))
            Fill(child);
}

/// Nodes are rewritten in place, so that what is open and chosen stays.
void XS_MEDIATREEWND::fillChildren(HTREEITEM node, int id) {
    HTREEITEM next = tree_.GetChild(node, 0);
    const auto show = [&](int item, const WSTRING& text, TreeIcon icon) {
        if (!next) {
            tree_.InsertItem(node, item, text, icon, chosenIcon(icon), hasButton(item));
            return;
        }
        tree_.UpdateItem(next, item, text, icon, chosenIcon(icon), hasButton(item));
        next = tree_.GetNextSibling(next);
    };

    FillState state = FillState::Filled;
    database_->GetChildCount(id, &state, true);
    if (state == FillState::Failed)
        show(kNoItem, GetMessageText(kTextFailed), kTreeIconFailed);
    else if (state != FillState::Filled)
        show(kNoItem, GetMessageText(kTextLoading), kTreeIconLoading);
    else
        for (const int child : database_->GetChildren(id))
            show(child, database_->GetItemTitle(child), iconOf(child));

    ARRAY<HTREEITEM> surplus;
    for (; next; next = tree_.GetNextSibling(next))
        surplus.push_back(next);
    for (; !surplus.empty(); surplus.pop_back())
        tree_.DeleteItem(surplus.back());
}

bool XS_MEDIATREEWND::hasButton(int id) {
    const ITEMTREE& items = *database_;
    const INT_LIST& children = items.GetChildren(id);
    if (id == kNoItem)
        return false;
    if (mode_ == Mode::Browser)
        return !children.empty() || items.GetFillState(id) != FillState::Filled;
    return !children.empty() && items.GetItemKind(id) != MediaKind::PlaylistFolder &&
           std::ranges::all_of(children,
                               [&](int child) { return isFolderKind(items.GetItemKind(child)); });
}

TreeIcon XS_MEDIATREEWND::iconOf(int id) {
    switch (database_->GetItemKind(id)) {
    case MediaKind::RadioFolder:
        return kTreeIconRadioFolder;
    case MediaKind::FileFolder:
        return kTreeIconFolder;
    case MediaKind::File:
        return kTreeIconFile;
    case MediaKind::Radio:
        return kTreeIconStation;
    case MediaKind::Tts:
        return kTreeIconSpeechText;
    case MediaKind::Motion:
        return kTreeIconMotion;
    case MediaKind::Cd:
        return kTreeIconTrack;
    case MediaKind::PlaylistFolder:
        return kTreeIconPlaylist;
    case MediaKind::Rss:
        return kTreeIconFeed;
    case MediaKind::SystemFolder:
        break;
    }
    switch (rootOf(*database_, id)) {
    case SpecialFolder::Artist:
    case SpecialFolder::Album:
    case SpecialFolder::MyVoice:
        return kTreeIconCollection;
    case SpecialFolder::Motion:
        return kTreeIconMotionGroup;
    default:
        return kTreeIconFolder;
    }
}

HTREEITEM XS_MEDIATREEWND::findNode(HTREEITEM below, int id) const {
    for (HTREEITEM node = tree_.GetChild(below, 0); node; node = tree_.GetNextSibling(node))
        if (const HTREEITEM found = itemOf(node) == id ? node : findNode(node, id))
            return found;
    return 0;
}

void XS_MEDIATREEWND::ExpandToItem(int id) {
    for (HTREEITEM node = findNode(TVI_ROOT, id); node; node = tree_.GetParent(node))
        tree_.Expand(node);
}

bool XS_MEDIATREEWND::SaveState(FILEWRITER& writer) const {
    return TreeState::of(tree_).Write(writer);
}

bool XS_MEDIATREEWND::LoadState(FILEREADER& reader) {
    TreeState state;
    if (!state.Read(reader))
        return false;
    state.applyTo(tree_);
    return true;
}

} // namespace MEDIATREEWND1
