#include "speech/dict/wordattr.h"

#include "speech/dict/dictionaryfile.h"
#include "speech/dict/hat.h"
#include "speech/dict/layout.h"
#include "speech/dict/masks.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

using speech::be16;
using speech::be32;
using speech::DictionaryFile;

namespace {

namespace layout = speech::layout;

constexpr int kMaxColumns = 32;
constexpr uint32_t kMaxPosEntries = 0x10000; // codes are 16 bits
constexpr size_t kMaxNameBytes = 515;

/// The handles that callers see, with the tables that they point into.
struct AttributeHandle : KJX_ATTR_DIC {
    std::vector<KJX_ATTR_REC> attributeTable;
    std::vector<uint32_t> valueTable;
};

struct PosHandle : KJX_POS_DIC {
    std::vector<KJX_POS_ENTRY> entryTable;
    std::vector<uint16_t> valueTable;
    std::vector<int32_t> columnTable;
};

void unmask(DictionaryFile& file) {
    speech::applyMask(file.body(), file.bodySize(), speech::kWordAttributeMask);
}

void handOut(DictionaryFile& file, void** body, char* header, int headerLength) {
    if (header && headerLength > 0)
        std::strncpy(header, file.header(), size_t(headerLength));
    *body = file.releaseBody();
}

const KJX_ATTR_REC* attributeAt(const KJX_ATTR_DIC* dic, int attribute) {
    return attribute >= 0 && attribute < dic->attributeCount ? &dic->attributes[attribute]
                                                             : nullptr;
}

const KJX_POS_ENTRY* entryAt(const KJX_POS_DIC* dic, int code) {
    code &= 0xFFFF;
    return code < dic->entryCount ? &dic->entries[code] : nullptr;
}

bool readAttributes(DictionaryFile& file, AttributeHandle& dic) {
    const uint32_t count = file.word(layout::attributes::kCount),
                   valueCount = file.word(layout::attributes::kValueCount);
    const uint32_t names = file.word(layout::attributes::kNames),
                   symbols = file.word(layout::attributes::kSymbols);
    const char* attributes = file.records(file.word(layout::attributes::kTable), count, 16);
    const char* values = file.records(file.word(layout::attributes::kValues), valueCount, 4);
    if (!attributes || !values || !file.records(names, 0, 1) || !file.records(symbols, 0, 1))
        return false;

    dic.attributeTable.reserve(count);
    for (const char* p = attributes; p < attributes + 16 * size_t(count); p += 16) {
        const KJX_ATTR_REC record{be32(p), be32(p + 4), be32(p + 8), be32(p + 12)};
        if (!file.holdsText(names, record.name) ||
            uint64_t(record.firstValue) + record.valueCount > valueCount)
            return false;
        dic.attributeTable.push_back(record);
    }
    dic.valueTable.reserve(valueCount);
    for (const char* p = values; p < values + 4 * size_t(valueCount); p += 4) {
        if (!file.holdsText(symbols, be32(p)))
            return false;
        dic.valueTable.push_back(be32(p));
    }

    dic.attributes = dic.attributeTable.data();
    dic.attributeCount = int32_t(count);
    dic.values = dic.valueTable.data();
    dic.valueCount = int32_t(valueCount);
    dic.names = file.records(names, 0, 1);
    dic.nameWord = int32_t(file.word(layout::attributes::kNamesSize));
    dic.symbols = file.records(symbols, 0, 1);
    dic.symbolWord = int32_t(file.word(layout::attributes::kSymbolsSize));
    return true;
}

/// Which attribute each column draws its values from: the value symbols of "POS属性" name them.
bool readColumns(const KJX_ATTR_DIC* attributes, uint32_t count, std::vector<int32_t>& columns) {
    const int names = KjxAdGetAttrNo(attributes, "POS属性");
    if (names < 0 || count > kMaxColumns || int(count) > KjxAdGetAttrValNum(attributes, names))
        return false;
    for (int column = 0; column < int(count); ++column) {
        const int attribute =
            KjxAdGetAttrNo(attributes, KjxAdGetAttrValSym(attributes, names, column));
        if (attribute < 0)
            return false;
        columns.push_back(attribute);
    }
    return true;
}

bool readEntries(DictionaryFile& file, const KJX_ATTR_DIC* attributes, PosHandle& dic) {
    const uint32_t columns = file.word(layout::parts::kColumnCount),
                   count = file.word(layout::parts::kCount);
    if (count > kMaxPosEntries || !readColumns(attributes, columns, dic.columnTable))
        return false;
    const char* p = file.records(file.word(layout::parts::kEntries), count, 2 * columns + 8);
    if (!p)
        return false;

    dic.valueTable.resize(size_t(count) * columns);
    dic.entryTable.reserve(count);
    for (uint32_t code = 0; code < count; ++code, p += 8) {
        uint16_t* values = dic.valueTable.data() + size_t(code) * columns;
        for (uint32_t column = 0; column < columns; ++column, p += 2) {
            values[column] = be16(p);
            if (values[column] >= KjxAdGetAttrValNum(attributes, dic.columnTable[column]))
                return false;
        }
        dic.entryTable.push_back({values, be16(p), be16(p + 2), be16(p + 4), be16(p + 6)});
    }

    dic.entries = dic.entryTable.data();
    dic.columns = dic.columnTable.data();
    dic.columnWord = int32_t(file.word(layout::parts::kColumns));
    dic.entryCount = int32_t(count);
    dic.columnCount = int32_t(columns);
    return true;
}

} // namespace

