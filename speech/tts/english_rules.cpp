// Letters to katakana by rule.

#include "speech/tts/accent_class.h"
#include "speech/tts/english.h"

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <sstream>
#include <utility>

namespace tts {
namespace {

using Endings = std::initializer_list<std::string_view>;

constexpr std::string_view kVowels = "AEIOUY", kConsonants = "BCDFGHJKLMNPQRSTVWXZ",
                           kFrontVowels = "EIY", kVoicedConsonants = "BDVGJLMNRWZ";

bool isOf(std::string_view letters, char c) {
    return letters.find(c) != letters.npos;
}

Endings groupOf(char symbol) {
    static const Endings endings = {"ER", "ELY", "ES", "ED", "ING"};
    static const Endings hissing = {"CH", "SH", "S", "C", "G", "Z", "X", "J"};
    static const Endings dental = {"TH", "CH", "SH", "T", "S", "R", "D", "L", "Z", "N", "J"};
    return symbol == '%' ? endings : symbol == '&' ? hissing : symbol == '@' ? dental : Endings();
}

std::string_view classOf(char symbol) {
    switch (symbol) {
    case '#':
        return kVowels;
    case ':':
    case '^':
        return kConsonants;
    case '.':
        return kVoicedConsonants;
    case '+':
        return kFrontVowels;
    default:
        return {};
    }
}

/// Letters that one context symbol takes from `text`, at its end (leftwards) or its start; -1 when
/// it does not match.
int taken(char symbol, std::string_view text, bool leftwards) {
    const Endings group = groupOf(symbol);
    for (const auto item : group)
        if (leftwards ? text.ends_with(item) : text.starts_with(item))
            return int(item.size());
    if (group.size())
        return -1;
    const auto letter = [&](size_t i) { return leftwards ? text[text.size() - 1 - i] : text[i]; };
    const std::string_view letters = classOf(symbol);
    if (letters.empty())
        return !text.empty() && letter(0) == symbol ? 1 : -1;
    const bool many = symbol == '#' || symbol == ':';
    size_t count = 0;
    while (count < text.size() && isOf(letters, letter(count)) && (many || count == 0))
        ++count;
    return count || symbol == ':' ? int(count) : -1;
}

bool contextFits(std::string_view context, std::string_view text, bool leftwards, bool anchored) {
    for (size_t i = 0; i < context.size(); ++i) {
        const int letters =
            taken(leftwards ? context[context.size() - 1 - i] : context[i], text, leftwards);
        if (letters < 0)
            return false;
        leftwards ? text.remove_suffix(letters) : text.remove_prefix(letters);
    }
    return !anchored || text.empty();
}

using RuleRange = std::pair<const LetterRule*, const LetterRule*>;

/// The rules of a letter stand together.
RuleRange rulesOf(char letter) {
    static const auto ranges = [] {
        std::array<RuleRange, 128> all{};
        for (const LetterRule& rule : kLetterRules) {
            RuleRange& range = all[rule.pattern[0] & 0x7F];
            if (!range.first)
                range.first = &rule;
            range.second = &rule + 1;
        }
        return all;
    }();
    return ranges[letter & 0x7F];
}

const LetterRule* findRule(std::string_view word, size_t at) {
    const auto rest = word.substr(at);
    const auto [begin, end] = rulesOf(rest[0]);
    const auto* rule = std::find_if(begin, end, [&](const LetterRule& r) {
        return rest.starts_with(r.pattern) &&
               contextFits(r.left, word.substr(0, at), true, r.fromStart) &&
               contextFits(r.right, rest.substr(std::strlen(r.pattern)), false, r.toEnd);
    });
    return rule == end ? nullptr : rule;
}

using Phonemes = std::vector<std::string>;

bool isOne(std::string_view phoneme, Endings list) {
    return std::find(list.begin(), list.end(), phoneme) != list.end();
}

bool isVowel(std::string_view phoneme) {
    return isOne(phoneme, {"IY", "IH", "EY", "EH", "AE", "AA", "AO", "OW", "UH", "UW", "ER", "AX",
                           "AH", "AY", "AW", "OY"});
}

std::string latinSpelling(const Phonemes& phonemes) {
    std::string text;
    for (size_t i = 0; i < phonemes.size(); ++i) {
        const std::string& phoneme = phonemes[i];
        const bool last = i + 1 == phonemes.size();
        const std::string_view next = last ? std::string_view() : phonemes[i + 1];
        if (phoneme == "AE" && i == 1 && isOne(phonemes[0], {"G", "K"}))
            text += 'y';
        if ((phoneme == "ER" || phoneme == "OW") && isVowel(next)) {
            text += phoneme == "ER" ? "er" : "ow";
            continue;
        }
        if (phoneme == "R" && i > 0 && !isVowel(next)) {
            text += ':';
            continue;
        }
        if (phoneme == "NX" && last) {
            text += "ng";
            continue;
        }
        const auto row = std::find_if(kPhonemeSpellings.begin(), kPhonemeSpellings.end(),
                                      [&](auto& r) { return phoneme == r.from; });
        if (row != kPhonemeSpellings.end())
            text += row->to;
        // A short vowel before the last consonant: catto, not cato.
        if (i + 2 == phonemes.size() &&
            isOne(phoneme, {"IH", "EH", "AE", "AA", "AO", "UH", "AX", "AH"}) &&
            isOne(next, {"CH", "SH", "JH", "P", "B", "T", "D", "K", "G", "X"}))
            text += "xtsu";
    }
    return text;
}

std::string toKatakana(const Phonemes& phonemes) {
    const std::string latin = latinSpelling(phonemes);
    std::string result;
    for (size_t at = 0; at < latin.size();) {
        const auto rest = std::string_view(latin).substr(at);
        const auto row = std::find_if(kSpellingKatakana.begin(), kSpellingKatakana.end(),
                                      [&](auto& r) { return rest.starts_with(r.from); });
        if (row == kSpellingKatakana.end()) {
            ++at;
            continue;
        }
        result += row->to;
        at += std::strlen(row->from);
    }
    return result;
}

/// The longest suffix that leaves a vowel before it.
size_t suffixLength(std::string_view word, const Suffixes& suffixes) {
    size_t longest = 0;
    for (const std::string& suffix : suffixes)
        if (suffix.size() > longest && word.ends_with(suffix) &&
            word.substr(0, word.size() - suffix.size()).find_first_of(kVowels) != word.npos)
            longest = suffix.size();
    return longest;
}

void appendAccent(EnglishReading& reading, std::string_view accent) {
    if (!reading.accent.empty())
        reading.accent += '+';
    reading.accent += accent;
}

void readByRule(std::string_view word, const Suffixes& suffixes, EnglishReading& reading) {
    const size_t suffix = suffixLength(word, suffixes);
    const size_t stemEnd = word.size() - suffix;
    Phonemes whole, stem;
    for (size_t at = 0; at < word.size();) {
        const LetterRule* rule = findRule(word, at);
        if (!rule)
            break;
        std::istringstream phonemes(rule->phonemes);
        for (std::string phoneme; phonemes >> phoneme;) {
            whole.push_back(phoneme);
            if (at < stemEnd)
                stem.push_back(phoneme);
        }
        at += std::strlen(rule->pattern);
    }
    const std::string katakana = toKatakana(whole);
    appendAccent(reading,
                 LoanwordAccent(katakana, suffix ? toKatakana(stem) : katakana, suffix > 0));
    reading.katakana += katakana;
}

void spell(std::string_view word, EnglishReading& reading) {
    std::string katakana;
    int accent = 1;
    for (const char c : word) {
        if (c < 'A' || c > 'Z')
            continue;
        accent = KanaMoraCount(katakana) + 1;
        katakana += kLetterNames[c - 'A'].to;
    }
    appendAccent(reading, std::to_string(accent) + "/" + std::to_string(KanaMoraCount(katakana)));
    reading.katakana += katakana;
}

void readWord(std::string word, const Suffixes& suffixes, EnglishReading& reading) {
    const auto isSmall = [](char c) { return c >= 'a' && c <= 'z'; };
    const auto isLetter = [&](char c) { return isSmall(c) || (c >= 'A' && c <= 'Z'); };
    const auto letters = std::count_if(word.begin(), word.end(), isLetter);
    const bool small = std::any_of(word.begin(), word.end(), isSmall);
    if (!letters)
        return;
    for (char& c : word)
        c = isSmall(c) ? char(c - 32) : c;
    const bool dotted = word.find('.') != word.npos;
    if (letters == 1 || (letters <= 3 && !small) || (dotted && (!small || letters < 3)))
        spell(word, reading);
    else
        readByRule(word, suffixes, reading);
}

} // namespace

EnglishReading ReadEnglishText(std::string_view text, const Suffixes& suffixes) {
    EnglishReading reading;
    std::string word;
    for (const char c : text) {
        if (c != ' ' && c != '-' && c != '&') {
            word += c;
            continue;
        }
        readWord(std::exchange(word, {}), suffixes, reading);
        if (c == '&')
            readWord("And", suffixes, reading);
    }
    readWord(word, suffixes, reading);
    return reading;
}

} // namespace tts
