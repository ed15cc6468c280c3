#include "speech/tts/phrases.h"

#include "speech/tts/kana.h"
#include "speech/tts/numbers.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace tts {
namespace {

/// Appends the parts of `next` behind `word`; `first` is where its first one stands: as a part of
/// its own, or grown together with the last part of `word`.
enum class FirstPart { Separate, Merged };

void appendParts(TTS_WORD& word, const TTS_WORD& next, FirstPart first) {
    if (first == FirstPart::Separate) {
        word.parts.push_back({word.moraCount});
        word.accentMarks.push_back(next.accentMarks[0]);
    }
    for (size_t i = 0; i < next.parts.size(); ++i) {
        Part part = next.parts[i];
        part.start += word.moraCount;
        word.parts.push_back(part);
        word.accentMarks.push_back(next.accentMarks[i + 1]);
    }
}

/// Moves the accent of the last mora off a mora that cannot carry it.
int offSpecialMora(const TTS_WORD& word) {
    const std::string_view p = word.pronunciation;
    const auto ends = [&](std::initializer_list<std::string_view> endings) {
        return std::any_of(endings.begin(), endings.end(), [&](auto e) { return p.ends_with(e); });
    };
    if (ends({"-N"}) ||
        (p.size() > 3 && ends({"a-a", "a-i", "a-u", "a-e", "i-i", "u-u", "e-e", "o-o"})))
        return word.moraCount - 2;
    const bool special =
        p.size() >= 3 && ends({"aa", "ai", "au", "a-", "ii", "i-", "uu", "u-", "ee", "e-", "oo",
                               "o-", "aN", "iN", "uN", "eN", "oN"});
    return word.moraCount - special;
}

/// "+1" behind the name of a formula; false when anything else stands there.
bool readOffset(std::string_view text, int least, int most, int& offset) {
    offset = 0;
    if (text.empty())
        return true;
    offset = std::atoi(std::string(text).c_str());
    return offset != 0 && offset >= least && offset <= most;
}

bool isFirstJoin(int pattern) {
    static const int first = AtPatternNumber("前接AT パターン0");
    return pattern == first || pattern == first + 1;
}

/// How the merged word joins to what comes before it, the word behind decides.
void mergePatterns(TTS_WORD& word, const TTS_WORD& next) {
    const auto theirs = std::find_if(next.atPatterns.begin(), next.atPatterns.end(), isFirstJoin);
    if (theirs == next.atPatterns.end())
        return;
    const auto ours = std::find_if(word.atPatterns.begin(), word.atPatterns.end(), isFirstJoin);
    if (ours == word.atPatterns.end())
        word.atPatterns.push_back(*theirs);
    else
        *ours = *theirs;
}

/// The first sound of `next` as it is inside a compound.
std::string compoundSound(const TTS_WORD& word, const TTS_WORD& next) {
    static const int voices = AtPatternNumber("連濁AT パターン1"),
                     hardens = AtPatternNumber("連濁AT パターン2");
    const auto has = [&](int pattern) {
        return std::find(next.atPatterns.begin(), next.atPatterns.end(), pattern) !=
               next.atPatterns.end();
    };
    const bool open =
        word.is("*名詞*") || word.is("*動詞*") || word.is("*形容詞*") || word.is("*語尾*");
    if (!open || word.isPartOfSpeech("*連体*") || word.form == "連体")
        return next.pronunciation;
    static constexpr TextPair voiced[] = {{"k", "ng"}, {"h", "b"}, {"sh", "j"}, {"s", "z"}};
    static constexpr TextPair hardened[] = {{"h", "p"}};
    const auto change = [&](const TextPair* begin, const TextPair* end) {
        for (; begin != end; ++begin) {
            std::string_view rest = next.pronunciation;
            if (!rest.starts_with(begin->from))
                continue;
            rest.remove_prefix(std::strlen(begin->from));
            if (rest.starts_with('#'))
                rest.remove_prefix(1);
            return begin->to + std::string(rest);
        }
        return next.pronunciation;
    };
    if (has(voices))
        return change(std::begin(voiced), std::end(voiced));
    return has(hardens) ? change(std::begin(hardened), std::end(hardened)) : next.pronunciation;
}

void fuseCounter(WordChain& words, int counterIndex) {
    const TTS_WORD& counter = words[counterIndex];
    TTS_WORD& number = words[counter.prev];
    if (isSpokenNumber(number.surface)) {
        number.lastAccent() = number.moraCount + counter.accentMarks[0] - number.lastPartStart();
        return;
    }
    if (number.surface.empty())
        return;
    const bool pronoun = counter.is("AC代数詞");
    if (pronoun && (number.pronunciation == "ju-" || number.pronunciation == "goju-" ||
                    number.pronunciation == "hachiju-"))
        number.accentMarks[0] = 0;
    if (pronoun || number.is("AC前置*"))
        appendParts(number, counter, FirstPart::Separate);
    else
        CounterAccent(words, counterIndex);
}

} // namespace

