#pragma once
// Inline tags: \name=value\ between two backslashes. They are taken out before the analysis and put
// back in front of the symbols of the word they stood at. Two backslashes are one written
// backslash.

#include "speech/tts/phrases.h"

#include <string>
#include <vector>

namespace tts {

struct InlineTag {
    int position = 0; // in the text without tags
    std::string text;
    bool known = false; // unknown ones are dropped
};

struct TaggedText {
    std::string plain;
    std::vector<InlineTag> tags;
    std::vector<ReadingOverride> overrides; // of "\koe=" tags
};

TaggedText parseTags(std::string_view text);

/// The symbols of one word, tags in front.
struct SymbolRecord {
    std::string text;
    int position = 0;
};

/// Cuts the symbols of a sentence at their split marks and puts the tags back.
class TagWriter {
public:
    explicit TagWriter(std::vector<InlineTag> tags) : tags_(std::move(tags)) {}

    /// `boundaries` are the starts of the sentence's words and the end of the last. `lastSentence`
    /// lets the tags behind it stay here.
    std::vector<SymbolRecord> write(std::string_view symbols, const std::vector<int>& boundaries,
                                    bool lastSentence);

    /// All tags that are left, without symbols.
    SymbolRecord rest();

private:
    void takeTags(SymbolRecord& record, int end);
    void addSymbols(std::string& out, std::string_view symbols);

    std::vector<InlineTag> tags_;
    size_t next_ = 0;
    bool emphasis_ = false; // the current word is emphasised
    std::string pending_;   // waits for the start of an accent phrase
    bool phraseStart_ = true;
};

} // namespace tts
