// The binary user dictionary: entries, and an index by their first characters for other readers.

#include "speech/dict/bigendian.h"
#include "speech/dict/sjis.h"
#include "speech/dict/userdictionary.h"

#include <algorithm>
#include <cstring>
#include <ctime>

using namespace speech;

namespace {

enum HeaderByte {
    kAtTime = 64,
    kAtPosVersion = 128,
    kAtAttrVersion = 192,
    kAtUserPosVersion = 256,
    kAtFlagVersion = 320,
    kAtBuckets = 384,
    kAtRecordOffsets = 392,
    kAtEntryCount = 396,
    kAtRecordOffsetsSize = 400,
    kAtRecords = 404,
    kAtRecordsSize = 408,
    kAtSurfaces = 412,
    kAtSurfacesSize = 416,
    kAtMapThreshold = 420,
    kAtMapWidth = 422,
    kAtHalfWidthMode = 424,
};

constexpr size_t kTextBytes = 64;
constexpr size_t kBucketCount = 8640;
constexpr size_t kBucketBytes = 8;
constexpr size_t kMapCharacters = 100;
constexpr size_t kMapRecordBytes = 2 * kMapCharacters + 8;
constexpr size_t kOffsetBytes = 3;
constexpr size_t kRecordHeadBytes = 6; // surface offset, part of speech, cost
constexpr size_t kMaxAreaBytes = 1 << 24;

std::string headerText(const std::string& image, size_t at) {
    return std::string(image.data() + at, strnlen(image.data() + at, kTextBytes - 1));
}

void putText(std::string& image, size_t at, const std::string& text) {
    image.replace(at, std::min(text.size(), kTextBytes - 1), text, 0, kTextBytes - 1);
}

/// The usual value in place of one that is far from it: a save could take minutes and gigabytes.
uint16_t mapParameter(const std::string& image, size_t at, uint16_t usual) {
    const uint16_t stored = be16(&image[at]);
    return stored < usual / 10 || stored > usual * 10 ? usual : stored;
}

/// A stretch of the file that is known to lie inside it.
std::string_view area(const std::string& image, size_t offsetAt, size_t sizeAt) {
    const size_t offset = be32(&image[offsetAt]), size = be32(&image[sizeAt]);
    return offset <= image.size() && size <= image.size() - offset
               ? std::string_view(image).substr(offset, size)
               : std::string_view();
}

/// The length byte at `at` and what it announces; false when that reaches beyond the area.
bool counted(std::string_view area, size_t at, std::string_view& content) {
    if (at >= area.size())
        return false;
    const size_t size = uint8_t(area[at]);
    content = area.substr(at + 1, size);
    return content.size() == size;
}

bool readRecord(std::string_view records, std::string_view surfaces, size_t at, int flagBytes,
                UserEntry& entry) {
    if (at + kRecordHeadBytes + size_t(flagBytes) > records.size())
        return false;
    const char* record = records.data() + at;
    std::string_view text;
    if (!counted(surfaces, be24(record), text))
        return false;
    entry.surface = text;
    entry.posCode = be16(record + 3);
    entry.cost = uint8_t(record[5]);
    at += kRecordHeadBytes + size_t(flagBytes);
    for (size_t item = 0; item < size_t(flagBytes) * 8; ++item) {
        if (!(uint8_t(record[kRecordHeadBytes + item / 8]) >> item % 8 & 1))
            continue;
        if (!counted(records, at, text))
            return false;
        entry.items[item] = text;
        at += 1 + text.size();
    }
    return true;
}

/// What lies between two places of the file, or as much of it as there is.
std::string_view between(std::string_view image, size_t from, size_t to) {
    to = std::min(to, image.size());
    return from < to ? image.substr(from, to - from) : std::string_view();
}

struct MapRecord {
    std::vector<uint16_t> characters;
    uint32_t first = 0;
    uint32_t count = 0;
    int child = -1; // block number
};

/// Orders the entries so that those with the same first characters lie together, and splits buckets
/// that grow past the threshold by the next character.
class PrefixIndex {
public:
    PrefixIndex(const UD_CONTEXT& ctx)
        : threshold_(std::max<uint32_t>(ctx.mapThreshold, 1)),
          width_(std::max<size_t>(ctx.mapWidth, 1)),
          buckets_(kBucketCount) {}

