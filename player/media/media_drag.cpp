#include "player/media/media_drag.h"

#include "platform/files/byte_reader.h"

#include <unistd.h>

namespace {
constexpr char kFormat[] = "ZVK_DropMedia";
} // namespace

platform::TransferData dragDataOf(int item) {
    const MEDIA_DROP_DATA record{item, uint32_t(getpid())};
    const auto* bytes = reinterpret_cast<const uint8_t*>(&record);
    return {.formats = {{kFormat, {bytes, bytes + sizeof record}}}};
}

std::optional<int> draggedItem(const platform::TransferData& data) {
    const std::vector<uint8_t>* bytes = data.find(kFormat);
    if (!bytes)
        return {};
    const auto record = ByteReader(*bytes).value<MEDIA_DROP_DATA>();
    return record.processId == uint32_t(getpid()) ? std::optional(record.item) : std::nullopt;
}
