#pragma once

#include "base/array.h"

/// Names one drive. Items of the media library keep it.
struct CD_DRIVE_INFO {
    WSTRING vendor, product;
    int32_t adapter = -1, target = -1, lun = -1;
    bool operator==(const CD_DRIVE_INFO&) const = default;
};

/// What answers on an adapter.
struct CD_DEVICE {
    static constexpr int32_t kDisc = 5;

    int32_t target = -1, lun = -1;
    int32_t type = -1;
    WSTRING vendor, product;
    bool ignoreTargetStatus = false; ///< it never says whether a command succeeded
};

struct CD_ADAPTER {
    int32_t adapter = -1;
    int32_t hostId = -1; ///< its own number among the targets
    WSTRING name;
    ARRAY<CD_DEVICE> devices;
};
