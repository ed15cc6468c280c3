#include "player/media/medialistwnd.h"

#include "platform/window/accessible.h"
#include "player/media/top_folders.h"
#include "player/radio/address.h"

#include <cstdio>

namespace MEDIALISTWND1 {
namespace {

enum Text {
    kTextTitleColumn = 160000,
    kTextTimeColumn,
    kTextKindColumn,
    kTextFace,
    kTextLoading = 160005,
    kTextFailed,
    kTextName = 160016,
};
enum Column { kTitleColumn, kTimeColumn, kKindColumn };
constexpr int kTimeWidth = 44, kKindWidth = 50, kNarrowestTitle = 110;
constexpr int kFrameWidth = 4, kScrollBarWidth = 14;
constexpr int kMeasurePollMs = 50, kDiscPollMs = 500;

/// By MediaKind. A file says its extension in place of a text.
constexpr struct {
    ListIcon icon;
    int text;
} kKinds[] = {
    {kListIconRadioFolder, 160007}, {kListIconFolder, 160014},
    {kListIconFolder, 160013},      {kListIconFile, 0},
    {kListIconStation, 160007},     {kListIconSpeechText, 160009},
    {kListIconMotion, 160010},      {kListIconTrack, 160011},
    {kListIconPlaylist, 160012},    {kListIconFeed, 160015},
};

const KOVAMEDIA2::FILE_MEDIA* fileOf(const ITEMTREE& items, int id) {
    const KOVAMEDIA2::MEDIA* media = items.peekItemMedia(id);
    return media ? media->as<KOVAMEDIA2::FILE_MEDIA>() : nullptr;
}

ListIcon iconOf(const ITEMTREE& items, int id) {
    const MediaKind kind = items.GetItemKind(id);
    if (items.GetItemDuration(id, nullptr) == DurationState::Failed)
        return kListIconUnavailable;
    if (kind == MediaKind::SystemFolder && rootOf(items, id) == SpecialFolder::Motion)
        return kListIconMotionGroup;
    return kKinds[int(kind)].icon;
}

WSTRING kindText(const ITEMTREE& items, int id) {
    if (const auto* file = fileOf(items, id))
        return file->GetPath().GetExtension().ToUpper();
    return GetMessageText(kKinds[int(items.GetItemKind(id))].text);
}

WSTRING timeText(double milliseconds) {
    const int seconds = int(milliseconds / 1000);
    char text[32];
    std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
    return WSTRING::ConstructFromAnsi(text);
}

bool belongsToTree(const ITEMTREE& items, int id) {
    if (items.GetItemKind(id) != MediaKind::SystemFolder)
        return false;
    switch (rootOf(items, id)) {
    case SpecialFolder::Artist:
    case SpecialFolder::Album:
    case SpecialFolder::MyLibrary:
    case SpecialFolder::Radio:
    case SpecialFolder::Playlist:
        return true;
    case SpecialFolder::Feeds:
    case SpecialFolder::Motion:
        return items.GetParent(id) == kNoItem;
    default:
        return false;
    }
}

} // namespace

XS_MEDIALISTWND::XS_MEDIALISTWND() {
    AddCallback(WM_CREATE, &XS_MEDIALISTWND::onCreate);
    AddCallback(WM_DESTROY, &XS_MEDIALISTWND::onDestroy);
    AddCallback(WM_SIZE, &XS_MEDIALISTWND::onSize);
    AddCallback(WM_SETFOCUS, &XS_MEDIALISTWND::onFocus);
    AddCallback(WM_TIMER, &XS_MEDIALISTWND::onTimer);
    AddCallback(WM_NOTIFY, &XS_MEDIALISTWND::onNotify);
    AddCallback(WM_DRAWITEM, &XS_MEDIALISTWND::onDrawItem);
    AddCommandCallback(kListId, kListDoubleClick, &XS_MEDIALISTWND::reportDoubleClick);
    AddCommandCallback(kListId, kListFocus, &XS_MEDIALISTWND::reportChange);
    AddCommandCallback(kListId, kListFocusLost, &XS_MEDIALISTWND::reportChange);
    list_.SetPlayingColors(RGB(210, 230, 240), RGB(0, 0, 140));
    list_.SetInsertMarkColor(RGB(200, 200, 200));
}

void XS_MEDIALISTWND::Init(HINSTANCE instance, Mode mode, INTERFACECTRL* owner,
                           DATACTRL2::DataCtrlHandle& database, ShowSelection showSelection) {
    mode_ = mode;
    owner_ = owner;
    showSelection_ = showSelection;
    database_.Attach(database);
    database_.Register([](int kind, void* self, int,
                          int) { static_cast<XS_MEDIALISTWND*>(self)->OnDataChanged(kind); },
                       this);

    FONTOBJ_fontsys1 font;
    font.SetFaceName(GetMessageText(kTextFace));
    list_.SetFont(font);
    list_.SetDropInterface(this);
    list_.RegisterClass(instance, true, kListIconCount);
    addIcons(list_, "MEDIALISTWND1", kListIconCount);
    RegisterClass(instance, u"MediaListWnd1");
}

void XS_MEDIALISTWND::onCreate() {
    Register(this);
    list_.CreateWnd(WS_EX_CLIENTEDGE,
                    WS_CHILD | WS_VISIBLE | WS_VSCROLL | LVS_REPORT | LVS_SINGLESEL |
                        (showSelection_ == ShowSelection::Always ? LVS_SHOWSELALWAYS : 0),
                    0, 0, 0, 0, this, kListId);
    SetAccessible(list_.GetHwnd(), {.text = GetMessageText(kTextName).GetText()});
    list_.InsertColumn(GetMessageText(kTextTitleColumn), kTitleColumn, kNarrowestTitle);
    list_.InsertColumn(GetMessageText(kTextTimeColumn), kTimeColumn, kTimeWidth);
    list_.InsertColumn(GetMessageText(kTextKindColumn), kKindColumn, kKindWidth);
    Refresh();
}

void XS_MEDIALISTWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    list_.Move(0, 0, size.cx, size.cy);
    fitTitleColumn();
}

