#pragma once
// What the analysis asks for every pair of words and phrases, drawn together from pos.dic, mtx.dic,
// rule.dic and pccls.dic.

#include "speech/kjx/connection.h"
#include "speech/kjx/contextrows.h"
#include "speech/kjx/phraseclasses.h"
#include "speech/kjx/ruledictionary.h"

#include <optional>

namespace kjx {

struct PosInfo {
    uint16_t cost = 0;
    uint8_t receiving = 0, modifying = 0;
    uint16_t row = 0, column = 0; // in the connection matrix
    uint16_t rule = 0;            // column of the rule dictionary
};

/// A phrase class number and its places in the table of phrase costs.
struct PhraseClassInfo {
    uint16_t row = 0, column = 0;
};

class Grammar {
public:
    /// Follows a change of the dictionaries. False while a required one is missing.
    bool update(KJX_CONTEXT& ctx);

    const PosInfo& pos(uint16_t code) const {
        return code < pos_.size() ? pos_[code] : unknownPos_;
    }
    const ConnectionMatrix& matrix() const { return *matrix_; }
    const RuleDictionary& rules() const { return *rules_; }

    // A phrase class is receiving value x number of modifying values + modifying value.
    uint16_t phraseClass(unsigned receiving, unsigned modifying) const {
        return uint16_t(receiving * modifyingCount_ + modifying);
    }
    unsigned receivingOf(uint16_t phraseClass) const { return phraseClass / modifyingCount_; }
    unsigned modifyingOf(uint16_t phraseClass) const { return phraseClass % modifyingCount_; }
    const PhraseClassInfo& classInfo(uint16_t phraseClass) const {
        return phraseClass < classes_.size() ? classes_[phraseClass] : unknownClass_;
    }
    int phraseCost(uint16_t rowBefore, uint16_t columnAfter) const {
        return phraseClasses_ ? phraseClasses_->cost(rowBefore, columnAfter) : 0;
    }
    size_t phraseColumns() const { return phraseClasses_ ? phraseClasses_->columnCount() : 1; }
    /// Value symbols of a phrase class.
    const char* receivingSymbol(uint16_t phraseClass) const;
    const char* modifyingSymbol(uint16_t phraseClass) const;

    const ContextRows& contextRows(uint16_t posCode) const {
        return posCode < contextRows_.size() ? contextRows_[posCode] : noRows_;
    }
    /// For the first word behind a phrase of this class, or for the first one of the sentence.
    uint64_t contextRowsAfter(std::optional<uint16_t> phraseClass) const {
        if (!phraseClass)
            return rowsAtHead_;
        const unsigned modifying = modifyingOf(*phraseClass);
        return modifying < rowsAfter_.size() ? rowsAfter_[modifying] : rowsAtHead_;
    }

private:
    const ConnectionMatrix* matrix_ = nullptr;
    const RuleDictionary* rules_ = nullptr;
    const PhraseClasses* phraseClasses_ = nullptr;
    std::vector<PosInfo> pos_;
    std::vector<PhraseClassInfo> classes_;
    std::vector<ContextRows> contextRows_;
    std::vector<uint64_t> rowsAfter_; // by modifying value
    uint64_t rowsAtHead_ = 0;
    std::vector<std::string> receivingSymbols_, modifyingSymbols_;
    unsigned modifyingCount_ = 1;
    PosInfo unknownPos_;
    PhraseClassInfo unknownClass_;
    ContextRows noRows_;
    unsigned version_ = 0;
};

} // namespace kjx