    /// False when a map record would need more characters than it has room for.
    bool build(const std::vector<UserEntry>& entries) {
        std::vector<size_t> late;
        for (size_t i = 0; i < entries.size(); ++i) {
            MapRecord& bucket = buckets_[bucketOf(entries[i].surface)];
            if (bucket.count >= threshold_) {
                late.push_back(i);
                continue;
            }
            if (bucket.count++ == 0)
                bucket.first = uint32_t(order_.size());
            order_.push_back(i);
        }
        return std::ranges::all_of(late,
                                   [&](size_t i) { return placeLate(entries[i].surface, i); });
    }

    const std::vector<size_t>& order() const { return order_; }

    std::string image() const {
        std::string image;
        for (const MapRecord& bucket : buckets_)
            appendLinks(image, bucket);
        for (const MapRecord& record : records_) {
            for (size_t i = 0; i < kMapCharacters; ++i)
                appendBe(image, i < record.characters.size() ? record.characters[i] : 0, 2);
            appendLinks(image, record);
        }
        return image;
    }

private:
    /// Offsets in the file are 16 bits wide, so those of later blocks wrap. They serve other
    /// readers only; here the links are whole.
    void appendLinks(std::string& image, const MapRecord& record) const {
        const size_t offset =
            record.child < 0 ? 0 : size_t(record.child) * width_ * kMapRecordBytes;
        appendBe(image, record.first, 4);
        appendBe(image, record.count, 2);
        appendBe(image, uint32_t(offset), 2);
    }

    static uint16_t wideCode(const char*& p) {
        const std::string wide = fullWidth(p);
        return charCode(wide.c_str());
    }

    static size_t bucketOf(const std::string& surface) {
        constexpr struct {
            uint8_t first, last;
            uint16_t bucket;
        } kRows[] = {{0x81, 0x84, 0},
                     {0x87, 0x9F, 768},
                     {0xE0, 0xEA, 5568},
                     {0xED, 0xEE, 7680},
                     {0xFA, 0xFC, 8064}};
        const char* p = surface.c_str();
        const uint16_t code = wideCode(p);
        const uint8_t lead = code >> 8, trail = uint8_t(code);
        for (const auto& [first, last, bucket] : kRows)
            if (lead >= first && lead <= last && trail >= 0x40)
                return bucket + size_t(lead - first) * 192 + trail - 0x40;
        return 0;
    }

    /// The character after `level` others, 0 when the surface ends before.
    static uint16_t characterAt(const std::string& surface, int level) {
        const char* p = surface.c_str();
        for (; level > 0 && *p; --level)
            fullWidth(p);
        return *p ? wideCode(p) : 0;
    }

    int addBlock() {
        records_.resize(records_.size() + width_);
        return int(records_.size() / width_) - 1;
    }

    MapRecord& recordIn(int block, uint16_t character) {
        return records_[size_t(block) * width_ + character % width_];
    }

    bool placeLate(const std::string& surface, size_t entry) {
        MapRecord& bucket = buckets_[bucketOf(surface)];
        const bool full = bucket.count++ == threshold_;
        if (full)
            bucket.child = addBlock();
        int block = bucket.child, level = 1;
        for (;; ++level) {
            const uint16_t character = characterAt(surface, level);
            MapRecord* record = &recordIn(block, character);
            const uint32_t count = record->count++;
            if (count > threshold_) {
                block = record->child;
                continue;
            }
            if (count == threshold_ && count > 0) {
                const int child = addBlock(); // moves the records
                recordIn(block, character).child = child;
                block = child;
                ++level;
                return placeFirst(recordIn(block, characterAt(surface, level)),
                                  characterAt(surface, level), entry);
            }
            if (count == 0) {
                record->count = 0;
                return placeFirst(*record, character, entry);
            }
            insertAt(record->first + count, entry);
            return addCharacter(*record, character);
        }
    }