bool ChangeSingle(TTS_WORD& word, std::string_view formula) {
    int& accent = word.lastAccent();
    int offset = 0;
    if (formula == "0" || formula == "1")
        accent = formula[0] - '0';
    else if (formula == "m1")
        accent = word.moraCount - word.lastPartStart();
    else if (formula.starts_with("a1") && readOffset(formula.substr(2), -2, 2, offset))
        accent = std::max(0, accent + offset);
    else
        return false;
    return true;
}

bool Fuse(TTS_WORD& word, const TTS_WORD& next, std::string_view formula) {
    const int moras = word.moraCount, start = word.lastPartStart();
    int offset = 0, accent = 0; // from the start of the word
    if (formula == "0")
        accent = start;
    else if (formula == "1")
        accent = start + 1;
    else if (formula == "m1")
        accent = offSpecialMora(word);
    else if (formula.starts_with("a1") && readOffset(formula.substr(2), -2, 1, offset))
        accent = start + std::max(0, word.lastAccent() + offset);
    else if (formula.starts_with("m1+a2") && readOffset(formula.substr(5), -2, 2, offset))
        accent = moras + next.accentMarks[0] + offset;
    else if (formula.starts_with("m1+m2") && readOffset(formula.substr(5), -3, -1, offset))
        accent = moras + next.moraCount + offset;
    else if (formula.starts_with("m1") && readOffset(formula.substr(2), -3, 3, offset))
        accent = moras + offset;
    else
        return false;
    word.lastAccent() = std::max(0, accent - start);
    appendParts(word, next, FirstPart::Merged);
    return true;
}

void Compound(TTS_WORD& word, const TTS_WORD& next) {
    const int accent = next.accentMarks[0];
    const bool keeps = accent != 0 && accent != 1 && accent != next.moraCount;
    word.lastAccent() = word.moraCount + (keeps ? accent : 1) - word.lastPartStart();
    appendParts(word, next, FirstPart::Merged);
}

void PhraseBuilder::readNumbers() {
    for (int i = words_[0].next; words_.isWord(i); i = words_[i].next)
        if (words_[i].isNumeral() && !isSpokenNumber(words_[i].surface)) {
            ReadNumberWord(words_, i, false);
            MarkDevoicedVowels(words_[i]);
        }
}

void PhraseBuilder::applyOverrides(const std::vector<ReadingOverride>& overrides) {
    if (overrides.empty())
        return;
    for (int i = words_[0].next; words_.isWord(i); i = words_[i].next) {
        TTS_WORD& word = words_[i];
        const auto found = std::find_if(overrides.begin(), overrides.end(),
                                        [&](auto& o) { return o.surface == word.surface; });
        if (found == overrides.end())
            continue;
        word.surface = found->reading;
        ReadKanaWord(words_, i);
        MarkDevoicedVowels(word);
        word.moraCount = CountReadingMoras(found->reading);
        if (found->accent >= 0 && found->accent <= word.moraCount)
            word.setAccent(found->accent);
    }
}

