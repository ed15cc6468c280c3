#pragma once

#include "base/array.h"

/// Comma-separated text. A field in double quotes may hold commas and line breaks, and a doubled
/// quote stands for one. Rows may differ in length.
class CSVTABLE {
public:
    /// False, with the rows unchanged, when a quote is never closed.
    bool ParseText(const char16_t* text);
    const ARRAY<STRINGLIST>& GetRows() const { return rows_; }

private:
    ARRAY<STRINGLIST> rows_;
};