/// It takes what the other columns leave; in a narrow pane the kind lies beyond the edge. A width
/// that the user has dragged stays until the room changes.
void XS_MEDIALISTWND::fitTitleColumn() {
    SIZE size;
    GetClientSize(&size);
    const HWND list = list_.GetHwnd();
    const bool scrolls = list_.GetItemCount() > SendMessage(list, LVM_GETCOUNTPERPAGE, 0, 0);
    int width = size.cx - kFrameWidth - (scrolls ? kScrollBarWidth : 0) - kTimeWidth;
    if (width - kKindWidth >= kNarrowestTitle)
        width -= kKindWidth;
    if (std::exchange(fittedWidth_, width) != width)
        SendMessage(list, LVM_SETCOLUMNWIDTH, kTitleColumn, std::max(width, kNarrowestTitle));
}

void XS_MEDIALISTWND::onTimer() {
    switch (GetWParam()) {
    case kMeasureTimer:
        return takeMeasuredTime();
    case kDiscTimer:
        return watchDisc();
    case kScrollTimer:
        return list_.AutoScroll();
    }
}

void XS_MEDIALISTWND::onNotify() {
    const auto* notice = reinterpret_cast<const NMHDR*>(GetLParam());
    if (notice->idFrom == kListId && notice->code == LVN_ITEMCHANGED)
        reportChange();
}

void XS_MEDIALISTWND::onDrawItem() {
    SetResult(list_.DrawItem(GetWParam(), reinterpret_cast<const DRAWITEMSTRUCT*>(GetLParam())));
}

void XS_MEDIALISTWND::reportChange() {
    if (owner_)
        owner_->OnListChange(GetControlId());
}

void XS_MEDIALISTWND::reportDoubleClick() {
    if (owner_)
        owner_->OnItemDoubleClick(GetControlId());
}

void XS_MEDIALISTWND::OnDataChanged(int kind) {
    if (kind == kChangeCursorMoved || kind == kChangeCursorReleased)
        return UpdatePlayingMarker();
    if (kind != kChangeRadioFilled && (kind < kChangeDisc || kind > kChangeItemsEdited))
        return;
    // At once: the next item that is added gets a free id.
    std::erase_if(ids_, [&](int id) { return !database_->IsValidItem(id); });
    Refresh();
    reportChange(); // the chosen row may show another item now
}

// --- rows --------------------------------------------------------------------------------------

const INT_LIST& XS_MEDIALISTWND::shownItems() {
    static const INT_LIST kNone;
    return mode_ == Mode::List  ? ids_
           : folder_ == kNoItem ? kNone
                                : database_->GetChildren(folder_);
}

int XS_MEDIALISTWND::GetSelectedItem() {
    const size_t row = size_t(list_.GetSelectedIndex());
    return row < shownItems().size() ? shownItems()[row] : kNoItem;
}

void XS_MEDIALISTWND::SetFolder(int id) {
    const int folder = belongsToTree(*database_, id) ? kNoItem : id;
    if (std::exchange(folder_, folder) == folder)
        return;
    hadDisc_.reset();
    list_.Select(kNoRow);
    Refresh();
    list_.EnsureVisible(0);
}

/// Rows are rewritten in place, so that the selection and the scroll position stay.
void XS_MEDIALISTWND::Refresh() {
    if (!IsCreated())
        return;
    times_.Clear();
    unmeasuredRows_ = 0;
    FillState state = FillState::Filled;
    database_->GetChildCount(folder_, &state, true);
    if (state == FillState::Filled) {
        const INT_LIST ids = shownItems();
        for (size_t row = 0; row < ids.size(); ++row)
            showRow(int(row), ids[row]);
        for (int row = list_.GetItemCount() - 1; row >= int(ids.size()); --row)
            list_.DeleteItem(row);
    } else {
        const bool hasFailed = state == FillState::Failed;
        list_.DeleteAllItems();
        list_.AppendItemWithImage(GetMessageText(hasFailed ? kTextFailed : kTextLoading),
                                  hasFailed ? kListIconFailed : kListIconLoading);
    }
    fitTitleColumn();
    UpdatePlayingMarker();

    if (unmeasuredRows_ > 0)
        SetTimer(GetHwnd(), kMeasureTimer, kMeasurePollMs);
    if (database_->IsCdDriveFolder(database_->GetTopItem(folder_)))
        SetTimer(GetHwnd(), kDiscTimer, kDiscPollMs);
    else
        KillTimer(GetHwnd(), kDiscTimer);
}

