#pragma once
// Words at which the speaking robot makes a gesture. The gestures are those of kMotionTableTts,
// which has to be loaded before any keyword.

#include "base/array.h"

class KEYWORD_ENTRY {
public:
    WSTRING keyword;
    bool valid = false;  ///< the motion table has this motion
    WSTRING motionTitle; ///< empty when it has not
    uint32_t motionId = 0;
    uint8_t mw = 0, inf = 0;

    void Set(const WSTRING& word, uint32_t id, uint8_t mwFlag, uint8_t infFlag);
    void Revalidate();

    bool Write(FILEWRITER& writer) const;
    bool Read(FILEREADER& reader);

    bool operator==(const KEYWORD_ENTRY&) const = default;
};

struct KEYWORD_MATCH {
    int position = 0; ///< of the keyword's first unit in the text
    uint32_t motionId = 0;
    uint8_t mw = 0, inf = 0;

    bool operator==(const KEYWORD_MATCH&) const = default;
};

/// In the owner's order. A plain value: copies are independent.
class KEYWORD_TABLE {
public:
    /// Appends those keywords of a shipped file whose motion is known.
    bool Load(const char16_t* path);

    int GetCount() const { return int(entries_.size()); }
    /// Null outside the table; valid until it changes.
    const KEYWORD_ENTRY* GetAt(int index) const;
    int FindKeyword(const char16_t* text) const; ///< -1 when it is not there

    /// Appends. False, with nothing changed, unless `slot` is a motion of kMotionTableTts, and for
    /// a keyword that is there already, unless that one is to be replaced.
    bool AddKeyword(const WSTRING& keyword, int table, int slot, bool replace);
    bool RemoveAt(int index);
    void Clear() { entries_.clear(); }

    /// Where the keywords stand in a text, also inside longer words, by position. One that follows
    /// the last too closely for a gesture of its own is left out.
    ARRAY<KEYWORD_MATCH> MatchKeywords(const char16_t* text) const;

    bool Write(FILEWRITER& writer) const;
    /// Keeps keywords whose motion is gone. False, with nothing changed, for a damaged section.
    bool Read(FILEREADER& reader);

    bool operator==(const KEYWORD_TABLE&) const = default;

private:
    ARRAY<KEYWORD_ENTRY> entries_;
};
