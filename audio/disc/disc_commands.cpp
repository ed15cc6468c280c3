#include "audio/disc/disc_commands.h"

#include "platform/media/disc_drive.h"

#include <algorithm>
#include <vector>

namespace disc {
namespace {

constexpr size_t kTableSize = 2048;
constexpr size_t kTableStart = 4, kEntrySize = 8, kPointSize = 11;
constexpr int32_t kSectorsAtOnce = 27; ///< as much as every drive takes, 64 KB
constexpr int kControlData = 4;
constexpr uint8_t kLeadOutPoint = 0xA2;

uint32_t number(const uint8_t* at, int bytes) {
    uint32_t value = 0;
    for (int i = 0; i < bytes; ++i)
        value = value << 8 | at[i];
    return value;
}

/// The lines of a table, cut to what the answer holds and says that it holds.
std::span<const uint8_t> linesOf(const std::vector<uint8_t>& answer, size_t lineSize) {
    const size_t said = number(answer.data(), 2);
    const size_t size = std::min(said < 2 ? 0 : said - 2, answer.size() - kTableStart);
    return {answer.data() + kTableStart, size / lineSize * lineSize};
}

/// Of places as a drive gives them, which may be anything.
int32_t sectorsBetween(int32_t start, int32_t end) {
    return int32_t(std::clamp<int64_t>(int64_t(end) - start, 0, INT32_MAX));
}

bool readTable(const CdSender& send, uint8_t start, uint8_t form, std::vector<uint8_t>& answer) {
    answer.assign(kTableSize, 0);
    const uint8_t command[10] = {0x43, 0, 0, 0, 0, 0, start, kTableSize >> 8, 0, form};
    return send(command, answer);
}

} // namespace

bool testUnitReady(const CdSender& send) {
    const uint8_t command[10] = {};
    // After a change of the disc a drive first reports that, and no more.
    return send(command, {}) || send(command, {});
}

ARRAY<CD_TOC_ENTRY> readToc(const CdSender& send) {
    std::vector<uint8_t> answer;
    if (!testUnitReady(send) || !readTable(send, 1, 0, answer))
        return {};
    ARRAY<CD_TOC_ENTRY> toc;
    const auto lines = linesOf(answer, kEntrySize);
    for (size_t at = 0; at < lines.size(); at += kEntrySize) {
        CD_TOC_ENTRY entry;
        entry.track = lines[at + 2];
        entry.audio = (lines[at + 1] & kControlData) == 0;
        entry.start = int32_t(number(&lines[at + 4], 4));
        if (!toc.empty())
            toc.back().length = sectorsBetween(toc.back().start, entry.start);
        toc.push_back(entry);
        if (entry.track == CD_TOC_ENTRY::kLeadOut)
            break; // whatever the answer says of its length, this is its last line
    }

    // The last audio track ends with its session, not where the data of a later one begin.
    const auto last = std::find_if(toc.rbegin(), toc.rend(), [](const CD_TOC_ENTRY& entry) {
        return entry.audio && entry.track != CD_TOC_ENTRY::kLeadOut;
    });
    if (last == toc.rend())
        return toc;
    int32_t leadOut = 0;
    if (!readSessionLeadOut(send, 1, &leadOut))
        return {};
    if (leadOut > last->start) // else the track lies in a later session itself
        last->length = sectorsBetween(last->start, leadOut);
    return toc;
}

bool readSessionLeadOut(const CdSender& send, uint32_t session, int32_t* place) {
    std::vector<uint8_t> answer;
    if (!readTable(send, uint8_t(session), 0x80, answer))
        return false;
    const auto lines = linesOf(answer, kPointSize);
    for (size_t at = 0; at < lines.size(); at += kPointSize) {
        if (lines[at] != session || lines[at + 3] != kLeadOutPoint)
            continue;
        *place = (lines[at + 8] * 60 + lines[at + 9] - 2) * 75 + lines[at + 10];
        return true;
    }
    return false;
}

bool readSessionCount(const CdSender& send, uint32_t* count) {
    std::vector<uint8_t> answer;
    if (!readTable(send, 0, 0x40, answer) || answer[3] < answer[2])
        return false;
    *count = uint32_t(answer[3] - answer[2] + 1);
    return true;
}

bool readSectors(const CdSender& send, int32_t start, int32_t count, uint8_t* out,
                 int32_t attempts) {
    if (attempts < 1 || count < 0 || start < 0)
        return false;
    std::vector<uint8_t> sound(size_t(count) * platform::kSectorSize);
    for (int32_t done = 0; done < count;) {
        const int32_t part = std::min(count - done, kSectorsAtOnce);
        const auto from = uint32_t(start + done);
        const uint8_t command[12] = {0xBE,
                                     0,
                                     uint8_t(from >> 24),
                                     uint8_t(from >> 16),
                                     uint8_t(from >> 8),
                                     uint8_t(from),
                                     0,
                                     0,
                                     uint8_t(part),
                                     0x10};
        const std::span<uint8_t> place(&sound[size_t(done) * platform::kSectorSize],
                                       size_t(part) * platform::kSectorSize);
        bool isRead = false;
        for (int32_t i = 0; i < attempts && !isRead; ++i)
            isRead = send(command, place);
        if (!isRead)
            return false;
        done += part;
    }
    std::copy(sound.begin(), sound.end(), out);
    return true;
}

} // namespace disc
