#include "speech/tts/english.h"

#include "speech/dict/masks.h"
#include "speech/tts/kana.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <sstream>
#include <utility>

namespace tts {
namespace {

constexpr size_t kLongestReadWord = 60; // bytes; longer ones are spelled
constexpr size_t kLongestAffix = 10;

bool isCapital(uint16_t c) {
    return c >= 0x8260 && c <= 0x8279;
}
bool isSmallLetter(uint16_t c) {
    return c >= 0x8281 && c <= 0x829A;
}

/// The letter as one ASCII byte, 0 for anything else.
char letterOf(uint16_t c) {
    if (isCapital(c))
        return char('A' + c - 0x8260);
    if (isSmallLetter(c))
        return char('a' + c - 0x8281);
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ? char(c) : 0;
}

char asciiOf(std::string_view character) {
    static constexpr TextPair marks[] = {{"’", "'"},  {"－", "-"}, {"―", "-"}, {"‐", "-"},
                                         {"ー", "-"}, {"＆", "&"}, {"-", "-"}, {"&", "&"}};
    for (const TextPair& mark : marks)
        if (character == mark.from)
            return *mark.to;
    return letterOf(codeAt(character, 0));
}

bool isShortCapitals(std::string_view surface) {
    if (surface.size() > 6)
        return false;
    for (size_t at = 0; at < surface.size(); at += characterAt(surface, at))
        if (!isCapital(codeAt(surface, at)))
            return false;
    return true;
}

int spellWord(TTS_WORD& word) {
    const std::string_view surface = word.surface;
    int moras = 0, accent = 0;
    word.setAccent(0);
    for (size_t at = 0; at < surface.size(); at += characterAt(surface, at)) {
        const uint16_t c = codeAt(surface, at);
        if (c == 0x8140)
            continue;
        const char letter = letterOf(c);
        if (!letter)
            return -1;
        const SpelledLetter& name = kSpelledLetters[(letter & 0x1F) - 1];
        accent = moras + 1;
        moras += name.moras;
        word.pronunciation += name.pronunciation;
    }
    word.setAccent(accent);
    word.moraCount = moras;
    return 0;
}

/// "2/4+1/3": accents 2 and 1, the second part begins after four moras.
void setAccents(TTS_WORD& word, const std::string& text) {
    std::istringstream in(text);
    word.accentMarks.clear();
    word.parts.clear();
    int accent = 0, moras = 0, start = 0;
    char slash = 0;
    while (in >> accent >> slash >> moras) {
        if (!word.accentMarks.empty())
            word.parts.push_back({start});
        word.accentMarks.push_back(accent);
        start += moras;
        in.ignore(); // the '+'
    }
    if (word.accentMarks.empty())
        word.setAccent(0);
}

} // namespace

Suffixes loadSuffixes(const std::string& folder) {
    std::ifstream file(folder + "suffix.dic", std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(file), {}};
    speech::applyMask(text.data(), text.size(), speech::kAffixMask);
    Suffixes suffixes;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        if (line.size() > 1 && line.size() <= kLongestAffix)
            suffixes.push_back(line);
    }
    return suffixes;
}

int ReadAlphabetWord(WordChain& words, int index, bool spell, const Suffixes& suffixes) {
    TTS_WORD& word = words[index];
    word.moraCount = 0;
    word.pronunciation.clear();
    if (spell || isShortCapitals(word.surface) || word.surface.size() >= kLongestReadWord)
        return spellWord(word);

    std::string text;
    for (size_t at = 0; at < word.surface.size(); at += characterAt(word.surface, at)) {
        const auto character =
            std::string_view(word.surface).substr(at, characterAt(word.surface, at));
        if (character == "　")
            continue;
        const char letter = asciiOf(character);
        if (!letter) {
            word.setAccent(0);
            return -1;
        }
        text += letter;
    }
    const EnglishReading reading = ReadEnglishText(text, suffixes);
    const std::string surface = std::exchange(word.surface, reading.katakana);
    ReadKanaWord(words, index);
    word.surface = surface;
    word.moraCount = CountMoras(word.pronunciation);
    setAccents(word, reading.accent);
    return 0;
}

} // namespace tts
