#pragma once
// How kanjimap reads a word: shared with the tool that chooses the readings of each kanji, so that
// it judges them by the words that come out right. Texts are code page 932.

#include <cstdint>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

namespace speech {

enum class ReadingKind { On, Kun };
enum class AffixSearch { FromStart, FromEnd };

/// The readings of one kanji in hiragana. Any may be empty; `alone` is for a word of this kanji
/// only.
struct KanjiReadings {
    uint16_t kanji;
    const char* on;
    const char* kun;
    const char* alone;

    std::string_view of(ReadingKind kind) const { return kind == ReadingKind::On ? on : kun; }
};

/// Readings of a kanji that is the first or second of a pair; the first row that fits counts.
struct PositionalReading {
    const char* kanji;
    int position; // 1 or 2
    const char* reading;
    ReadingKind kind;
};
extern const PositionalReading kPositionalReadings[];
extern const size_t kPositionalReadingCount;

struct Affix {
    const char* text;
    AffixSearch search;
    int leastBefore; // characters
    int leastAfter;
    const char* reading;
    bool voiced; // its first kana, after another word
};
extern const Affix kAffixes[];
extern const size_t kAffixCount;

/// A part of a word: its characters, and the kana of each kanji apart.
struct UnknownMorph {
    std::string surface;
    std::vector<std::string> reading;
    bool voiced = false;
    bool needsSplit = true;
    bool needsReading = true;
};

/// Reads a pair of kanji. Both readings stay empty when the table has none that fit.
void readPair(const KanjiReadings& first, const KanjiReadings& second,
              std::vector<std::string>& reading);

/// The changes where the kana of two kanji meet: がく and こう become がっこう.
void changeSounds(std::vector<UnknownMorph>& morphs);

} // namespace speech
