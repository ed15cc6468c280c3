#pragma once
// The last step: accent phrases become the symbols that the synthesizer reads. Everything but the
// split marks '|' is a unit of two characters:
//
//     ka sA        moras; a capital vowel is whispered, xx is ん, QQ is っ, a vowel alone lengthens
//     '5           the accent lies on the mora before it, with this strength
//     //           the next accent phrase begins
//     ,1 ,, ?0     a pause of tenths or a whole one; the end of a question
//     .. ?? !!     the end of the sentence
//
// A mark '|' follows each word, so that the text can be cut into one record a word.

#include "speech/tts/phrases.h"

namespace tts {

struct PitchStep {
    const char* level; // of a phrase rule
    int change;
};

extern const std::array<TextPair, 236> kMoraSymbols; // the first row that fits counts
extern const std::array<PitchStep, 40> kPitchSteps;

/// The synthesizer takes no longer accent phrase.
inline constexpr int kLongestPhrase = 48;

/// Mora symbols of a pronunciation. `before` is the sound that a leading '-' lengthens. Syllables
/// that no symbol exists for are left out.
std::string ToMoraSymbols(std::string_view pronunciation, char before);

/// Writes the chain of phrases as one sentence.
class SymbolWriter {
public:
    explicit SymbolWriter(WordChain& words) : words_(words) {}

    std::string write();

private:
    enum class Mode { BetweenPhrases, SentenceStart };

    void WritePhrase(int index);
    void WritePhraseRule(std::string_view level, int pause, int index, Mode mode);
    void writeQuestionEnd();
    void finish(SentenceKind kind);
    SentenceKind sentenceKind() const;

    void openPart(const Part& part, bool flat);
    void writeAccent(int index, bool firstPart);
    void writeFlatEnd(int index, bool firstPart);
    void joinAccent(int digit, bool flat);
    void emphasize(int index);

    // The text ends in units and, behind them, split marks.
    size_t unitsEnd() const;
    std::string_view lastUnit() const;
    size_t unitFromEnd(size_t back) const;
    bool endsWith(std::string_view firsts) const;
    void dropLastUnit() { text_.erase(unitsEnd() - 2, 2); }
    void dropBoundaries();
    bool hasOpenAccent() const;
    void setLastAccentDigit(char digit);

    bool stepPitch(std::string_view level);

    WordChain& words_;
    std::string text_;
    int digit_ = 5;        // pitch of the phrase
    int base_ = 5;         // where its steps start from
    bool flatRun_ = false; // the phrase before was flat too
    int pending_ = 0;      // pitch that the rest of a number keeps
    char lastSound_ = 0;   // that a long-vowel mark at the start of a word goes on with
    std::string_view level_;
};

/// From the prepared words of a sentence to its symbols.
std::string BuildAndWrite(WordChain& words, const RuleFile& wordRules, const RuleFile& phraseRules,
                          const std::vector<ReadingOverride>& overrides);

/// Puts a boundary into accent phrases that are too long for the synthesizer.
void limitPhrases(std::string& symbols);

} // namespace tts
