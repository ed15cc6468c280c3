#pragma once

#include "speech/kjx/dictionary.h"

#include <span>

namespace kjx {

/// The grammar of a phrase: an automaton that steps from word to word. Its input symbols are rule
/// identifiers, classes of parts of speech.
class RuleDictionary final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::Rules;

    struct Step {
        uint16_t nextState;
        uint16_t cost;
        uint8_t receiving; // 0: keep the class of the part of speech
        uint8_t modifying;
    };

    RuleDictionary() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    /// The column of a part of speech; one that the grammar does not know has no steps.
    uint16_t columnOf(unsigned posCode) const {
        return posCode < columnOf_.size() ? columnOf_[posCode] : uint16_t(0);
    }
    std::span<const Step> steps(unsigned state, unsigned column) const {
        const size_t cell = size_t(state) * columnCount_ + column;
        return {steps_.data() + stepsFrom_[cell], stepsFrom_[cell + 1] - stepsFrom_[cell]};
    }
    /// Whether any state from `first` on has steps for a column.
    bool hasSteps(unsigned column, unsigned first = 0) const {
        for (size_t cell = first * columnCount_ + column; cell + 1 < stepsFrom_.size();
             cell += columnCount_)
            if (stepsFrom_[cell] != stepsFrom_[cell + 1])
                return true;
        return false;
    }
    bool endsPhrase(unsigned state) const { return endsPhrase_[state] != 0; }

    // The file's own view of the same tables, for test tools.
    int posCount() const { return int(ruleIds_.size()); }
    int stateCount() const { return int(endsPhrase_.size()); }
    int entryCount() const { return int(entries_.size()); }
    int ruleId(unsigned posCode) const { return ruleIds_[posCode]; }
    bool records(unsigned state, int ruleId, int& first, int& count) const;
    /// Null for a number outside the table; the texts are empty when the entry has none.
    const Step* entryOfRecord(unsigned record, const char*& first, const char*& second) const;

private:
    struct Record {
        uint16_t ruleId;
        uint16_t entry;
    };
    struct Range {
        uint32_t first, count;
    };
    struct Entry {
        Step step;
        uint32_t first, second; // offsets in the texts
    };

    bool readTables(speech::DictionaryFile& file);
    bool indexSteps();

    std::vector<uint16_t> ruleIds_; // by part-of-speech code
    std::vector<Range> states_;
    std::vector<Record> records_;
    std::vector<Entry> entries_;
    std::string firstTexts_, secondTexts_;
    std::vector<uint8_t> endsPhrase_;

    std::vector<uint16_t> columnOf_;
    size_t columnCount_ = 1; // column 0 is empty
    std::vector<uint32_t> stepsFrom_;
    std::vector<Step> steps_;
};

} // namespace kjx
