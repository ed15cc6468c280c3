#pragma once
// The accent rules: arule.dic joins words to accent phrases, frule.dic decides what stands between
// the phrases. Both are compiled from resources/speech/accent. The files are checked and decoded
// when they are read, so that matching touches no file bytes.

#include "speech/tts/word.h"

#include <bitset>
#include <memory>
#include <string>
#include <vector>

namespace tts {

inline constexpr int kRuleGroups = 80;
inline constexpr int kFirstPhraseLevel = 4, kPhraseLevels = 7;

using ClassSet = std::bitset<kUnknownClass + 1>; // by class number

/// What a rule asks of one word. Tests that are not given hold.
struct WordTest {
    bool testsClass = false;
    ClassSet classes;
    std::vector<std::string> classPatterns;        // for classes without a number
    std::vector<std::string> forms, partsOfSpeech; // patterns, one has to match
    std::string surface, kana;                     // patterns
    std::vector<int> atPatterns;
    std::string moras;        // "m>=3"
    int accentCondition = -1; // in kAccentConditions

    bool holdsClass(const TTS_WORD& word) const;
    bool holds(const TTS_WORD& word) const;
};

struct Rule {
    std::vector<WordTest> tests; // one: the word itself; else from the word before it on
    bool restart = false;        // after a merge the group begins again
    bool wordByWord = false;     // the whole group runs on one word after the other
    int assignedClass = 0;       // in kAssignableClasses
    int action = 0;              // in kActions

    /// The test of the word itself.
    const WordTest& own() const { return tests[tests.size() > 1]; }
    bool MatchRule(const WordChain& words, int index) const;
};

bool holdsMoras(std::string_view condition, int moras);
bool holdsAccent(int condition, int accent, int moras);

class RuleFile {
public:
    /// 0, or -1 when it cannot be opened, -3 when it is cut short or damaged, -4 for another
    /// version.
    int ReadRuleFile(const std::string& path);

    const std::vector<Rule>& rules() const { return rules_; }

    /// Word rules: where each group begins, and the classes that it is open to.
    struct Group {
        int begin = 0, end = 0;
        ClassSet classes;
        std::vector<std::string> classPatterns;
        std::vector<std::vector<int>> rulesFor; // by class number: those that can apply to it

        bool isOpenTo(const TTS_WORD& word) const;
    };
    const std::vector<Group>& groups() const { return groups_; }

    /// The phrase rule for the boundary before the word, null when there is none.
    const Rule* phraseRule(const WordChain& words, int index) const;

private:
    friend class RuleReader;
    std::vector<Rule> rules_;
    std::vector<Group> groups_;
    std::vector<std::array<int, kPhraseLevels>> phraseIndex_; // by class number
    int highestLevel_ = 0;
};

} // namespace tts
