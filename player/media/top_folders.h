#pragma once

#include "player/library/itemtree.h"
#include "player/media/media_icons.h"

/// A folder at the top of the library, as the tree and the folder box show it.
struct TopFolder {
    int id;
    WSTRING text;
    TreeIcon icon;
    bool isInLibrary = false; ///< in the tree it stands below the node "Library"
};

/// The nine that the owner sees, then one for each disc drive.
ARRAY<TopFolder> topFoldersOf(const ITEMTREE& items);

/// The special folder that the item is or lies in; `None` on a disc and for an id that is none.
inline SpecialFolder rootOf(const ITEMTREE& items, int id) {
    return items.GetSpecialSlot(items.GetTopItem(id));
}
