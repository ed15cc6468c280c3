#include "speech/kjx/ruledictionary.h"

#include <algorithm>
#include <cstring>

namespace kjx {

using speech::be16;
using speech::be32;
using speech::DictionaryFile;

namespace {

constexpr uint32_t kNoText = 0xFFFFFFFF;
constexpr size_t kMaxTableCells = 1 << 24; // far above any grammar; a damaged file asks for more

bool readText(DictionaryFile& file, uint32_t pool, uint32_t size, uint32_t offset,
              std::string& text) {
    if (offset == kNoText)
        return true;
    const char* texts = file.records(pool, size, 1);
    if (!texts || offset >= size)
        return false;
    text.assign(texts + offset, strnlen(texts + offset, size - offset));
    return text.size() <= kMaxDictionaryText;
}

} // namespace

std::unique_ptr<KJX_DIC> RuleDictionary::load(const KJX_CONTEXT&, const char* path) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return nullptr;
    const uint32_t stateCount = file->word(132), recordCount = file->word(140),
                   entryCount = file->word(148), posCount = file->word(156),
                   endCount = file->word(164);
    const char* states = file->records(file->word(128), stateCount, 8);
    const char* records = file->records(file->word(136), recordCount, 4);
    const char* entries = file->records(file->word(144), entryCount, 20);
    const char* ruleIds = file->records(file->word(152), posCount, 2);
    const char* ends = file->records(file->word(160), endCount, 1);
    if (!states || !records || !entries || !ruleIds || !ends || !stateCount ||
        stateCount > 0xFFFF || endCount < stateCount)
        return nullptr;

    auto dic = std::make_unique<RuleDictionary>();
    for (uint32_t i = 0; i < entryCount; ++i) {
        const char* e = entries + size_t(i) * 20;
        Entry entry{
            {be16(e + 8), be16(e + 10), uint8_t(be16(e + 12)), uint8_t(be16(e + 14))}, {}, {}};
        if (entry.step.nextState >= stateCount ||
            !readText(*file, file->word(168), file->word(172), be32(e), entry.first) ||
            !readText(*file, file->word(176), file->word(180), be32(e + 4), entry.second))
            return nullptr;
        dic->entries_.push_back(std::move(entry));
    }
    for (uint32_t i = 0; i < recordCount; ++i) {
        const Record record{be16(records + size_t(i) * 4), be16(records + size_t(i) * 4 + 2)};
        if (record.entry >= entryCount)
            return nullptr;
        dic->records_.push_back(record);
    }
    for (uint32_t i = 0; i < stateCount; ++i) {
        const Range range{be32(states + size_t(i) * 8), be32(states + size_t(i) * 8 + 4)};
        if (uint64_t(range.first) + range.count > recordCount)
            return nullptr;
        dic->states_.push_back(range);
    }
    for (uint32_t i = 0; i < posCount; ++i)
        dic->ruleIds_.push_back(be16(ruleIds + size_t(i) * 2));
    for (uint32_t i = 0; i < stateCount; ++i)
        dic->endsPhrase_.push_back(ends[i] == 1);

    // A column for each identifier in use, then the steps of every state by column.
    std::vector<uint16_t> columnOfId(0x10000, 0);
    for (const uint16_t id : dic->ruleIds_) {
        if (!columnOfId[id])
            columnOfId[id] = uint16_t(dic->columnCount_++);
        dic->columnOf_.push_back(columnOfId[id]);
    }
    if (dic->columnCount_ > 0xFFFF || stateCount * dic->columnCount_ > kMaxTableCells)
        return nullptr;
    std::vector<std::vector<Step>> row(dic->columnCount_);
    for (const Range& state : dic->states_) {
        for (auto& steps : row)
            steps.clear();
        for (uint32_t r = state.first; r < state.first + state.count; ++r)
            if (const uint16_t column = columnOfId[dic->records_[r].ruleId])
                row[column].push_back(dic->entries_[dic->records_[r].entry].step);
        for (const auto& steps : row) {
            dic->stepsFrom_.push_back(uint32_t(dic->steps_.size()));
            dic->steps_.insert(dic->steps_.end(), steps.begin(), steps.end());
        }
        if (dic->steps_.size() > kMaxTableCells)
            return nullptr;
    }
    dic->stepsFrom_.push_back(uint32_t(dic->steps_.size()));
    return dic;
}

bool RuleDictionary::records(unsigned state, int ruleId, int& first, int& count) const {
    first = -1;
    count = 0;
    if (state >= states_.size())
        return false;
    const auto begin = records_.begin() + states_[state].first;
    const auto [from, to] =
        std::equal_range(begin, begin + states_[state].count, Record{uint16_t(ruleId), 0},
                         [](const Record& a, const Record& b) { return a.ruleId < b.ruleId; });
    if (from == to)
        return false;
    first = int(from - records_.begin());
    count = int(to - from);
    return true;
}

const RuleDictionary::Entry* RuleDictionary::entryOfRecord(unsigned record) const {
    return record < records_.size() ? &entries_[records_[record].entry] : nullptr;
}

} // namespace kjx
