#pragma once
// Joins the words of a sentence to accent phrases.

#include "speech/tts/rules.h"

namespace tts {

/// "\koe=surface=reading=accent\" in a text: how a word is read from there on.
struct ReadingOverride {
    std::string surface, reading;
    int accent = -1;
};

enum class SentenceKind { Statement, Question, Exclamation };

class PhraseBuilder {
public:
    PhraseBuilder(WordChain& words, const RuleFile& wordRules, const RuleFile& phraseRules)
        : words_(words), wordRules_(wordRules), phraseRules_(phraseRules) {}

    /// Afterwards every record of the chain is one phrase, with the rule for the boundary behind
    /// it.
    void build(const std::vector<ReadingOverride>& overrides);

private:
    void readNumbers();
    void applyOverrides(const std::vector<ReadingOverride>& overrides);
    void runGroup(const RuleFile::Group& group);
    void runWordByWord(const RuleFile::Group& group);
    int apply(const Rule& rule, int index, bool& merged);
    void moveAccents();
    void placePhraseRules();

    WordChain& words_;
    const RuleFile& wordRules_;
    const RuleFile& phraseRules_;
};

/// The accent formulas of the rules ("a1+1"). False for one that does not exist.
bool ChangeSingle(TTS_WORD& word, std::string_view formula);
bool Fuse(TTS_WORD& word, const TTS_WORD& next, std::string_view formula);
void Compound(TTS_WORD& word, const TTS_WORD& next);

} // namespace tts
