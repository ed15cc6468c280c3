#include "speech/tts/sentence.h"

#include "speech/dict/kanjimap.h"
#include "speech/tts/accent_class.h"
#include "speech/tts/kana.h"
#include "speech/tts/numbers.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <memory>

namespace tts {
namespace {

constexpr int kTextBytes = 1023;
constexpr int kLongestNumber = 50; // characters read as one number

enum class Digits { Narrow, Wide };

/// Numbers of the attribute patterns "name0", "name1" ...; -1 where there is none.
std::vector<int> patternsOf(const std::string& name, int count, Digits digits = Digits::Narrow) {
    std::vector<int> numbers;
    for (int i = 0; i < count; ++i) {
        std::string digit = std::to_string(i);
        numbers.push_back(
            AtPatternNumber(name + (digits == Digits::Wide ? ToFullWidth(digit) : digit)));
    }
    return numbers;
}

struct Patterns {
    std::vector<int> stem = patternsOf("語幹AT パターン", 3);
    std::vector<int> prefix = patternsOf("接頭AT パターン", 7, Digits::Wide);
    std::vector<int> suffix = patternsOf("接尾AT パターン", 10, Digits::Wide);
    std::vector<int> previous = patternsOf("前接AT パターン", 2);
    std::vector<int> following = patternsOf("後接AT パターン", 6);
    std::vector<int> extra1 = patternsOf("追加AT1 パターン", 6);
    std::vector<int> extra2 = patternsOf("追加AT2 パターン", 4);
    std::vector<int> voicing = patternsOf("連濁AT パターン", 3);
    std::vector<int> counter = patternsOf("助数AT パターン", 27);
    std::vector<int> nativeCounter = patternsOf("助数和語AT パターン", 11);
    std::vector<int> honorificO = patternsOf("敬語接頭おAT パターン", 6);
    std::vector<int> honorificGo = patternsOf("敬語接頭ごAT パターン", 6);
};

const Patterns& patterns() {
    static const Patterns all;
    return all;
}

/// Words that only structure the text.
bool isSilentMark(std::string_view surface) {
    static constexpr const char* marks[] = {"・", "（", "）", "「", "」", "『", "』", "【", "】",
                                            "　", "、", "。", "，", "．", " ",  "？", "！", "…"};
    return std::find(std::begin(marks), std::end(marks), surface) != std::end(marks);
}

bool holdsKanji(std::string_view surface) {
    for (size_t at = 0; at + 1 < surface.size(); at += 2)
        if (static_cast<unsigned char>(surface[at]) >= 0x88)
            return true;
    return false;
}

/// Cuts a code of one-byte characters ("A1") off the class and names its attribute pattern.
int SplitAtCode(std::string& accentClass) {
    if (accentClass.starts_with('*'))
        return -1;
    size_t tail = 0;
    for (size_t at = 0; at < accentClass.size(); at += characterAt(accentClass, at)) {
        if (accentClass[at] == '-' && characterAt(accentClass, at) == 1) {
            tail = at;
            break;
        }
        if (characterAt(accentClass, at) == 2)
            tail = at + 2;
    }
    const std::string code = accentClass.substr(tail);
    if (tail == 0 || code.empty())
        return -1;
    accentClass.resize(tail);
    for (const char* kind : {"接尾", "接頭", "助数詞", "補動"}) {
        if (!matches(accentClass, "*" + std::string(kind) + "*"))
            continue;
        const std::string built = kind + ("AT " + code);
        const auto known = std::find_if(kPatternOfCode.begin(), kPatternOfCode.end(),
                                        [&](auto& row) { return built == row.from; });
        return AtPatternNumber(known == kPatternOfCode.end() ? built : known->to);
    }
    return -1;
}

/// The attribute values of a morph; -1 is none.
struct Attributes {
    int previous = -1, following = -1, stem = -1, prefix = -1, suffix = -1, counter = -1,
        nativeCounter = -1, voicing = -1, honorificO = -1, honorificGo = -1, extra1 = -1,
        extra2 = -1;
};

void addPatterns(TTS_WORD& word, const PartOfSpeech& pos, const Attributes& at) {
    const Patterns& p = patterns();
    const auto add = [&](const std::vector<int>& numbers, int value) {
        if (value >= 0 && value < int(numbers.size()) && numbers[value] >= 0)
            word.atPatterns.push_back(numbers[value]);
    };
    if (pos.codePattern >= 0)
        word.atPatterns.push_back(pos.codePattern);
    if (pos.hasStemAccent)
        add(p.stem, at.stem);
    if (pos.isPrefix) {
        add(p.prefix, at.prefix);
        add(p.following, 5);
    }
    if (pos.isSuffix)
        add(p.suffix, at.suffix);
    if (pos.isNominal) {
        add(p.previous, at.previous < 0 ? pos.isAdjectivalNoun : at.previous);
        add(p.following, at.following < 0 ? 5 : at.following);
        add(p.extra1, at.extra1);
        if (at.voicing > 0)
            add(p.voicing, at.voicing);
    }
    if (pos.isCounter) {
        add(p.counter, std::max(0, at.counter));
        if (at.nativeCounter > 0)
            add(p.nativeCounter, at.nativeCounter);
    }
    if (pos.takesHonorific) {
        add(p.honorificO, at.honorificO);
        add(p.honorificGo, at.honorificGo);
    }
    if (pos.isAdjective)
        add(p.extra2, at.extra2);
}

/// 「はい」と: what follows the closing bracket belongs to the word inside.
void dropClosingBrackets(WordChain& words) {
    for (int i = words[0].next; words.isWord(i); i = words[i].next)
        if (words[i].accentClass == "AC右括弧" && i != words[0].next &&
            (words[words[i].next].is("*助詞*") || words[words[i].next].is("*助動詞*")))
            words.unlink(i);
}

} // namespace

PartOfSpeech describePartOfSpeech(std::string_view name) {
    PartOfSpeech pos;
    std::string& accent = pos.accentClass;
    accent = MapPosToAccentClass(name);
    pos.posText = "(" + std::string(posField(name, 1)) + ";" + std::string(posField(name, 3)) +
                  ";" + std::string(posField(name, 4)) + ")";
    const auto form = posField(name, 5);
    pos.form = std::find(kForms.begin(), kForms.end(), form) == kForms.end() ? "無活用"
                                                                             : std::string(form);
    pos.codePattern = SplitAtCode(accent);
    const auto is = [&](const char* pattern) { return matches(accent, pattern); };
    pos.isAdjectivalNoun = is("*形容動詞*");
    pos.isAdjective = is("*形容詞*");
    pos.hasStemAccent =
        is("*一段*") || pos.isAdjective || is("*接尾*") || is("*変格*") || is("*サ変*");
    pos.isPrefix = is("*接頭*");
    pos.isSuffix = is("*接尾*");
    pos.isNominal = (matches(pos.posText, "*名詞*") && !matches(pos.posText, "*英単語*")) ||
                    pos.isAdjectivalNoun;
    pos.isCounter = is("*助数*") && !is("*前置助数詞");
    pos.takesHonorific = is("*名詞*") || is("*形容*");
    if (is("*助数詞") && !is("*時詞広数生成助数詞") && !is("*前置助数詞"))
        accent = "AC後置助数詞";
    pos.classNumber = ClassNumberOf(accent);
    return pos;
}

void readAccent(std::string_view text, TTS_WORD& word) {
    word.accentMarks.clear();
    word.parts.clear();
    int start = 0;
    while (!text.empty()) {
        const auto part = text.substr(0, text.find('+'));
        const size_t slash = part.find('/');
        if (!word.accentMarks.empty())
            word.parts.push_back({start});
        word.accentMarks.push_back(std::max(0, std::atoi(std::string(part).c_str())));
        if (slash != part.npos)
            start += std::max(0, std::atoi(std::string(part.substr(slash + 1)).c_str()));
        text.remove_prefix(std::min(text.size(), part.size() + 1));
    }
    if (word.accentMarks.empty())
        word.setAccent(0);
}

const PartOfSpeech& SentenceReader::partOfSpeech(int code) {
    const auto known = partsOfSpeech_.find(code);
    if (known != partsOfSpeech_.end())
        return known->second;
    char name[512] = {};
    KjxGetPosSym(context_, code, name, sizeof name);
    return partsOfSpeech_.emplace(code, describePartOfSpeech(name)).first->second;
}

std::string SentenceReader::text(int (*getter)(KJX_CONTEXT*, KJX_TARGET*, char*, int)) const {
    char buffer[kTextBytes + 1] = {};
    getter(context_, target_, buffer, kTextBytes);
    return buffer;
}

bool SentenceReader::readKanji(WordChain& words, int index) {
    const std::string surface = words[index].surface;
    const std::unique_ptr<UW_RESULT, int (*)(UW_RESULT*)> result(UwAnalyze(surface.c_str()),
                                                                 UwFree);
    if (!result)
        return false;
    const int count = UwGetMorphNum(result.get());
    const auto text = [&](auto getter, int morph) {
        char buffer[kTextBytes + 1] = {};
        return getter(result.get(), morph, buffer, sizeof buffer) ? std::string(buffer)
                                                                  : std::string();
    };
    for (int i = 0; i < count; ++i) {
        TTS_WORD word;
        word.surface = text(UwGetHyouki, i);
        word.kana = text(UwGetKana, i);
        word.pronunciation = text(UwGetHat, i);
        readAccent(text(UwGetAcc, i), word);
        const PartOfSpeech pos = describePartOfSpeech(text(UwGetPosCodeStr, i));
        word.setClass(pos.accentClass);
        word.posText = pos.posText;
        word.form = "無活用";
        word.atPatterns = {patterns().following[5], patterns().previous[1]};
        MarkDevoicedVowels(word);
        word.moraCount = CountMoras(word.pronunciation);
        if (i > 0) {
            words.append(std::move(word));
            continue;
        }
        word.prev = words[index].prev;
        word.next = words[index].next;
        words[index] = std::move(word);
    }
    return count > 0;
}

void SentenceReader::readUnknown(WordChain& words, int index) {
    if (holdsKanji(words[index].surface) && readKanji(words, index))
        return;
    if (ReadAlphabetWord(words, index, false, suffixes_) != 0 && ReadKanaWord(words, index) != 0 &&
        ClearSymbolWord(words, index) != 0)
        words[index].pronunciation = "michingo";
    TTS_WORD& word = words[index];
    MarkDevoicedVowels(word);
    if (word.pronunciation.empty())
        word.atPatterns = {patterns().following[5], patterns().previous[1]};
}

void SentenceReader::readMorph(WordChain& words) {
    const PartOfSpeech& pos = partOfSpeech(KjxExGetPosCode(context_, target_));
    const bool unknownWord = KjxExIsUnknownWord(context_, target_);
    Attributes at;
    if (!KjxExIsUnknown(context_, target_))
        at = {KjxExGetPrevAT(context_, target_),      KjxExGetPostAT(context_, target_),
              KjxExGetGokanAT(context_, target_),     KjxExGetPfxAT(context_, target_),
              KjxExGetSfxAT(context_, target_),       KjxExGetJosuuAT(context_, target_),
              KjxExGetJosuuWagoAT(context_, target_), KjxExGetRendakuAT(context_, target_),
              KjxExGetKeigo_OAT(context_, target_),   KjxExGetKeigo_GoAT(context_, target_),
              KjxExGetTsuikaAT1(context_, target_),   KjxExGetTsuikaAT2(context_, target_)};
    if (unknownWord) {
        at.previous = std::max(0, at.previous);
        at.following = std::max(0, at.following);
    }

    TTS_WORD word;
    word.surface = text(KjxExGetHyouki);
    word.kana = text(KjxExGetKana);
    word.accentClass = pos.accentClass;
    word.classNumber = pos.classNumber;
    word.posText = pos.posText;
    word.form = pos.form;
    readAccent(text(KjxExGetAcc), word);
    addPatterns(word, pos, at);
    const bool silent = isSilentMark(word.surface);
    if (!unknownWord && !silent)
        word.pronunciation = text(KjxExGetHat);
    if (word.accentClass == "AC助動詞う" && word.pronunciation == "u")
        word.pronunciation = "-"; // iko-, not ikou
    const int index = words.append(std::move(word));
    if (unknownWord && !silent)
        readUnknown(words, index);
    words[index].moraCount = CountMoras(words[index].pronunciation);
    if (silent)
        words[index].setAccent(0);
}

bool SentenceReader::read(WordChain& words, std::vector<int>& boundaries) {
    words.clear();
    KjxLock(context_);
    target_ = KjxExGetTopTarget(context_);
    KjxExSetCurPlCandidate(context_, target_, 0);
    const int phrases = KjxExGetPhraseNum(context_, target_);
    int start = 0, end = boundaries.empty() ? 0 : boundaries.back();
    boundaries.clear();
    for (int i = 0; i < phrases; ++i) {
        KjxExSetCurPhrase(context_, target_, i);
        KjxExSetCurMlCandidate(context_, target_, 0);
        const int morphs = KjxExGetMorphNum(context_, target_);
        for (int j = 0; j < morphs; ++j) {
            KjxExSetCurMorph(context_, target_, j);
            KjxExGetMorphSrcPosition(context_, target_, &start, &end);
            readMorph(words);
            boundaries.resize(words.size() - 1, start); // an unknown word can become several
        }
    }
    boundaries.push_back(end);
    KjxUnlock(context_);
    words.close();
    return phrases > 0;
}

void prepareWords(WordChain& words) {
    dropClosingBrackets(words);
    JoinLongVowelWords(words);
    bool numerals = false;
    for (int i = words[0].next; words.isWord(i) && !numerals; i = words[i].next)
        numerals = words[i].isNumeral();
    if (!numerals)
        return;
    JoinNumerals(words);
    RewriteKanjiDigitWords(words);
    ReadTimeFormat(words);
    ReadDateFormat(words, DateOrder::YearMonthDay);
    CurrencyAsCounter(words);
    ReadNumberPatterns(words);
    ReadSigns(words);
    SplitLongNumbers(words, kLongestNumber);
}

} // namespace tts
