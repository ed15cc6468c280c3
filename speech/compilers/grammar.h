#pragma once
// Parts of speech with what may follow what: read from the tables, with connection costs of the
// free dictionary behind them. Codes are positions in the table.

#include "speech/compilers/freelexicon.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace speech {

/// A word before it is written. Texts are UTF-8.
struct Word {
    std::string surface;
    std::string reading; // kana
    std::string spoken;  // kana as it is pronounced, empty when the reading says it
    std::string accent;  // "nucleus/moras", joined by "+"
    int pos;
    int cost;               // as in the free dictionary, with kCostOfCharacter for each character
    int joining;            // how its accent joins that of a word before it, -1 unknown
    int counter = -1;       // accent column of a counter (counters.txt)
    int nativeNumbers = -1; // numbers with their native reading before it
    int lead = 0;           // how much less it costs than any other reading of its spelling
};

/// Added to every word for each of its characters. All ways through a sentence pay it equally; it
/// keeps the stored costs, which have no sign, above zero.
inline constexpr int kCostOfCharacter = 3000;

struct PartOfSpeech {
    enum class Ending { None, Needed, Possible, Is };

    std::string name;  // always with all its separators
    int receiving = 0; // 受け value, 0: never begins a phrase
    int modifying = 0; // 係り value, 0: never ends one
    Ending ending = Ending::None;
    std::string group;    // of the ending
    bool special = false; // stands for a place in the phrase, not for words
    bool mark = false;    // punctuation, which closes the phrase before it
    bool suffix = false;
    bool takesSuffix = true; // nouns and what stands for one: の後 is not の + 後 as in 食後
    int before = 0;          // word class as earlier words see it
    std::vector<int> behind; // ... as later words see it: the best one counts
};

struct DependencyClass {
    std::string name;
    int context;
};

class Grammar {
public:
    /// `folder` holds parts-of-speech.txt and dependency-classes.txt.
    Grammar(const std::string& folder, const FreeLexicon& lexicon);

    const std::vector<PartOfSpeech>& parts() const { return parts_; }
    /// Value 0 is empty: "not given".
    const std::vector<DependencyClass>& receiving() const { return receiving_; }
    const std::vector<DependencyClass>& modifying() const { return modifying_; }

    /// The code of a name, whose trailing ":" may be left out; -1 when there is none.
    int code(std::string_view name) const;

    /// The part of speech of a word of the free dictionary, -1 for one that we leave out.
    int codeOf(const FreeWord& word) const;

private:
    void readClasses(const std::string& path, const FreeLexicon& lexicon);
    void readParts(const std::string& path, const FreeLexicon& lexicon);

    std::vector<PartOfSpeech> parts_;
    std::vector<DependencyClass> receiving_, modifying_;
    std::map<std::string, int, std::less<>> codes_;
    std::map<std::pair<int, std::string>, int> sources_; // word class and basic form, or "*"
};

std::string fullPosName(std::string_view name);

} // namespace speech
