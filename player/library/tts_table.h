#pragma once

#include "base/array.h"

struct TTS_ENTRY {
    WSTRING title, text, engine;
};

/// Ready-made texts for speaking, from a shipped file.
class TTS_TABLE {
public:
    /// False, with the table as it was, when the file cannot be read.
    bool Load(const char16_t* path);

    int GetCount() const { return int(entries_.size()); }
    /// Empty texts outside the table.
    TTS_ENTRY GetEntry(int index) const {
        return index >= 0 && index < GetCount() ? entries_[index] : TTS_ENTRY();
    }

private:
    ARRAY<TTS_ENTRY> entries_;
};
