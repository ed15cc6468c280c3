#include "speech/kjx/ruledictionary.h"

#include "speech/dict/layout.h"

#include <algorithm>
#include <utility>

namespace kjx {

namespace layout = speech::layout;

using speech::be16;
using speech::be32;
using speech::DictionaryFile;

namespace {

constexpr uint32_t kNoText = 0xFFFFFFFF;
constexpr size_t kMaxTableCells = 1 << 24; // far above any grammar; a damaged file asks for more

bool readPool(DictionaryFile& file, uint32_t offset, uint32_t size, std::string& texts) {
    const char* pool = file.records(offset, size, 1);
    if (pool)
        texts.assign(pool, size);
    return pool || !size;
}

} // namespace

std::unique_ptr<KJX_DIC> RuleDictionary::load(const KJX_CONTEXT&, const char* path) {
    auto file = DictionaryFile::read(path);
    auto dic = std::make_unique<RuleDictionary>();
    return file && dic->readTables(*file) && dic->indexSteps() ? std::move(dic) : nullptr;
}

bool RuleDictionary::readTables(DictionaryFile& file) {
    const uint32_t stateCount = file.word(layout::grammar::kStateCount),
                   recordCount = file.word(layout::grammar::kStepCount),
                   entryCount = file.word(layout::grammar::kEntryCount),
                   posCount = file.word(layout::grammar::kRuleIdCount),
                   endCount = file.word(layout::grammar::kEndCount);
    const char* states = file.records(file.word(layout::grammar::kStates), stateCount, 8);
    const char* records = file.records(file.word(layout::grammar::kSteps), recordCount, 4);
    const char* entries =
        file.records(file.word(layout::grammar::kEntries), entryCount, layout::entry::kSize);
    const char* ruleIds = file.records(file.word(layout::grammar::kRuleIds), posCount, 2);
    const char* ends = file.records(file.word(layout::grammar::kEnds), endCount, 1);
    if (!states || !records || !entries || !ruleIds || !ends || !stateCount ||
        stateCount > 0xFFFF || endCount < stateCount ||
        !readPool(file, file.word(layout::grammar::kFirstTexts),
                  file.word(layout::grammar::kFirstTextCount), firstTexts_) ||
        !readPool(file, file.word(layout::grammar::kSecondTexts),
                  file.word(layout::grammar::kSecondTextCount), secondTexts_))
        return false;

    states_.resize(stateCount);
    for (uint32_t i = 0; i < stateCount; ++i) {
        states_[i] = {be32(states + size_t(i) * 8), be32(states + size_t(i) * 8 + 4)};
        if (uint64_t(states_[i].first) + states_[i].count > recordCount)
            return false;
        endsPhrase_.push_back(ends[i] == 1);
    }
    records_.resize(recordCount);
    for (uint32_t i = 0; i < recordCount; ++i) {
        records_[i] = {be16(records + size_t(i) * 4), be16(records + size_t(i) * 4 + 2)};
        if (records_[i].entry >= entryCount)
            return false;
    }
    entries_.resize(entryCount);
    for (uint32_t i = 0; i < entryCount; ++i) {
        const char* e = entries + size_t(i) * layout::entry::kSize;
        entries_[i] = {{be16(e + layout::entry::kNextState), be16(e + layout::entry::kCost),
                        uint8_t(be16(e + layout::entry::kReceiving)),
                        uint8_t(be16(e + layout::entry::kModifying))},
                       be32(e + layout::entry::kFirstText),
                       be32(e + layout::entry::kSecondText)};
        const Entry& entry = entries_[i];
        if (entry.step.nextState >= stateCount ||
            (entry.first != kNoText && entry.first >= firstTexts_.size()) ||
            (entry.second != kNoText && entry.second >= secondTexts_.size()))
            return false;
    }
    for (uint32_t i = 0; i < posCount; ++i)
        ruleIds_.push_back(be16(ruleIds + size_t(i) * 2));
    return true;
}

// A column for each identifier in use, then the steps of every state by column.
bool RuleDictionary::indexSteps() {
    std::vector<uint16_t> columnOfId(0x10000, 0);
    for (const uint16_t id : ruleIds_) {
        if (!columnOfId[id])
            columnOfId[id] = uint16_t(columnCount_++);
        columnOf_.push_back(columnOfId[id]);
    }
    if (columnCount_ > 0xFFFF || states_.size() * columnCount_ > kMaxTableCells)
        return false;
    stepsFrom_.reserve(states_.size() * columnCount_ + 1);
    steps_.reserve(records_.size());
    std::vector<uint32_t> places(columnCount_);
    for (const Range& state : states_) {
        const auto begin = records_.begin() + state.first, end = begin + state.count;
        std::fill(places.begin(), places.end(), 0);
        for (auto r = begin; r != end; ++r)
            ++places[columnOfId[r->ruleId]];
        places[0] = 0; // identifiers that no part of speech has
        for (uint32_t& place : places) {
            stepsFrom_.push_back(uint32_t(steps_.size()));
            steps_.resize(steps_.size() + std::exchange(place, stepsFrom_.back()));
        }
        for (auto r = begin; r != end; ++r)
            if (const uint16_t column = columnOfId[r->ruleId])
                steps_[places[column]++] = entries_[r->entry].step;
        if (steps_.size() > kMaxTableCells)
            return false;
    }
    stepsFrom_.push_back(uint32_t(steps_.size()));
    return true;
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

const RuleDictionary::Step* RuleDictionary::entryOfRecord(unsigned record, const char*& first,
                                                          const char*& second) const {
    if (record >= records_.size())
        return nullptr;
    const Entry& entry = entries_[records_[record].entry];
    first = entry.first == kNoText ? "" : firstTexts_.c_str() + entry.first;
    second = entry.second == kNoText ? "" : secondTexts_.c_str() + entry.second;
    return &entry.step;
}

} // namespace kjx