    bool placeFirst(MapRecord& record, uint16_t character, size_t entry) {
        record.first = uint32_t(order_.size());
        record.count = 1;
        order_.push_back(entry);
        return addCharacter(record, character);
    }

    void insertAt(uint32_t position, size_t entry) {
        order_.insert(order_.begin() + position, entry);
        for (MapRecord& record : records_)
            if (record.count && record.first >= position)
                ++record.first;
    }

    static bool addCharacter(MapRecord& record, uint16_t character) {
        if (!character ||
            std::ranges::find(record.characters, character) != record.characters.end())
            return true;
        record.characters.push_back(character);
        return record.characters.size() <= kMapCharacters;
    }

    const uint32_t threshold_;
    const size_t width_;
    std::vector<MapRecord> buckets_;
    std::vector<MapRecord> records_;
    std::vector<size_t> order_;
};

std::string timeText() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    constexpr const char* kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    constexpr const char* kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                       "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    char text[kTextBytes];
    std::snprintf(text, sizeof text, "%s %s %02d  %02d:%02d:%02d JST %04d", kDays[local.tm_wday],
                  kMonths[local.tm_mon], local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec,
                  local.tm_year + 1900);
    return text;
}

void appendRecord(const UserEntry& entry, int flagBytes, std::string& records,
                  std::string& surfaces) {
    appendBe(records, uint32_t(surfaces.size()), 3);
    appendBe(records, entry.posCode, 2);
    appendBe(records, entry.cost, 1); // the file keeps the low 8 bits
    const size_t presence = records.size();
    records.append(size_t(flagBytes), 0);
    for (size_t item = 0; item < size_t(flagBytes) * 8; ++item) {
        const std::string& content = entry.item(item);
        if (content.empty())
            continue;
        records[presence + item / 8] |= char(1 << item % 8);
        records += char(content.size());
        records += content;
    }
    surfaces += char(entry.surface.size());
    surfaces += entry.surface;
}

} // namespace

int speech::readBinary(UD_CONTEXT& ctx, const std::string& image) {
    if (image.size() < kDictionaryHeaderSize)
        return kUdMalformed;
    const auto differs = [&](size_t at, const std::string& own) {
        const std::string text = headerText(image, at);
        return !text.empty() && !own.empty() && text != own;
    };
    if (differs(kAtPosVersion, ctx.posHeader))
        return kUdOtherPosDic;
    if (differs(kAtAttrVersion, ctx.attributeHeader))
        return kUdOtherAttrDic;
    if (differs(kAtFlagVersion, ctx.flags.version))
        return kUdOtherFlags;
    if (ctx.mode != 0 && differs(kAtUserPosVersion, ctx.userPos.version))
        return kUdOtherUserPos;

    const uint64_t end = uint64_t(be32(&image[kAtSurfaces])) + be32(&image[kAtSurfacesSize]);
    const std::string_view offsets = area(image, kAtRecordOffsets, kAtRecordOffsetsSize);
    if (end != image.size() || offsets.size() != be32(&image[kAtRecordOffsetsSize]))
        return kUdMalformed;
    const std::string_view records = area(image, kAtRecords, kAtRecordsSize);
    const std::string_view surfaces = area(image, kAtSurfaces, kAtSurfacesSize);

    for (size_t i = 0; i < offsets.size() / kOffsetBytes; ++i) {
        UserEntry entry = ctx.emptyEntry();
        if (!readRecord(records, surfaces, be24(offsets.data() + i * kOffsetBytes), ctx.flags.bytes,
                        entry))
            return kUdMalformed;
        entry.number = int(i);
        ctx.entries.push_back(std::move(entry));
    }
    ctx.highestNumber = std::max(int(ctx.entries.size()) - 1, 0);
    ctx.version = headerText(image, 0);
    ctx.mapThreshold = mapParameter(image, kAtMapThreshold, kMapThreshold);
    ctx.mapWidth = mapParameter(image, kAtMapWidth, kMapWidth);
    ctx.halfWidthMode = uint8_t(image[kAtHalfWidthMode]);
    return kUdOk;
}

