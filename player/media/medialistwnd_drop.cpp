// Reordering the list by a drop, whether the desktop brings it or another list's messages do.
#include "player/media/media_drag.h"
#include "player/media/medialistwnd.h"
#include "player/media/top_folders.h"

namespace MEDIALISTWND1 {
namespace {

constexpr int kScrollMs = 200;

const MEDIA_DRAG_RECORD& recordAt(LPARAM address) {
    static const MEDIA_DRAG_RECORD kNone;
    return address ? *reinterpret_cast<const MEDIA_DRAG_RECORD*>(address) : kNone;
}

std::optional<int> itemOf(const MEDIA_DRAG_RECORD& record) {
    if (record.kind != MEDIA_DRAG_RECORD::kMediaItem || !record.payload)
        return {};
    return record.payload->item;
}

} // namespace

bool XS_MEDIALISTWND::isOrderedByUser() {
    const SpecialFolder root = rootOf(*database_, folder_);
    return mode_ == Mode::Folder &&
           (root == SpecialFolder::Feeds || root == SpecialFolder::Playlist);
}

bool XS_MEDIALISTWND::CanReorder(int id) {
    return isOrderedByUser() && database_->GetParent(id) == folder_;
}

int XS_MEDIALISTWND::rowToDrag() {
    const auto* notice = reinterpret_cast<const NMLISTVIEW*>(GetLParam());
    const bool begins = notice->hdr.idFrom == kListId && notice->hdr.code == LVN_BEGINDRAG;
    return begins && isOrderedByUser() ? notice->iItem : kNoRow;
}

int XS_MEDIALISTWND::insertIndexAt(POINT screen) const {
    POINT client;
    list_.ScreenToClient(&client, screen);
    return list_.GetInsertIndexAt(client);
}

bool XS_MEDIALISTWND::showDropPlace(std::optional<int> id, POINT screen) {
    if (!std::exchange(isScrolling_, true))
        SetTimer(GetHwnd(), kScrollTimer, kScrollMs);
    const int row = id && CanReorder(*id) ? insertIndexAt(screen) : kNoRow;
    list_.SetInsertMark(row);
    return row != kNoRow;
}

void XS_MEDIALISTWND::endDrag() {
    KillTimer(GetHwnd(), kScrollTimer);
    isScrolling_ = false;
    draggedItem_.reset();
    list_.SetInsertMark(kNoRow);
}

void XS_MEDIALISTWND::reorder(std::optional<int> id, POINT screen) {
    endDrag();
    const int to = insertIndexAt(screen);
    int from = kNoRow;
    if (!id || !CanReorder(*id) || to == kNoRow || !database_->GetChildIndex(*id, nullptr, &from))
        return;
    {
        DATACTRL2::ChangeBatch batch(*database_, kChangeItemsEdited);
        database_->MoveChild(folder_, from, to);
    }
    list_.Select(from < to ? to - 1 : to);
}

int XS_MEDIALISTWND::OnDragEnter(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x,
                                 int y, uint32_t* effect) {
    draggedItem_ = draggedItem(data);
    return OnDragOver(keyState, x, y, effect);
}

int XS_MEDIALISTWND::OnDragOver(uint32_t, int x, int y, uint32_t* effect) {
    *effect = showDropPlace(draggedItem_, {x, y}) ? DROPEFFECT_MOVE : DROPEFFECT_NONE;
    return 0;
}

int XS_MEDIALISTWND::OnDragLeave() {
    endDrag();
    return 0;
}

int XS_MEDIALISTWND::OnDrop(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t, int x, int y,
                            uint32_t*) {
    reorder(draggedItem(data), {x, y});
    return 0;
}

bool XS_MEDIALISTWND::OnDragOver(int, LPARAM record) {
    return showDropPlace(itemOf(recordAt(record)), recordAt(record).at);
}

void XS_MEDIALISTWND::OnDrop(int, LPARAM record) {
    reorder(itemOf(recordAt(record)), recordAt(record).at);
}

} // namespace MEDIALISTWND1
