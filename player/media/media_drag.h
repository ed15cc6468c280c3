#pragma once
// What travels when a row of the media list is dragged.

#include "platform/window/transfer.h"
#include "player/library/item_id_map.h"

/// The bytes of the format "ZVK_DropMedia".
struct MEDIA_DROP_DATA {
    int32_t item = kNoItem;
    uint32_t processId = 0; ///< an id means nothing in another program
};
static_assert(sizeof(MEDIA_DROP_DATA) == 8);

platform::TransferData dragDataOf(int item);
/// None unless it is an item of this very program.
std::optional<int> draggedItem(const platform::TransferData& data);

/// Sent to the window under the pointer by a list that drags without the desktop. lParam points to
/// a `MEDIA_DRAG_RECORD`; an answer other than 0 to the first one accepts.
enum : uint32_t { kMessageMediaDragOver = 0x7000, kMessageMediaDrop, kMessageMediaDragLeave };

struct MEDIA_DRAG_RECORD {
    static constexpr uint32_t kMediaItem = 1000;

    uint32_t kind = kMediaItem;
    uint32_t payloadLength = sizeof(MEDIA_DROP_DATA);
    POINT at; ///< on the screen
    const MEDIA_DROP_DATA* payload = nullptr;
};