void speech::readDamaged(UD_CONTEXT& ctx, const std::string& image) {
    if (image.size() < kDictionaryHeaderSize)
        return;
    // The areas follow each other, so their sizes are not needed.
    const size_t recordsAt = be32(&image[kAtRecords]), surfacesAt = be32(&image[kAtSurfaces]);
    const std::string_view offsets = between(image, be32(&image[kAtRecordOffsets]), recordsAt);
    const std::string_view records = between(image, recordsAt, surfacesAt);
    const std::string_view surfaces = between(image, surfacesAt, image.size());

    for (size_t at = 0; at + kOffsetBytes <= offsets.size(); at += kOffsetBytes) {
        UserEntry entry = ctx.emptyEntry();
        if (!readRecord(records, surfaces, be24(offsets.data() + at), ctx.flags.bytes, entry) ||
            completeEntry(ctx, entry))
            continue;
        // Words are stored in full width, and chance bytes are not.
        if (!ctx.halfWidthMode && entry.surface != fullWidth(std::string_view(entry.surface)))
            continue;
        entry.number = int(ctx.entries.size());
        ctx.entries.push_back(std::move(entry));
    }
    ctx.highestNumber = std::max(int(ctx.entries.size()) - 1, 0);
}

bool speech::writeBinary(const UD_CONTEXT& ctx, std::string& image) {
    image.assign(kDictionaryHeaderSize, 0);
    putText(image, 0, ctx.version);
    putText(image, kAtTime, timeText());
    putText(image, kAtPosVersion, ctx.posHeader);
    putText(image, kAtAttrVersion, ctx.attributeHeader);
    putText(image, kAtUserPosVersion, ctx.userPos.version);
    putText(image, kAtFlagVersion, ctx.flags.version);
    putBe32(&image[kAtBuckets], kDictionaryHeaderSize);
    putBe16(&image[kAtMapThreshold], ctx.mapThreshold);
    putBe16(&image[kAtMapWidth], ctx.mapWidth);
    image[kAtHalfWidthMode] = char(ctx.halfWidthMode);

    std::string offsets, records, surfaces;
    if (!ctx.entries.empty()) {
        PrefixIndex index(ctx);
        if (!index.build(ctx.entries))
            return false;
        putBe32(&image[kAtBuckets + 4], kBucketCount * kBucketBytes);
        image += index.image();
        for (const size_t position : index.order()) {
            if (records.size() >= kMaxAreaBytes || surfaces.size() >= kMaxAreaBytes)
                return false;
            appendBe(offsets, uint32_t(records.size()), kOffsetBytes);
            appendRecord(ctx.entries[position], ctx.flags.bytes, records, surfaces);
        }
    }

    putBe32(&image[kAtEntryCount], uint32_t(ctx.entries.size()));
    const auto append = [&](size_t at, size_t sizeAt, const std::string& content) {
        putBe32(&image[at], uint32_t(image.size()));
        putBe32(&image[sizeAt], uint32_t(content.size()));
        image += content;
    };
    append(kAtRecordOffsets, kAtRecordOffsetsSize, offsets);
    append(kAtRecords, kAtRecordsSize, records);
    append(kAtSurfaces, kAtSurfacesSize, surfaces);
    return true;
}
