#pragma once

#include "speech/kjx/dictionary.h"

namespace kjx {

/// What it costs that a phrase of one class follows a phrase of another. A class is a pair: how a
/// phrase receives (受け) and how it modifies (係り). Most rows and columns of the table are alike;
/// only the different ones are kept.
class PhraseClasses final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::PhraseClasses;
    PhraseClasses() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    // Row: the class before; column: the class after. Classes outside the table cost nothing.
    uint16_t rowOf(unsigned receiving, unsigned modifying) const {
        return numberOf(rowOf_, receiving, modifying);
    }
    uint16_t columnOf(unsigned receiving, unsigned modifying) const {
        return numberOf(columnOf_, receiving, modifying);
    }
    int cost(uint16_t row, uint16_t column) const {
        return costs_[size_t(row) * columnCount_ + column];
    }

    size_t columnCount() const { return columnCount_; }

private:
    uint16_t numberOf(const std::vector<uint16_t>& numbers, unsigned u, unsigned k) const {
        return u < receivingCount_ && k < modifyingCount_ ? numbers[u * modifyingCount_ + k]
                                                          : uint16_t(0);
    }

    unsigned receivingCount_ = 0, modifyingCount_ = 0;
    std::vector<uint16_t> rowOf_, columnOf_; // number 0 costs nothing
    std::vector<uint16_t> costs_;
    size_t columnCount_ = 1;
};

} // namespace kjx