extern "C" {

int KjxAdLoad(const char* path, KJX_ATTR_DIC** dic, void** body, char* header, int headerLength) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return 0;
    auto handle = std::make_unique<AttributeHandle>();
    handle->masked = int32_t(file->word(layout::attributes::kIsMasked));
    if (handle->masked)
        unmask(*file);
    if (!readAttributes(*file, *handle))
        return 0;
    handOut(*file, body, header, headerLength);
    *dic = handle.release();
    return 1;
}

int KjxAdUnload(KJX_ATTR_DIC* dic, void* body) {
    delete[] static_cast<char*>(body);
    delete static_cast<AttributeHandle*>(dic);
    return 1;
}

int KjxAdGetAttrNum(const KJX_ATTR_DIC* dic) {
    return dic->attributeCount;
}

const char* KjxAdGetAttrName(const KJX_ATTR_DIC* dic, int attribute) {
    const KJX_ATTR_REC* record = attributeAt(dic, attribute);
    return record ? dic->names + record->name : "";
}

int KjxAdGetAttrNo(const KJX_ATTR_DIC* dic, const char* name) {
    for (int i = 0; i < dic->attributeCount; ++i)
        if (!std::strcmp(KjxAdGetAttrName(dic, i), name))
            return i;
    return -1;
}

int KjxAdGetAttrType(const KJX_ATTR_DIC* dic, int attribute) {
    const KJX_ATTR_REC* record = attributeAt(dic, attribute);
    return record ? int(record->type) : 0;
}

int KjxAdGetAttrValNum(const KJX_ATTR_DIC* dic, int attribute) {
    const KJX_ATTR_REC* record = attributeAt(dic, attribute);
    return record ? int(record->valueCount) : 0;
}

const char* KjxAdGetAttrValSym(const KJX_ATTR_DIC* dic, int attribute, int value) {
    const KJX_ATTR_REC* record = attributeAt(dic, attribute);
    if (!record || value < 0 || uint32_t(value) >= record->valueCount)
        return "";
    return dic->symbols + dic->values[record->firstValue + uint32_t(value)];
}

int KjxAdGetAttrValVal(const KJX_ATTR_DIC* dic, int attribute, const char* symbol) {
    const int count = KjxAdGetAttrValNum(dic, attribute);
    for (int value = 0; value < count; ++value)
        if (!std::strcmp(KjxAdGetAttrValSym(dic, attribute, value), symbol))
            return value;
    return -1;
}

int KjxPdLoad(const char* path, const KJX_ATTR_DIC* attributes, KJX_POS_DIC** dic, void** body,
              char* header, int headerLength) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return 0;
    auto handle = std::make_unique<PosHandle>();
    handle->masked = int32_t(file->word(layout::parts::kIsMasked));
    if (handle->masked)
        unmask(*file);
    if (!readEntries(*file, attributes, *handle))
        return 0;
    handOut(*file, body, header, headerLength);
    *dic = handle.release();
    return 1;
}

