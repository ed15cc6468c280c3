#pragma once
// What is asked of a drive, whatever way leads to it. Sectors and places count from the start of
// the disc, 75 sectors a second.

#include "base/array.h"

#include <cstdint>
#include <functional>
#include <span>

/// Carries out one command block of the SCSI standard; the answer was zeroed before. False when it
/// failed.
using CdSender = std::function<bool(std::span<const uint8_t> command, std::span<uint8_t> answer)>;

/// One line of the table of contents.
struct CD_TOC_ENTRY {
    static constexpr int32_t kLeadOut = 0xAA;

    int32_t track = -1; ///< the disc's own number
    bool audio = false;
    int32_t start = 0;
    int32_t length = 0; ///< 0 for the lead-out
};

namespace disc {

bool testUnitReady(const CdSender& send);
/// Empty when it fails.
ARRAY<CD_TOC_ENTRY> readToc(const CdSender& send);
bool readSessionLeadOut(const CdSender& send, uint32_t session, int32_t* place);
bool readSessionCount(const CdSender& send, uint32_t* count);
/// `count` sectors of sound; each piece is asked for up to `attempts` times. A failure leaves `out`
/// as it was.
bool readSectors(const CdSender& send, int32_t start, int32_t count, uint8_t* out,
                 int32_t attempts);

} // namespace disc
