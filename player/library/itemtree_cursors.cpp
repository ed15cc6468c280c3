// Play cursors and watches: those who keep an id over time.

#include "base/record.h"
#include "player/library/itemtree.h"

template <class Test>
void ITEMTREE::forgetItems(Test isGone) {
    const auto forget = [&](int& id) {
        if (isGone(id))
            id = kNoItem;
    };
    watches_.forEach(forget);
    cursors_.forEach([&](PLAY_CURSOR& cursor) {
        for (int* id :
             {&cursor.current, &cursor.firstBoundary, &cursor.secondBoundary, &cursor.rangeStart})
            forget(*id);
    });
}

void ITEMTREE::forgetRemovedItems() {
    forgetItems([this](int id) { return !IsValidItem(id); });
}

void ITEMTREE::forgetAllItems() {
    forgetItems([](int) { return true; });
}

bool ITEMTREE::IsWatchCleared(int watch) const {
    const int* id = watches_.find(watch);
    return !id || *id == kNoItem;
}

ITEMTREE::PLAY_CURSOR ITEMTREE::cursorAt(int cursor) const {
    const PLAY_CURSOR* found = cursors_.find(cursor);
    return found ? *found : PLAY_CURSOR();
}

bool ITEMTREE::SetPlayCursor(int cursor, int current, int firstBoundary, int secondBoundary,
                             int rangeStart) {
    PLAY_CURSOR* found = cursors_.find(cursor);
    if (!found || (current != kNoItem && !IsValidItem(current)))
        return false;
    *found = {current, firstBoundary, secondBoundary, rangeStart};
    return true;
}

/// Down into a folder, else on to the neighbour of the item or of the nearest folder above it that
/// has one. The walk neither reaches the boundary nor climbs out of it.
int ITEMTREE::itemAfter(int id, Direction direction, int boundary) const {
    int next = kNoItem;
    if (const INT_LIST& children = GetChildren(id); !children.empty())
        next = direction == Direction::Forward ? children.front() : children.back();
    for (; next == kNoItem && id != kNoItem && id != boundary; id = GetParent(id))
        next = siblingOf(id, direction);
    return next == boundary ? kNoItem : next;
}

bool ITEMTREE::step(int cursor, Direction direction, Boundary boundary, bool stopAtEnd,
                    bool* ended) {
    const bool hasItem = GetCursorItem(cursor) != kNoItem;
    setOut(ended, !hasItem);
    if (!hasItem)
        return true;

    PLAY_CURSOR& walk = *cursors_.find(cursor);
    const int last = boundary == Boundary::First ? walk.firstBoundary : walk.secondBoundary;
    do {
        FillState state;
        GetChildCount(walk.current, &state, true);
        if (state == FillState::Requested)
            return false;
        const int next = itemAfter(walk.current, direction, last);
        if (next == kNoItem && stopAtEnd) {
            setOut(ended, true);
            return true;
        }
        walk.current = next;
    } while (walk.current != kNoItem && isFolderKind(GetItemKind(walk.current)));
    return true;
}

bool ITEMTREE::settle(int cursor, Direction direction, Boundary boundary) {
    return !isFolderKind(GetItemKind(GetCursorItem(cursor))) ||
           step(cursor, direction, boundary, false, nullptr);
}

bool ITEMTREE::StepPlayCursor(int cursor, Boundary boundary, bool stopAtEnd, bool* ended) {
    return step(cursor, Direction::Forward, boundary, stopAtEnd, ended);
}

bool ITEMTREE::StepPlayCursorBack(int cursor, Boundary boundary, bool stopAtEnd, bool* ended) {
    return step(cursor, Direction::Back, boundary, stopAtEnd, ended);
}

bool ITEMTREE::SettlePlayCursor(int cursor, Boundary boundary) {
    return settle(cursor, Direction::Forward, boundary);
}

bool ITEMTREE::SettlePlayCursorBack(int cursor, Boundary boundary) {
    return settle(cursor, Direction::Back, boundary);
}
