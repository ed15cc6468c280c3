#pragma once

#include "speech/kjx/dictionary.h"

#include <span>

namespace kjx {

/// Further parts of speech that a word of one part of speech also stands for.
class ExpansionTable final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::Expansion;
    ExpansionTable() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    std::span<const uint16_t> codesFor(uint16_t posCode) const;

private:
    struct Row {
        uint16_t source;
        uint32_t first, count;
    };
    std::vector<Row> rows_; // by source code; the first of a file's equal rows
    std::vector<uint16_t> codes_;
};

/// Carried with a context; no step of the analysis asks it.
class DependencyTable final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::Dependencies;
    DependencyTable() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

private:
    unsigned rows_ = 0, columns_ = 0;
    std::vector<uint16_t> values_;
};

} // namespace kjx