void XS_MEDIALISTWND::showRow(int row, int id) {
    const ITEMTREE& items = *database_;
    if (row < list_.GetItemCount())
        list_.SetItemTextImage(items.GetItemTitle(id), row, iconOf(items, id));
    else
        list_.AppendItemWithImage(items.GetItemTitle(id), iconOf(items, id));
    list_.SetItemText(kindText(items, id), kKindColumn, row);
    showTime(row, id);
}

void XS_MEDIALISTWND::showTime(int row, int id) {
    double milliseconds = 0;
    const DurationState state = database_->GetItemDuration(id, &milliseconds);
    const auto* file = fileOf(*database_, id);
    WSTRING text;
    // No server is called for a look at a list.
    if (state == DurationState::NotMeasured && file && !qzasxparse::isUrl(file->GetPath().view())) {
        times_.Add(file->GetPath(), row);
        ++unmeasuredRows_;
    } else {
        text = state == DurationState::Known ? timeText(milliseconds) : u"---";
    }
    list_.SetItemText(text, kTimeColumn, row);
}

void XS_MEDIALISTWND::takeMeasuredTime() {
    int row = 0;
    double milliseconds = 0;
    bool isMeasured = false;
    if (unmeasuredRows_ == 0)
        KillTimer(GetHwnd(), kMeasureTimer);
    if (!times_.Poll(&row, &milliseconds, &isMeasured))
        return;
    --unmeasuredRows_;
    if (int(shownItems().size()) != list_.GetItemCount() || row >= list_.GetItemCount())
        return;
    const int id = shownItems()[size_t(row)];
    DATACTRL2::ChangeBatch batch(*database_, kChangeDuration);
    database_->SetItemDuration(id, isMeasured ? DurationState::Known : DurationState::Failed,
                               milliseconds);
    showRow(row, id);
}

/// On the row that is the playing item, or holds it.
void XS_MEDIALISTWND::UpdatePlayingMarker() {
    const int playing = database_->GetCurrentPlayItem();
    int marked = kNoRow;
    for (const int id : {database_->GetParent(playing), playing})
        if (int parent = kNoItem, row = kNoRow;
            folder_ != kNoItem && database_->GetChildIndex(id, &parent, &row) && parent == folder_)
            marked = row;
    list_.SetPlayingIndex(marked);
}

void XS_MEDIALISTWND::watchDisc() {
    const int drive = database_->GetCdDriveOfFolder(database_->GetTopItem(folder_));
    if (drive == -1 || database_->GetFillState(database_->GetTopItem(folder_)) != FillState::Filled)
        return;
    const bool hasDisc = database_->RefreshCdDrive(drive);
    // A disc of data gives no rows, and is read only once all the same.
    if (std::exchange(hadDisc_, hasDisc) == hasDisc || hasDisc == (list_.GetItemCount() > 0))
        return;
    database_->UpdateCdDrive(drive);
}

// --- the owner's own list ----------------------------------------------------------------------

void XS_MEDIALISTWND::SetItemList(const INT_LIST& ids) {
    ids_ = ids;
    Refresh();
}

void XS_MEDIALISTWND::AppendItem(int id) {
    ids_.push_back(id);
    Refresh();
    list_.EnsureVisible(GetListCount() - 1);
}

int XS_MEDIALISTWND::GetSelectedListIndex() const {
    const int row = list_.GetSelectedIndex();
    return row < GetListCount() ? row : kNoRow;
}

void XS_MEDIALISTWND::RemoveSelected() {
    if (!HasListSelection())
        return;
    ids_.erase(ids_.begin() + GetSelectedListIndex());
    Refresh();
}

bool XS_MEDIALISTWND::CanMoveDown() const {
    return HasListSelection() && GetSelectedListIndex() + 1 < GetListCount();
}

void XS_MEDIALISTWND::MoveSelectedUp() {
    if (CanMoveUp())
        swapSelectedWith(GetSelectedListIndex() - 1);
}

void XS_MEDIALISTWND::MoveSelectedDown() {
    if (CanMoveDown())
        swapSelectedWith(GetSelectedListIndex() + 1);
}

void XS_MEDIALISTWND::swapSelectedWith(int row) {
    std::swap(ids_[size_t(GetSelectedListIndex())], ids_[size_t(row)]);
    list_.Select(row);
    list_.EnsureVisible(row);
    Refresh();
}

} // namespace MEDIALISTWND1
