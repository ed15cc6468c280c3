#pragma once
// mtx.dic says which part of speech may follow which; connect.dic has rules for characters with
// several readings.

#include "speech/kjx/worddictionary.h"

#include <span>

namespace kjx {

/// A bit for each pair of parts of speech. Most rows and columns are alike, so the matrix is kept
/// small by numbering the different ones.
class ConnectionMatrix final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::Matrix;
    ConnectionMatrix() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    /// The number of a part of speech's row (as the word before) or column (as the word after). A
    /// code outside the matrix has one that connects with nothing.
    uint16_t rowOf(unsigned posCode) const {
        return posCode < rowOf_.size() ? rowOf_[posCode] : uint16_t(0);
    }
    uint16_t columnOf(unsigned posCode) const {
        return posCode < columnOf_.size() ? columnOf_[posCode] : uint16_t(0);
    }
    bool connects(uint16_t row, uint16_t column) const {
        return bits_[size_t(row) * columnCount_ + column] != 0;
    }
    bool posConnects(unsigned left, unsigned right) const {
        return connects(rowOf(left), columnOf(right));
    }

private:
    std::vector<uint16_t> rowOf_, columnOf_; // number 0 is all zeros
    std::vector<uint8_t> bits_;
    size_t columnCount_ = 1;
};

/// What a rule looks at in the neighbour of the judged word.
struct NeighbourWord {
    std::string_view surface;
    std::string_view reading;
    uint16_t posCode;
};

class ConnectionRules final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::Connection;
    enum Side : uint16_t { Before, After };

    ConnectionRules() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    /// The first rule of a side whose condition the neighbour meets, or -1.
    int find(Side side, const NeighbourWord& neighbour) const;
    /// The rule's weight, in percent, for a word with these readings.
    int weight(int rule, const VariantRecord& judged) const;
    bool empty() const { return rules_.empty(); }

private:
    struct Rule {
        uint16_t side;
        int16_t variant; // which character
        uint16_t expected;
        uint16_t whenEqual, whenOther, whenUnset;
        std::string surface, reading; // "*": any
        uint16_t posCode;             // 0xFFFF: any
    };
    std::vector<Rule> rules_;
};

} // namespace kjx
