// The categories of feeds take what is dropped on them: a feed of the list, or an address.
#include "player/media/media_drag.h"
#include "player/media/mediatreewnd.h"
#include "player/media/top_folders.h"

namespace MEDIATREEWND1 {
namespace {
constexpr int kScrollTimer = 1, kScrollMs = 200;
constexpr int kScrollMargin = 20; ///< pixels
} // namespace

int XS_MEDIATREEWND::OnDragEnter(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x,
                                 int y, uint32_t* effect) {
    drag_ = {draggedItem(data), data.text};
    SetTimer(GetHwnd(), kScrollTimer, kScrollMs);
    return OnDragOver(keyState, x, y, effect);
}

int XS_MEDIATREEWND::OnDragOver(uint32_t, int x, int y, uint32_t* effect) {
    tree_.ScreenToClient(&drag_.at, {x, y});
    const HTREEITEM node = nodeAtDrag();
    tree_.SelectDropTarget(node);
    if (!takesDrop(itemOf(node)))
        *effect = DROPEFFECT_NONE;
    else if (drag_.item)
        *effect = DROPEFFECT_MOVE;
    else // not every program lets its text be linked to
        *effect = *effect & DROPEFFECT_LINK ? DROPEFFECT_LINK : DROPEFFECT_COPY;
    return 0;
}

int XS_MEDIATREEWND::OnDragLeave() {
    KillTimer(GetHwnd(), kScrollTimer);
    tree_.SelectDropTarget(0);
    drag_ = {};
    return 0;
}

int XS_MEDIATREEWND::OnDrop(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x,
                            int y, uint32_t* effect) {
    OnDragEnter(data, keyState, x, y, effect);
    const Drag drag = drag_;
    const HTREEITEM node = nodeAtDrag();
    OnDragLeave();
    if (*effect == DROPEFFECT_NONE)
        return 0;

    if (drag.item) {
        {
            DATACTRL2::ChangeBatch batch(*database_, kChangeItemsEdited);
            database_->MoveItem(*drag.item, itemOf(node));
        }
        tree_.Select(node);
        tree_.SetFocus(); // the commands mean the node now, and no longer the list's row
    } else if (owner_) {
        owner_->OnTextDrop(drag.text->c_str(), itemOf(node));
    }
    return 0;
}

HTREEITEM XS_MEDIATREEWND::nodeAtDrag() const {
    TVHITTESTINFO hit{.pt = drag_.at};
    return tree_.HitTest(&hit);
}

bool XS_MEDIATREEWND::takesDrop(int target) {
    const ITEMTREE& items = *database_;
    const bool isCategory = items.GetItemKind(target) == MediaKind::SystemFolder &&
                            items.GetSpecialSlot(items.GetParent(target)) == SpecialFolder::Feeds;
    if (mode_ != Mode::Library || !isCategory)
        return false;
    if (!drag_.item)
        return drag_.text.has_value();
    return items.GetItemKind(*drag_.item) == MediaKind::Rss &&
           rootOf(items, *drag_.item) == SpecialFolder::Feeds;
}

void XS_MEDIATREEWND::onScrollTimer() {
    SIZE size;
    GetClientSize(&size);
    const bool isAtTop = drag_.at.y < kScrollMargin;
    if ((isAtTop || drag_.at.y >= size.cy - kScrollMargin) && tree_.ScrollLine(isAtTop))
        tree_.SelectDropTarget(nodeAtDrag());
}

} // namespace MEDIATREEWND1
