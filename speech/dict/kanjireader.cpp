#include "speech/dict/kanjireader.h"

#include "speech/dict/sjis.h"

#include <algorithm>

namespace speech {
namespace {

constexpr size_t kKanaBytes = 2;

std::string_view firstKana(const std::string& text) {
    return std::string_view(text).substr(0, kKanaBytes);
}

std::string_view lastKana(const std::string& text) {
    return std::string_view(text).substr(text.size() - std::min(text.size(), kKanaBytes));
}

bool isOneOf(std::string_view kana, std::string_view list) {
    for (size_t at = 0; at < list.size(); at += kKanaBytes)
        if (list.substr(at, kKanaBytes) == kana)
            return true;
    return false;
}

const PositionalReading* positional(uint16_t kanji, int position) {
    const auto end = kPositionalReadings + kPositionalReadingCount;
    const auto row = std::find_if(kPositionalReadings, end, [&](const PositionalReading& row) {
        return row.position == position && charCode(row.kanji) == kanji;
    });
    return row == end ? nullptr : row;
}

struct KindRule {
    bool firstKun, firstOn, secondKun, secondOn;
    ReadingKind first, second;
};

constexpr KindRule kKindRules[] = {
    {true, true, true, true, ReadingKind::Kun, ReadingKind::Kun},
    {true, true, true, false, ReadingKind::Kun, ReadingKind::Kun},
    {true, true, false, true, ReadingKind::On, ReadingKind::On},
    {true, false, true, true, ReadingKind::Kun, ReadingKind::Kun},
    {true, false, false, true, ReadingKind::Kun, ReadingKind::On},
    {true, false, true, false, ReadingKind::Kun, ReadingKind::Kun},
    {false, true, true, true, ReadingKind::On, ReadingKind::On},
    {false, true, true, false, ReadingKind::On, ReadingKind::Kun},
    {false, true, false, true, ReadingKind::On, ReadingKind::On},
};

/// One change: `last` before one of `next` becomes `newLast`; each of `next` what stands below it
/// in `newNext`. Empty texts change nothing.
struct SoundChange {
    std::string_view last, next, newLast, newNext;
    bool notAtStart; // the changed kana may not be the first of the word
};

constexpr SoundChange kSoundChanges[] = {
    {"つ", "かきくけこさしすせそたちつてと", "っ", "", true},
    {"ち", "かきけこさしすせそたちつてと", "っ", "", true},
    {"く", "かきくけこ", "っ", "", true},
    {"つ", "はひふへほ", "っ", "ぱぴぷぺぽ", true},
    {"ち", "はふへほ", "っ", "ぱぷぺぽ", true},
    {"ん", "お", "", "の", false},
    {"ん", "はひふへほ", "", "ぱぴぷぺぽ", false},
};

void apply(const SoundChange& change, std::vector<std::string>& reading) {
    for (size_t i = 0; i + 1 < reading.size(); ++i) {
        std::string &before = reading[i], &after = reading[i + 1];
        if (lastKana(before) != change.last || !isOneOf(firstKana(after), change.next) ||
            (change.notAtStart && i == 0 && before.size() <= kKanaBytes))
            continue;
        if (!change.newLast.empty())
            before.replace(before.size() - kKanaBytes, kKanaBytes, change.newLast);
        if (!change.newNext.empty())
            after.replace(0, kKanaBytes, change.newNext, change.next.find(firstKana(after)),
                          kKanaBytes);
    }
}

} // namespace

void readPair(const KanjiReadings& first, const KanjiReadings& second,
              std::vector<std::string>& reading) {
    reading.assign(2, "");
    // A kanji without the reading that the other one asks for takes the one that it has.
    const auto take = [](const KanjiReadings& kanji, ReadingKind kind) {
        const ReadingKind other = kind == ReadingKind::On ? ReadingKind::Kun : ReadingKind::On;
        return std::string(kanji.of(kind).empty() ? kanji.of(other) : kanji.of(kind));
    };
    const PositionalReading* firstRow = positional(first.kanji, 1);
    const PositionalReading* secondRow = positional(second.kanji, 2);
    if (firstRow || secondRow) {
        reading[0] = firstRow ? firstRow->reading : take(first, secondRow->kind);
        reading[1] = secondRow ? secondRow->reading : take(second, firstRow->kind);
        return;
    }
    const auto rule = std::ranges::find_if(kKindRules, [&](const KindRule& rule) {
        return rule.firstKun == !!*first.kun && rule.firstOn == !!*first.on &&
               rule.secondKun == !!*second.kun && rule.secondOn == !!*second.on;
    });
    if (rule == std::end(kKindRules))
        return;
    reading[0] = first.of(rule->first);
    reading[1] = second.of(rule->second);
}

void changeSounds(std::vector<UnknownMorph>& morphs) {
    for (const SoundChange& change : kSoundChanges)
        for (UnknownMorph& morph : morphs)
            apply(change, morph.reading);
}

} // namespace speech
