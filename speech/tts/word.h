#pragma once
// The words of one sentence on their way from the analyser to the symbols.

#include "speech/tts/vocabulary.h"

#include <deque>
#include <vector>

namespace tts {

/// What separates two parts of a phrase. All but Plain come from numbers and name the pitch of the
/// part that follows.
enum class Boundary { Plain, Lowest, Low, Normal, High, PauseHigh };

/// Where a further part of a word begins.
struct Part {
    int start = 0; // in moras from the start of the word
    Boundary boundary = Boundary::Plain;
    int pause = 0; // length of a short pause before the part; 0 is none
};

/// One word; after the accent rules one accent phrase, whose parts are the words it was made of.
struct TTS_WORD {
    std::string surface;
    std::string kana;
    std::string accentClass;
    int classNumber = kUnknownClass; // of accentClass
    std::string posText;             // "(class;kind;word)" of the part of speech
    std::string form;                // conjugation form
    int moraCount = 0;
    std::vector<int> accentMarks = {0}; // per part the mora that carries its accent, 0 is none
    std::vector<Part> parts;            // the parts after the first
    std::vector<int> atPatterns;        // numbers of accent attribute patterns
    int prev = -1, next = -1;
    std::string pronunciation; // romanised moras, '#' before a devoiced vowel, '|' between words
    int phraseRule = 0;        // action for the boundary after this word, 0 is none
    int ruleState = 0;         // whether the current rule group is open to the word

    /// Accent of the last part, counted from the start of that part.
    int& lastAccent() { return accentMarks.back(); }
    int lastAccent() const { return accentMarks.back(); }
    int lastPartStart() const { return parts.empty() ? 0 : parts.back().start; }

    /// One part with this accent.
    void setAccent(int nucleus) {
        accentMarks.assign(1, nucleus);
        parts.clear();
    }
    void setClass(std::string_view name) {
        accentClass = name;
        classNumber = ClassNumberOf(name);
    }
    bool isNumeral() const;
    bool is(std::string_view classPattern) const { return matches(accentClass, classPattern); }
    bool isPartOfSpeech(std::string_view pattern) const { return matches(posText, pattern); }
};

/// The words in their chain: sentence start, words, sentence end, terminator. Records keep their
/// numbers; words are taken out and put in by their links.
class WordChain {
public:
    WordChain() { clear(); }

    /// Leaves the sentence start only.
    void clear();
    /// Adds a word behind the last one and returns its number.
    int append(TTS_WORD word);
    /// Adds sentence end and terminator.
    void close();
    int insertAfter(int index, TTS_WORD word);
    void unlink(int index);

    TTS_WORD& operator[](int index) { return words_[index]; }
    const TTS_WORD& operator[](int index) const { return words_[index]; }
    int size() const { return int(words_.size()); }

    /// The neighbour's surface, empty at the ends.
    std::string_view surfaceOf(int index) const {
        return index < 0 ? std::string_view() : std::string_view(words_[index].surface);
    }
    /// True for a word between sentence start and sentence end.
    bool isWord(int index) const {
        return index > 0 && words_[index].next >= 0 && words_[words_[index].next].next >= 0;
    }

private:
    std::deque<TTS_WORD> words_; // references stay valid while words are added
    int last_ = 0;
};

} // namespace tts
