#pragma once
// Words for tests, without analyser and dictionaries.

#include "speech/tts/kana.h"

#include <initializer_list>

namespace tts {

struct TestWord {
    const char* surface;
    const char* pronunciation = "";
    int accent = 0;
    const char* accentClass = "AC普通名詞";
    const char* posText = "(名詞;普通名詞;)";
    std::vector<const char*> patterns = {};
};

inline TestWord numeral(const char* surface) {
    return {surface, "", 0, "AC数詞", "(名詞;数詞;)"};
}

inline TestWord counter(const char* surface, const char* pronunciation,
                        std::vector<const char*> patterns = {}, int accent = 0) {
    return {surface, pronunciation, accent, "AC後置助数詞", "(接尾辞;;)", patterns};
}

inline WordChain chainOf(std::initializer_list<TestWord> words) {
    WordChain chain;
    for (const TestWord& from : words) {
        TTS_WORD word;
        word.surface = from.surface;
        word.pronunciation = from.pronunciation;
        word.moraCount = CountMoras(from.pronunciation);
        word.setAccent(from.accent);
        word.setClass(from.accentClass);
        word.posText = from.posText;
        word.form = "無活用";
        for (const char* pattern : from.patterns)
            word.atPatterns.push_back(AtPatternNumber(pattern));
        chain.append(std::move(word));
    }
    chain.close();
    return chain;
}

/// All pronunciations in order, joined by blanks.
inline std::string spoken(const WordChain& words) {
    std::string text;
    for (int i = words[0].next; words.isWord(i); i = words[i].next)
        if (!words[i].pronunciation.empty())
            text += (text.empty() ? "" : " ") + words[i].pronunciation;
    return text;
}

/// "2/4+1": the accents of the parts and where the further parts begin.
inline std::string accentsOf(const TTS_WORD& word) {
    std::string text = std::to_string(word.accentMarks[0]);
    for (size_t i = 0; i < word.parts.size(); ++i)
        text += "/" + std::to_string(word.parts[i].start) + "+" +
                std::to_string(word.accentMarks[i + 1]);
    return text;
}

} // namespace tts