int KjxPdUnload(KJX_POS_DIC* dic, void* body) {
    delete[] static_cast<char*>(body);
    delete static_cast<PosHandle*>(dic);
    return 1;
}

int KjxPdGetEntryNum(const KJX_POS_DIC* dic) {
    return dic->entryCount;
}

int KjxPdGetWordAttrVal(const KJX_POS_DIC* dic, int code, int column) {
    const KJX_POS_ENTRY* entry = entryAt(dic, code);
    return entry && column >= 0 && column < dic->columnCount ? entry->values[column] : 0;
}

const char* KjxPdGetWordAttrSym(const KJX_POS_DIC* dic, const KJX_ATTR_DIC* attributes, int code,
                                int column) {
    if (!entryAt(dic, code) || column < 0 || column >= dic->columnCount)
        return "";
    return KjxAdGetAttrValSym(attributes, dic->columns[column],
                              KjxPdGetWordAttrVal(dic, code, column));
}

int KjxPdGetCost(const KJX_POS_DIC* dic, int code) {
    const KJX_POS_ENTRY* entry = entryAt(dic, code);
    return entry ? entry->cost : 0;
}

int KjxPdGetRuleId(const KJX_POS_DIC* dic, int code) {
    const KJX_POS_ENTRY* entry = entryAt(dic, code);
    return entry ? entry->ruleId : 0;
}

int KjxPdGetDepU(const KJX_POS_DIC* dic, int code) {
    const KJX_POS_ENTRY* entry = entryAt(dic, code);
    return entry ? entry->receiving & 0xFF : 0;
}

int KjxPdGetDepK(const KJX_POS_DIC* dic, int code) {
    const KJX_POS_ENTRY* entry = entryAt(dic, code);
    return entry ? entry->modifying & 0xFF : 0;
}

int KjxPdGetSym(const KJX_POS_DIC* dic, const KJX_ATTR_DIC* attributes, int code, char* buffer,
                int length) {
    if (!entryAt(dic, code) || !buffer || length < 1)
        return 0;
    size_t used = 0;
    buffer[0] = 0;
    // A piece that does not fit is skipped, and later ones still get their chance.
    const auto append = [&](const char* text) {
        const size_t size = std::strlen(text);
        if (used + size < size_t(length)) {
            std::memcpy(buffer + used, text, size + 1);
            used += size;
        }
    };
    for (int column = 0; column < dic->columnCount; ++column) {
        if (used)
            append(":");
        append(KjxPdGetWordAttrSym(dic, attributes, code, column));
    }
    return 1;
}

int KjxPdGetPosCodeFromSym(const KJX_POS_DIC* dic, const KJX_ATTR_DIC* attributes,
                           const char* name) {
    // ":" is no trail byte, so it can be searched for byte by byte.
    std::string text(name, strnlen(name, kMaxNameBytes));
    const char* fields[kMaxColumns];
    std::fill(std::begin(fields), std::end(fields), "");
    char* rest = text.data();
    for (int column = 0; column < dic->columnCount && rest; ++column) {
        fields[column] = rest;
        rest = std::strchr(rest, ':');
        if (rest)
            *rest++ = 0;
    }

    for (int code = 0; code < dic->entryCount; ++code) {
        int column = 0;
        while (column < dic->columnCount &&
               !std::strcmp(KjxPdGetWordAttrSym(dic, attributes, code, column), fields[column]))
            ++column;
        if (column == dic->columnCount)
            return code;
    }
    return kKjxNoPos;
}

int KjxMkHat(const char* kana, char* symbols, int length) {
    if (!symbols || length < 1)
        return 1;
    std::string text;
    if (speech::kanaToSymbols(kana, text))
        speech::devoice(text);
    if (text.size() >= size_t(length)) // cut behind a whole mora
        text.resize(length < 2 ? 0 : text.find_last_of(speech::kMoraEnds, size_t(length) - 2) + 1);
    std::memcpy(symbols, text.c_str(), text.size() + 1);
    return 1;
}

int KjxCheckHat(const char*) {
    return 1;
}

} // extern "C"
