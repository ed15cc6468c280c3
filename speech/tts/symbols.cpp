#include "speech/tts/symbols.h"

#include "speech/tts/kana.h"

#include <algorithm>
#include <cctype>
#include <cstring>

namespace tts {
namespace {

constexpr int kNormal = 5, kHighest = 9, kLowest = 2;

bool isVowel(char c) {
    return std::string_view("aiueoAIUEO").find(c) != std::string_view::npos;
}

/// Rows of kMoraSymbols by the first letter of their syllable, in table order.
const std::vector<const TextPair*>& symbolsFor(char first) {
    static const auto rows = [] {
        std::array<std::vector<const TextPair*>, 128> all;
        for (const TextPair& row : kMoraSymbols)
            all[row.from[0] & 0x7F].push_back(&row);
        return all;
    }();
    return rows[first & 0x7F];
}

const TextPair* symbolAt(std::string_view text) {
    for (const TextPair* row : symbolsFor(text[0]))
        if (text.starts_with(row->from))
            return row;
    return nullptr;
}

char voicedVowel(char c) {
    return isVowel(c) ? char(std::tolower(c)) : c;
}

} // namespace

std::string ToMoraSymbols(std::string_view pronunciation, char before) {
    std::string symbols;
    const auto lengthen = [&] {
        const size_t last = symbols.find_last_not_of('|');
        const char sound = voicedVowel(last == symbols.npos ? before : symbols[last]);
        if (sound)
            symbols.append(2, sound);
    };
    for (size_t at = 0; at < pronunciation.size();) {
        if (pronunciation[at] == '-') {
            lengthen();
            ++at;
            continue;
        }
        if (const TextPair* row = symbolAt(pronunciation.substr(at))) {
            symbols += row->to;
            at += std::strlen(row->from);
            continue;
        }
        // Not every vowel can be whispered: the syllable is then read aloud.
        const size_t mark = pronunciation.find('#', at);
        if (mark != pronunciation.npos && mark - at <= 2) {
            std::string aloud(pronunciation.substr(at, 5));
            aloud.erase(mark - at, 1);
            if (const TextPair* row = symbolAt(aloud); row && std::strlen(row->from) > mark - at) {
                symbols += row->to;
                at += std::strlen(row->from) + 1;
                continue;
            }
        }
        ++at;
    }
    return symbols;
}

// ---- the end of the text so far --------------------------------------------------------------

size_t SymbolWriter::unitsEnd() const {
    const size_t last = text_.find_last_not_of('|');
    return last == text_.npos ? 0 : last + 1;
}

std::string_view SymbolWriter::lastUnit() const {
    const size_t end = unitsEnd();
    return end < 2 ? std::string_view() : std::string_view(text_).substr(end - 2, 2);
}

/// Where the unit begins that stands `back` places before the last one.
size_t SymbolWriter::unitFromEnd(size_t back) const {
    size_t at = text_.size();
    for (size_t units = 0; units <= back; ++units) {
        while (at > 0 && text_[at - 1] == '|')
            --at;
        if (at < 2)
            return text_.npos;
        at -= 2;
    }
    return at;
}

bool SymbolWriter::endsWith(std::string_view firsts) const {
    const auto unit = lastUnit();
    return !unit.empty() && firsts.find(unit[0]) != firsts.npos;
}

void SymbolWriter::dropBoundaries() {
    while (lastUnit() == "//")
        dropLastUnit();
}

/// True when the current accent phrase has its accent already.
bool SymbolWriter::hasOpenAccent() const {
    const size_t mark = text_.find_last_of("',/;.?!");
    return mark != text_.npos && text_[mark] == '\'';
}

void SymbolWriter::setLastAccentDigit(char digit) {
    const size_t mark = text_.rfind('\'');
    if (mark != text_.npos && mark + 1 < text_.size())
        text_[mark + 1] = digit;
}

// ---- pitch -----------------------------------------------------------------------------------

/// False when the level has no step of its own.
bool SymbolWriter::stepPitch(std::string_view level) {
    const auto step = std::find_if(kPitchSteps.begin(), kPitchSteps.end(),
                                   [&](auto& row) { return level == row.level; });
    if (step == kPitchSteps.end())
        return false;
    const int digit = base_ + step->change;
    digit_ = step->change >= 0 ? std::min(digit, kHighest) : digit < 3 ? kLowest : digit;
    return true;
}

/// The last phrase before a question mark is not too low, the one before an exclamation mark high.
void SymbolWriter::emphasize(int index) {
    const auto next = words_.surfaceOf(words_[index].next);
    if (next == "？" && digit_ < 4)
        digit_ = 3;
    else if (next == "！")
        digit_ = kHighest;
}

/// Levels without a step of their own join the phrase to the one before: a boundary behind an
/// accent on the last mora disappears and both accents become one.
void SymbolWriter::joinAccent(int digit, bool flat) {
    const size_t mark = text_.find_last_of(";,/'");
    size_t accent = text_.npos;
    if (mark != text_.npos && text_[mark] != '\'') {
        const size_t unit = mark - (text_[mark] == '/');
        size_t end = unit;
        while (end > 0 && text_[end - 1] == '|')
            --end;
        if (end >= 2 && text_[end - 2] == '\'' && (text_[mark] == '/' || !flat))
            accent = end - 2;
        if (accent != text_.npos) {
            const int other = text_[accent + 1] - '0';
            text_.erase(unit, 2);
            text_.erase(accent, 2);
            digit = (digit + other) / 2;
        }
    } else if (mark != text_.npos && flat)
        return; // the flat word belongs to the phrase before
    text_ += {'\'', char('0' + digit)};
    if (flat && accent != text_.npos)
        text_ += "//";
}

void SymbolWriter::writeAccent(int index, bool firstPart) {
    flatRun_ = false;
    if (pending_) {
        text_ += {'\'', char('0' + pending_)};
        return;
    }
    if (!words_[words_[index].prev].phraseRule) {
        text_ += {'\'', char('0' + digit_)};
        return;
    }
    const bool joins = firstPart && !stepPitch(level_);
    base_ = kNormal;
    emphasize(index);
    if (joins)
        joinAccent(digit_, false);
    else
        text_ += {'\'', char('0' + digit_)};
}

/// A phrase without an accent: its mark stands behind the last mora.
void SymbolWriter::writeFlatEnd(int index, bool firstPart) {
    const TTS_WORD& word = words_[index];
    if (pending_) {
        text_ += {'\'', char('0' + pending_)};
        return;
    }
    if (!words_[word.prev].phraseRule)
        return;
    const bool joins = !stepPitch(level_);
    if (joins)
        digit_ = std::max(kLowest, digit_ - 1);
    int written = digit_;
    if (flatRun_)
        digit_ = base_;
    else {
        base_ = kNormal;
        flatRun_ = true;
    }
    const TTS_WORD& next = words_[word.next];
    const bool closes = next.accentClass == "AC句点" || next.accentClass == "AC読点" ||
                        next.accentClass == "AC文末";
    if (closes && next.surface != "？" && next.surface != "！") {
        if (word.prev != 0 || !firstPart)
            written = digit_;
    } else {
        emphasize(index);
        written = digit_;
    }
    if (joins)
        joinAccent(written, true);
    else
        text_ += {'\'', char('0' + written), '/', '/'};
}

void SymbolWriter::openPart(const Part& part, bool flat) {
    if (part.boundary == Boundary::Plain && flat) {
        if (stepPitch(level_))
            base_ = kNormal;
        else
            digit_ = std::max(kLowest, digit_ - 1);
        text_ += {'\'', char('0' + digit_)};
    }
    switch (part.boundary) {
    case Boundary::Plain:
        text_ += "//";
        break;
    case Boundary::PauseHigh:
        text_ += ",1";
        pending_ = 7;
        break;
    default:
        text_ += "//";
        pending_ = part.boundary == Boundary::Lowest   ? 2
                   : part.boundary == Boundary::Low    ? 3
                   : part.boundary == Boundary::Normal ? 5
                                                       : 7;
    }
    if (part.pause) {
        if (lastUnit() == "//")
            dropLastUnit();
        text_ += {',', char('0' + part.pause)};
    }
}

void SymbolWriter::WritePhrase(int index) {
    const TTS_WORD& word = words_[index];
    const TTS_WORD& before = words_[word.prev];
    level_ = before.phraseRule ? actionOf(before.phraseRule).level : "0";
    if (before.accentClass == "AC句点" || before.accentClass == "AC読点" ||
        before.accentClass == "AC左括弧")
        base_ = 6;
    pending_ = 0;

    const std::string moras = ToMoraSymbols(word.pronunciation, lastSound_);
    if (const size_t last = moras.find_last_not_of('|'); last != moras.npos)
        lastSound_ = moras[last];
    size_t part = 0;
    int count = 0, inPart = 0;
    for (size_t at = 0; at < moras.size();) {
        if (moras[at] == '|') {
            text_ += moras[at++];
            continue;
        }
        while (part < word.parts.size() && count >= word.parts[part].start) {
            if (count > 0)
                openPart(word.parts[part], word.accentMarks[part] == 0);
            ++part;
            inPart = 0;
        }
        text_.append(moras, at, 2);
        at += 2;
        ++count;
        if (++inPart == word.accentMarks[part])
            writeAccent(index, part == 0);
    }
    if (word.accentMarks[part] == 0)
        writeFlatEnd(index, part == 0);
}

// ---- boundaries and ends ---------------------------------------------------------------------

/// The voice rises on the last mora. It gets a vowel of its own when the accent lies right before
/// it, and a phrase of its own with the mora before it when the accent lies on it.
void SymbolWriter::writeQuestionEnd() {
    const std::string marks = text_.substr(unitsEnd());
    text_.resize(unitsEnd());
    const auto isMora = [&](size_t at) {
        return at != text_.npos && !std::strchr("',/;.?!", text_[at]);
    };
    const size_t last = unitFromEnd(0), second = unitFromEnd(1), third = unitFromEnd(2);
    if (isMora(last)) {
        char& vowel = text_.back();
        if (second != text_.npos && text_[second] == '\'')
            text_.append(2, voicedVowel(vowel));
        else
            vowel = voicedVowel(vowel);
    } else if (isMora(second) && isMora(third) && isMora(unitFromEnd(3)))
        text_.insert(third, "'2//");
    text_ += "?0" + marks;
}

void SymbolWriter::WritePhraseRule(std::string_view level, int pause, int index, Mode mode) {
    const bool question = words_[index].surface == "？";
    if (level == "-0" || level == "+!")
        dropBoundaries();
    if (level == "+!") {
        if (!endsWith("!"))
            text_ += "!!";
        setLastAccentDigit('2');
        return;
    }
    if (pause > 0 && mode == Mode::BetweenPhrases && !text_.empty()) {
        base_ = kNormal;
        dropBoundaries();
        const bool paused = endsWith(",");
        if (question) {
            if (paused)
                dropLastUnit();
            writeQuestionEnd();
        } else if (!paused && !endsWith("?!") && unitsEnd() > 0)
            text_ += pause >= 10 ? std::string(",,") : std::string{',', char('0' + pause)};
    }
    if (mode == Mode::SentenceStart || level == "-0" ||
        words_[words_[index].prev].pronunciation.empty())
        return;
    if (unitsEnd() > 0 && !endsWith(",;/?!"))
        text_ += "//";
}

SentenceKind SymbolWriter::sentenceKind() const {
    SentenceKind kind = SentenceKind::Statement;
    for (int i = words_[0].next; words_.isWord(i); i = words_[i].next) {
        const auto& surface = words_[i].surface;
        if (surface != "」" && surface != "』")
            kind = surface == "！"   ? SentenceKind::Exclamation
                   : surface == "？" ? SentenceKind::Question
                                     : SentenceKind::Statement;
    }
    return kind;
}

void SymbolWriter::finish(SentenceKind kind) {
    // The last word's mark is the end of the sentence itself.
    size_t end = unitsEnd();
    std::string marks = text_.substr(end);
    text_.resize(end);
    if (!marks.empty())
        marks.pop_back();
    dropBoundaries();
    if (endsWith(",") || lastUnit() == "?0")
        dropLastUnit();
    dropBoundaries();
    if (kind == SentenceKind::Exclamation)
        setLastAccentDigit('9');
    text_ += marks;
    if (!endsWith("!"))
        text_ += kind == SentenceKind::Exclamation ? "!!"
                 : kind == SentenceKind::Question  ? "??"
                                                   : "..";
}

std::string SymbolWriter::write() {
    text_.clear();
    for (int i = words_[0].next; i >= 0 && words_[i].next >= 0; i = words_[i].next) {
        const TTS_WORD& word = words_[i];
        const bool end = word.accentClass == "AC文末";
        const bool last = words_[word.next].accentClass == "AC文末";
        const bool silent = word.pronunciation.empty();
        if (silent && !end && !word.is("*点")) {
            text_ += '|';
            continue;
        }
        const TTS_WORD& before = words_[word.prev];
        const Mode mode = word.prev == 0 ? Mode::SentenceStart : Mode::BetweenPhrases;
        if (before.phraseRule) {
            const Action& action = actionOf(before.phraseRule);
            WritePhraseRule(action.level, action.pause, i, mode);
        } else if (!end)
            WritePhraseRule(mode == Mode::SentenceStart ? "s0" : "+1", mode == Mode::BetweenPhrases,
                            i, mode);
        if (!silent) {
            // A bracket before the phrase has no boundary of its own.
            const bool run = before.pronunciation.empty() && unitsEnd() > 0 && !endsWith(",;/?!");
            if (run || (word.accentMarks[0] != 0 && hasOpenAccent()))
                text_ += "//";
            WritePhrase(i);
        } else if (word.surface == "！")
            setLastAccentDigit('9');
        if (!last)
            text_ += '|';
    }
    finish(sentenceKind());
    MarkSplitDevoicing(text_);
    limitPhrases(text_);
    return text_;
}

std::string BuildAndWrite(WordChain& words, const RuleFile& wordRules, const RuleFile& phraseRules,
                          const std::vector<ReadingOverride>& overrides) {
    PhraseBuilder(words, wordRules, phraseRules).build(overrides);
    return SymbolWriter(words).write();
}

void limitPhrases(std::string& symbols) {
    int moras = 0;
    for (size_t at = 0; at + 1 < symbols.size();) {
        const char first = symbols[at];
        if (first == '|') {
            ++at;
            continue;
        }
        if (std::strchr("/.,;?!", first))
            moras = 0;
        else if (first != '\'' && ++moras > kLongestPhrase) {
            symbols.insert(at, "//");
            at += 2;
            moras = 1;
        }
        at += 2;
    }
}

} // namespace tts
