#pragma once
// From the analyser's result to the words of the engine.

#include "speech/kjx/veltkjx.h"
#include "speech/tts/english.h"
#include "speech/tts/word.h"

#include <unordered_map>
#include <vector>

namespace tts {

/// What follows from a part of speech alone. Worked out once for each of its codes.
struct PartOfSpeech {
    std::string accentClass, posText, form;
    int classNumber = kUnknownClass;
    int codePattern = -1; // attribute pattern from a code at the end of the class
    bool hasStemAccent = false, isPrefix = false, isSuffix = false, isNominal = false,
         isCounter = false, takesHonorific = false, isAdjective = false, isAdjectivalNoun = false;
};

PartOfSpeech describePartOfSpeech(std::string_view name);

class SentenceReader {
public:
    SentenceReader(KJX_CONTEXT* context, const Suffixes& suffixes)
        : context_(context), suffixes_(suffixes) {}

    /// Reads the sentence that was analysed last. `boundaries` receives where each word begins in
    /// the analysed text, and where the last one ends. False when the sentence has no phrase.
    bool read(WordChain& words, std::vector<int>& boundaries);

private:
    void readMorph(WordChain& words);
    void readUnknown(WordChain& words, int index);
    bool readKanji(WordChain& words, int index);
    std::string text(int (*getter)(KJX_CONTEXT*, KJX_TARGET*, char*, int)) const;
    const PartOfSpeech& partOfSpeech(int code);

    KJX_CONTEXT* context_;
    KJX_TARGET* target_ = nullptr;
    const Suffixes& suffixes_;
    std::unordered_map<int, PartOfSpeech> partsOfSpeech_;
};

/// "1/2+0/3": accents and mora counts of a word's parts.
void readAccent(std::string_view text, TTS_WORD& word);

/// The passes over number formats and lone long-vowel marks, before the accent rules.
void prepareWords(WordChain& words);

} // namespace tts
