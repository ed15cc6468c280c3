// Play cursors and watches: those who keep an id over time.

#include "base/record.h"
#include "player/library/itemtree.h"

namespace {

/// Empty for what is no station.
WSTRING streamOf(const KOVAMEDIA2::MEDIA* media) {
    WSTRING stream;
    if (const auto* station = media ? media->as<KOVAMEDIA2::RADIO_MEDIA>() : nullptr)
        station->GetInfo(&stream, nullptr, nullptr, nullptr);
    return stream;
}

} // namespace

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
        if (isGone(cursor.gap.folder))
            cursor.gap = {};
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
    *found = {current, firstBoundary, secondBoundary, rangeStart, {}};
    return true;
}

bool ITEMTREE::isWithin(int id, int ancestor) const {
    while (id != kNoItem && id != ancestor)
        id = GetParent(id);
    return id != kNoItem;
}

/// For the cursors in an item that is about to leave its place. One that was to stay within the
/// item has ended.
void ITEMTREE::leaveGap(int id) {
    const int folder = GetParent(id), before = siblingOf(id, Direction::Back);
    cursors_.forEach([&](PLAY_CURSOR& cursor) {
        if (isWithin(cursor.firstBoundary, id) || isWithin(cursor.secondBoundary, id)) {
            cursor.gap = {};
        } else if (isWithin(cursor.gap.folder == kNoItem ? cursor.current : cursor.gap.folder,
                            id)) {
            cursor.gap = {folder, before, streamOf(peekItemMedia(cursor.current))};
        } else if (cursor.gap.before == id) {
            cursor.gap.before = before;
        }
    });
}

void ITEMTREE::closeGaps(int station) {
    const WSTRING stream = streamOf(peekItemMedia(station));
    cursors_.forEach([&](PLAY_CURSOR& cursor) {
        if (cursor.gap.folder != GetParent(station) || cursor.gap.stream != stream)
            return;
        cursor.current = station;
        cursor.gap = {};
    });
}

/// The walk neither reaches the boundary nor climbs out of it.
int ITEMTREE::orBeyond(int next, int id, Direction direction, int boundary) const {
    for (; next == kNoItem && id != kNoItem && id != boundary; id = GetParent(id))
        next = siblingOf(id, direction);
    return next == boundary ? kNoItem : next;
}

/// Down into a folder, else on to the neighbour of the item or of the nearest folder above it that
/// has one.
int ITEMTREE::itemAfter(int id, Direction direction, int boundary) const {
    const INT_LIST& children = GetChildren(id);
    const int next = children.empty()                  ? kNoItem
                     : direction == Direction::Forward ? children.front()
                                                       : children.back();
    return orBeyond(next, id, direction, boundary);
}

int ITEMTREE::itemAfter(const GAP& gap, Direction direction, int boundary) const {
    const int next = direction == Direction::Back ? gap.before
                     : gap.before == kNoItem      ? GetChild(gap.folder, 0)
                                                  : GetNextSibling(gap.before);
    return orBeyond(next, gap.folder, direction, boundary);
}

bool ITEMTREE::step(int cursor, Direction direction, Boundary boundary, bool stopAtEnd,
                    bool* ended) {
    PLAY_CURSOR* walk = cursors_.find(cursor);
    const bool hasPlace = walk && (walk->current != kNoItem || walk->gap.folder != kNoItem);
    setOut(ended, !hasPlace);
    if (!hasPlace)
        return true;

    const int last = boundary == Boundary::First ? walk->firstBoundary : walk->secondBoundary;
    do {
        const bool isInGap = walk->gap.folder != kNoItem;
        FillState state;
        GetChildCount(isInGap ? walk->gap.folder : walk->current, &state, true);
        if (state == FillState::Requested)
            return false;
        const int next = isInGap ? itemAfter(walk->gap, direction, last)
                                 : itemAfter(walk->current, direction, last);
        if (next == kNoItem && stopAtEnd) {
            setOut(ended, true);
            return true;
        }
        walk->current = next;
        walk->gap = {};
    } while (walk->current != kNoItem && isFolderKind(GetItemKind(walk->current)));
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