/// Applies the rule to the word and returns the word to go on with.
int PhraseBuilder::apply(const Rule& rule, int index, bool& merged) {
    const Action& action = actionOf(rule.action);
    const char* assigned = kAssignableClasses[rule.assignedClass];
    merged = false;
    if (action.kind == ActionKind::Change) {
        if (std::strcmp(assigned, "ACデフォルト") != 0)
            words_[index].setClass(assigned);
        ChangeSingle(words_[index], action.formula);
        words_[index].ruleState = 1;
        return words_[index].next;
    }
    const int before = words_[index].prev;
    if (action.kind == ActionKind::Nothing || action.kind == ActionKind::Phrase || before <= 0 ||
        !words_.isWord(index)) {
        words_[index].ruleState = 1;
        return words_[index].next;
    }

    TTS_WORD& word = words_[before];
    const TTS_WORD& next = words_[index];
    std::string sound = next.pronunciation;
    if (action.kind == ActionKind::Fuse) {
        sound = compoundSound(word, next);
        Fuse(word, next, action.formula);
    } else if (action.kind == ActionKind::Compound)
        Compound(word, next);
    else if (action.kind == ActionKind::Join)
        appendParts(word, next, FirstPart::Separate);
    else
        fuseCounter(words_, index);
    word.setClass(assigned);
    word.ruleState = 0;
    word.surface += next.surface;
    word.kana += next.kana;
    word.form = next.form;
    word.pronunciation += '|' + sound;
    word.moraCount += next.moraCount;
    word.phraseRule = next.phraseRule;
    mergePatterns(word, next);
    words_.unlink(index);
    merged = true;
    return before;
}

void PhraseBuilder::runWordByWord(const RuleFile::Group& group) {
    for (int i = words_[0].next; i >= 0 && words_[i].next >= 0;) {
        int next = words_[i].next;
        for (const int r : group.rulesFor[words_[i].classNumber]) {
            const Rule& rule = wordRules_.rules()[r];
            if (!rule.MatchRule(words_, i))
                continue;
            bool merged = false;
            const int at = apply(rule, i, merged);
            next = merged ? words_[at].next : next;
            break;
        }
        i = next;
    }
}

void PhraseBuilder::runGroup(const RuleFile::Group& group) {
    bool open = false; // to any word
    for (int i = words_[0].next; i >= 0 && words_[i].next >= 0; i = words_[i].next) {
        words_[i].ruleState = group.isOpenTo(words_[i]) ? 1 : -1;
        open |= words_[i].ruleState > 0;
    }
    if (!open)
        return;
    if (wordRules_.rules()[group.begin].wordByWord)
        return runWordByWord(group);
    for (int r = group.begin; r < group.end;) {
        const Rule& rule = wordRules_.rules()[r++];
        for (int i = words_[0].next; i >= 0 && words_[i].next >= 0;) {
            TTS_WORD& word = words_[i];
            if (word.ruleState == 0) // a rule gave it another class
                word.ruleState = group.isOpenTo(word) ? 1 : -1;
            if (word.ruleState < 0 || !rule.MatchRule(words_, i)) {
                i = word.next;
                continue;
            }
            bool merged = false;
            i = apply(rule, i, merged);
            if (merged && rule.restart) {
                r = group.begin;
                break;
            }
        }
    }
}

void PhraseBuilder::placePhraseRules() {
    for (int i = words_[0].next; i >= 0 && words_[i].next >= 0; i = words_[i].next) {
        TTS_WORD& word = words_[i];
        if (word.pronunciation.empty() && words_[word.prev].pronunciation.empty())
            continue;
        const Rule* rule = phraseRules_.phraseRule(words_, i);
        if (!rule)
            continue;
        const ActionKind kind = actionOf(rule->action).kind;
        if (kind == ActionKind::Change)
            word.setClass(kAssignableClasses[rule->assignedClass]);
        else if (kind == ActionKind::Phrase)
            words_[word.prev].phraseRule = rule->action;
    }
}

/// Long vowels, ん and っ cannot carry an accent: it moves to the mora before them.
void PhraseBuilder::moveAccents() {
    for (int i = words_[0].next; words_.isWord(i); i = words_[i].next) {
        TTS_WORD& word = words_[i];
        std::string ends; // the last letter of each mora
        std::copy_if(word.pronunciation.begin(), word.pronunciation.end(), std::back_inserter(ends),
                     endsMora);
        for (size_t part = 0; part < word.accentMarks.size(); ++part) {
            int& accent = word.accentMarks[part];
            const size_t start = part ? word.parts[part - 1].start : 0;
            while (accent > 1 && start + accent <= ends.size() &&
                   std::string_view("-NQ").find(ends[start + accent - 1]) != std::string_view::npos)
                --accent;
        }
    }
}

void PhraseBuilder::build(const std::vector<ReadingOverride>& overrides) {
    readNumbers();
    applyOverrides(overrides);
    for (const auto& group : wordRules_.groups())
        runGroup(group);
    moveAccents();
    placePhraseRules();
    MarkPartEndDevoicing(words_);
}

} // namespace tts
