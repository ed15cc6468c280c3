#include "speech/kjx/morphdictionary.h"

#include "speech/dict/kanacodes.h"
#include "speech/dict/layout.h"
#include "speech/dict/masks.h"
#include "speech/kjx/context.h"
#include "speech/kjx/pronunciation.h"
#include "speech/kjx/text.h"

#include <algorithm>
#include <cstring>

namespace kjx {

namespace layout = speech::layout;

using speech::be16;
using speech::be24;
using speech::be32;

namespace {

constexpr uint16_t kNoRow = 0xFFFF;
constexpr size_t kKeyCharacters = 4;

int copyWhole(char* buffer, int length, std::string_view text) {
    const bool fits = length >= 0 && text.size() <= size_t(length);
    copyText(buffer, length, fits ? text : std::string_view());
    return fits;
}

// Row and column in the JIS table, by the arithmetic of the two encodings. Leads from 0xF0 on have
// no place there.
bool toJis(uint16_t character, unsigned& row, unsigned& column) {
    const unsigned lead = character >> 8, trail = character & 0xFF;
    if (!(lead >= 0x81 && lead <= 0x9F) && !(lead >= 0xE0 && lead <= 0xEF))
        return false;
    row = (lead - (lead <= 0x9F ? 0x71 : 0xB1)) * 2 + 1;
    if (trail >= 0x9F) {
        ++row;
        column = trail - 0x7E;
    } else {
        column = trail - (trail > 0x7F ? 0x20 : 0x1F);
    }
    return row < 0x80 && column < 0x80;
}

} // namespace

std::unique_ptr<KJX_DIC> MorphDictionary::load(const KJX_CONTEXT& ctx, const char* path) {
    auto dic = std::make_unique<MorphDictionary>();
    FileImage& file = dic->file_;
    file = FileImage::map(path);
    // A masked file has to be changed, which the view does not allow.
    if (file && (!ctx.mode.mapDictionary || file.word(layout::words::kIsMasked)))
        file = FileImage::read(path);
    if (!file)
        return nullptr;
    dic->count_ = file.word(layout::words::kCount);
    dic->firsts_ = file.records(file.word(layout::words::kFirsts), 128 * 128, 6);
    dic->offsets_ = file.records(file.word(layout::words::kOffsets), dic->count_, 3);
    dic->recordsSize_ = file.word(layout::words::kRecordsSize);
    char* records = file.records(file.word(layout::words::kRecords), dic->recordsSize_, 1);
    dic->surfacesSize_ = file.word(layout::words::kSurfacesSize);
    char* surfaces = file.records(file.word(layout::words::kSurfaces), dic->surfacesSize_, 1);
    dic->accents_ = {nullptr, file.word(layout::words::kAccentWidth),
                     file.word(layout::words::kAccentCount)};
    dic->accents_.rows =
        file.records(file.word(layout::words::kAccents), dic->accents_.count, dic->accents_.width);
    dic->variants_ = {nullptr, file.word(layout::words::kVariantWidth),
                      file.word(layout::words::kVariantCount)};
    dic->variants_.rows = file.records(file.word(layout::words::kVariants), dic->variants_.count,
                                       dic->variants_.width);
    dic->exclusions_ = file.records(file.word(layout::words::kExclusions), 0, 3);
    if (!dic->firsts_ || !dic->offsets_ || !records || !surfaces ||
        (dic->accents_.count && !dic->accents_.rows) ||
        (dic->variants_.count && !dic->variants_.rows))
        return nullptr;
    if (dic->exclusions_)
        dic->exclusionCount_ = uint32_t(file.bytesFrom(file.word(layout::words::kExclusions)) / 3);

    if (file.word(layout::words::kIsMasked)) {
        speech::applyMask(records, dic->recordsSize_, speech::kAnalyserMask);
        speech::applyMask(surfaces, dic->surfacesSize_, speech::kAnalyserMask);
    }
    dic->records_ = records;
    dic->surfaces_ = surfaces;
    return dic->index() ? std::move(dic) : nullptr;
}

// Checks every reference once, so that no look-up has to, and takes the keys.
bool MorphDictionary::index() {
    for (size_t i = 0; i < 128 * 128; ++i)
        if (uint64_t(be32(firsts_ + i * 6)) + be16(firsts_ + i * 6 + 4) > count_)
            return false;
    keyMemory_ = LargeBlock(count_ * sizeof(uint64_t));
    if (!keyMemory_.data())
        return false;
    keys_ = {reinterpret_cast<uint64_t*>(keyMemory_.data()), count_};
    for (uint32_t e = 0; e < count_; ++e) {
        size_t at = be24(offsets_ + size_t(e) * 3);
        if (at + layout::word::kHeadSize > recordsSize_)
            return false;
        const char* r = records_ + at;
        const size_t surface = be24(r + layout::word::kSurface);
        if (surface >= surfacesSize_ || surface + 1 + uint8_t(surfaces_[surface]) > surfacesSize_)
            return false;
        at += layout::word::kHeadSize;
        for (int field = 0; field < kFieldCount; ++field)
            if (r[layout::word::kFields] >> field & 1) {
                if (at >= recordsSize_)
                    return false;
                at += 1 + size_t(uint8_t(records_[at]));
            }
        if (at > recordsSize_)
            return false;

        const std::string_view text = surfaceOf(r);
        uint64_t key = 0;
        for (size_t i = 2; i < 2 + 2 * kKeyCharacters; i += 2)
            key = key << 16 | (i + 1 < text.size() ? codeAt(text, i) : 0);
        keys_[e] = key;
    }
    return true;
}

MorphDictionary::Range MorphDictionary::firstCharacter(uint16_t character) const {
    unsigned row, column;
    if (!toJis(character, row, column))
        return {0, 0};
    const char* entry = firsts_ + (row * 128 + column) * 6;
    return {be32(entry), be16(entry + 4)};
}

WordMatch MorphDictionary::match(uint32_t e, size_t length, int flagShift) const {
    const char* r = record(e);
    const int flags = uint8_t(r[layout::word::kFlags]) >> flagShift;
    return {e,
            be16(r + layout::word::kPart),
            uint16_t(length),
            uint8_t(r[layout::word::kPercent]),
            uint8_t(flags & 1),
            uint8_t(flags >> 1 & 1)};
}

void MorphDictionary::lookUp(std::string_view text, size_t offset, std::vector<WordMatch>& found) {
    const Range range = firstCharacter(codeAt(text, offset));
    uint32_t from = range.first, to = range.first + range.count;
    const size_t characters = (text.size() - offset) / 2;

    // All entries from `from` to `to` begin with the same `length` characters as the text.
    for (size_t length = 1; from < to; ++length) {
        const auto next = [&](uint32_t e) -> uint16_t {
            if (length <= kKeyCharacters)
                return uint16_t(keys_[e] >> (16 * (kKeyCharacters - length)));
            const std::string_view surface = surfaceOf(record(e));
            return surface.size() >= 2 * length + 2 ? codeAt(surface, 2 * length) : uint16_t(0);
        };
        for (; from < to && next(from) == 0; ++from)
            found.push_back(match(from, length, 0));
        if (length >= characters)
            break;
        const uint16_t wanted = codeAt(text, offset + 2 * length);
        uint32_t low = from, high = to;
        while (low < high) {
            const uint32_t middle = low + (high - low) / 2;
            if (next(middle) < wanted)
                low = middle + 1;
            else
                high = middle;
        }
        from = low;
        // The end is near more often than not.
        uint32_t step = 1;
        for (high = from; high < to && next(high) == wanted; step *= 2) {
            low = high + 1;
            high = std::min(to, high + step);
        }
        while (low < high) {
            const uint32_t middle = low + (high - low) / 2;
            if (next(middle) <= wanted)
                low = middle + 1;
            else
                high = middle;
        }
        to = std::max(from, low);
        if (from < to && next(from) != wanted)
            break;
    }
}

bool MorphDictionary::search(const KJX_CONTEXT& ctx, std::string_view text,
                             std::string_view posPattern, size_t capacity, bool prefix,
                             std::vector<WordMatch>& found) {
    Range range{0, count_};
    if (text.size() >= 2)
        range = firstCharacter(codeAt(text, 0));
    const auto* expansions = ctx.dics.get<ExpansionTable>();
    const auto begin = [&](uint32_t e) { return surfaceOf(record(e)).substr(0, text.size()); };

    uint32_t e = range.first, end = range.first + range.count;
    for (uint32_t high = end; e < high;) {
        const uint32_t middle = e + (high - e) / 2;
        if (begin(middle) < text)
            e = middle + 1;
        else
            high = middle;
    }
    for (; e < end && begin(e) == text; ++e) {
        if (!prefix && surfaceOf(record(e)) != text)
            continue;
        const WordMatch word = match(e, text.size(), 2);
        if (found.size() < capacity && wildcardMatch(posName(ctx, word.posCode), posPattern))
            found.push_back(word);
        if (!expansions)
            continue;
        for (const uint16_t code : expansions->codesFor(word.posCode))
            if (found.size() < capacity) {
                found.push_back(match(e, text.size() / 2, 0));
                found.back().posCode = code;
            }
    }
    return true;
}

std::string_view MorphDictionary::field(uint32_t e, Field field) const {
    const char* r = record(e);
    if (!(r[layout::word::kFields] >> field & 1))
        return {};
    const char* at = r + layout::word::kHeadSize;
    for (int i = 0; i < field; ++i)
        if (r[layout::word::kFields] >> i & 1)
            at += 1 + uint8_t(*at);
    return {at + 1, uint8_t(*at)};
}

std::string MorphDictionary::readingText(uint32_t e) const {
    if (!(record(e)[11] >> Reading & 1))
        return std::string(surfaceOf(record(e)));
    std::string text;
    const std::string_view codes = field(e, Reading);
    for (size_t i = 0; i < codes.size(); ++i)
        if (speech::isLeadByte(uint8_t(codes[i])) && i + 1 < codes.size())
            text.append(codes.substr(i++, 2));
        else
            text += speech::kanaText(uint8_t(codes[i]));
    return text;
}

int MorphDictionary::surface(uint32_t e, char* buffer, int length) {
    return copyWhole(buffer, length, surfaceOf(record(e)));
}

int MorphDictionary::reading(uint32_t e, char* buffer, int length) {
    return copyWhole(buffer, length, readingText(e));
}

int MorphDictionary::pronunciation(uint32_t e, char* buffer, int length) {
    if (record(e)[11] >> Pronunciation & 1) {
        copyText(buffer, length, field(e, Pronunciation));
        return 1;
    }
    std::string symbols;
    const bool ok = kanaToHat(readingText(e), symbols);
    copyText(buffer, length, symbols);
    return ok;
}

int MorphDictionary::accent(uint32_t e, char* buffer, int length) {
    copyText(buffer, length, field(e, Accent));
    return 1;
}

int MorphDictionary::accentAttribute(uint32_t e, int attribute) {
    const uint16_t row = be16(record(e) + layout::word::kAccentRow);
    return row == kNoRow ? -1 : accents_.at(row, uint32_t(attribute), -1);
}

int MorphDictionary::joinClass(uint32_t e) {
    const int flags = record(e)[10];
    return 4 - ((flags & 1) * 2 + (flags >> 1 & 1)); // both, the first, the second, none
}

VariantRecord MorphDictionary::variants(uint32_t e) {
    VariantRecord record{};
    const uint16_t row = be16(this->record(e) + layout::word::kVariantRow);
    if (row != kNoRow)
        for (size_t i = 0; i < record.size(); ++i)
            record[i] = int8_t(variants_.at(row, uint32_t(i + 1), 0));
    return record;
}

bool MorphDictionary::mayFollow(uint32_t previous, uint32_t e) {
    const std::string_view list = field(e, Exclusions);
    if (list.size() < 5)
        return true;
    const uint32_t first = be16(list.data() + 1);
    const uint32_t end = std::min(first + be16(list.data() + 3), exclusionCount_);
    for (uint32_t i = first; i < end; ++i)
        if (be24(exclusions_ + size_t(i) * 3) == previous)
            return false;
    return true;
}

const char* MorphDictionary::className() const {
    return "形態素辞書";
}

} // namespace kjx
