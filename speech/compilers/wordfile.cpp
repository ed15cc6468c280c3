// morph.dic: the words, found by their first character and then by their surface.

#include "speech/compilers/dictionaryimage.h"
#include "speech/compilers/dictionarywriter.h"
#include "speech/compilers/variants.h"
#include "speech/dict/codepage.h"
#include "speech/dict/kanacodes.h"
#include "speech/dict/layout.h"
#include "speech/dict/masks.h"
#include "speech/dict/sjis.h"

#include <algorithm>
#include <array>
#include <map>

namespace speech {
namespace {

constexpr size_t kRows = 128; // of the index by first character, and its columns
constexpr size_t kMaxEntries = 1 << 24;
constexpr size_t kMaxAreaBytes = 1 << 24;
constexpr size_t kMaxFirstCharacter = 0xFFFF; // words with the same one
constexpr uint16_t kNone = 0xFFFF;

// Connection flags of a word: it may join others and counts as a word of its own, for text and
// search.
constexpr uint8_t kIndependent = 0x0F, kDependent = 0x05;

/// Accent attributes of a word, -1 for "not given".
constexpr size_t kAttributeColumns = 17;
constexpr size_t kFollowingJoin = 1; // 後接AT: how the word joins one before it
constexpr size_t kSuffixJoin = 4;    // 接尾AT: the same for a suffix
constexpr size_t kCounter = 5;       // 助数AT
constexpr size_t kNativeNumbers = 8; // 助数和語AT

constexpr size_t kVariantColumns = 14;

/// Row and column in the 94 x 94 table of JIS X 0208, with rows beyond it for extensions.
size_t jisPlace(const std::string& text) {
    size_t lead = uint8_t(text[0]), trail = uint8_t(text[1]);
    size_t row = (lead - (lead < 0xA0 ? 0x81 : 0xC1)) * 2 + 0x21;
    if (trail >= 0x9F)
        return (row + 1) * kRows + trail - 0x7E;
    return row * kRows + trail - (trail > 0x7F ? 0x20 : 0x1F);
}

/// Kana as one-byte codes; a character without one, such as ヴ, stays as it is.
std::string readingCodes(const std::string& text) {
    std::string codes;
    for (size_t at = 0; at + 1 < text.size(); at += 2) {
        const uint16_t character = charCode(text.c_str() + at);
        const uint8_t code = character == 0x8394 ? 0 : kanaCode(character); // ヴ
        if (code)
            codes += char(code);
        else
            codes.append(text, at, 2);
    }
    return codes;
}

/// Symbols of kana that are written as they are spoken. Vowels stand for themselves there, so each
/// begins a piece of its own that joins no vowel before it.
bool spokenSymbols(const std::string& kana, const ReadingToSymbols& toSymbols,
                   std::string& symbols) {
    static const std::string vowels = toCodePage932("アイウエオ");
    symbols.clear();
    for (size_t from = 0, at = 2; from < kana.size(); at += 2) {
        const bool vowel = at < kana.size() && vowels.find(kana.substr(at, 2)) % 2 == 0;
        if (at < kana.size() && !vowel)
            continue;
        std::string piece;
        if (!toSymbols(std::string_view(kana).substr(from, at - from), piece))
            return false;
        symbols += piece;
        from = at;
    }
    return true;
}

/// The analyser has no sound for a small kana that joins none before it, as in ねぇ and きゃぁ, nor
/// for ゐ and ゑ. They sound as the usual ones.
std::string withUsualKana(std::string kana, const ReadingToSymbols& toSymbols) {
    static const std::string odd = toCodePage932("ァィゥェォャュョヮヰヱ"),
                             usual = toCodePage932("アイウエオヤユヨワイエ");
    for (size_t at = 0; at + 1 < kana.size(); at += 2) {
        const size_t place = odd.find(kana.substr(at, 2));
        std::string symbols;
        if (place == odd.npos || place % 2 ||
            (at > 0 && toSymbols(std::string_view(kana).substr(at - 2, 4), symbols)))
            continue;
        kana.replace(at, 2, usual, place, 2);
    }
    return kana;
}

struct Entry {
    std::string surface; // code page 932
    const Word* word;
};

/// Words that the file can hold, in its order.
std::vector<Entry> sortedEntries(const std::vector<Word>& words) {
    std::vector<Entry> entries;
    entries.reserve(words.size());
    for (const Word& word : words) {
        int lost = 0;
        std::string surface = toCodePage932(word.surface, &lost);
        const bool wide = surface.size() == 2 * size_t(countCharacters(word.surface));
        // Lead bytes from 0xF0 on have no place in the index.
        if (!lost && wide && surface.size() <= 0xFF && uint8_t(surface[0]) < 0xF0)
            entries.push_back({std::move(surface), &word});
    }
    std::ranges::stable_sort(entries, [](const Entry& a, const Entry& b) {
        const size_t placeA = jisPlace(a.surface), placeB = jisPlace(b.surface);
        return placeA != placeB ? placeA < placeB : a.surface < b.surface;
    });
    return entries;
}

class WordSections {
public:
    WordSections(const Costs& costs, const ReadingToSymbols& toSymbols)
        : costs_(costs), toSymbols_(toSymbols) {}

    void add(const Entry& entry) {
        const Word& word = *entry.word;
        if (entry.surface != lastSurface_) {
            lastSurface_ = entry.surface;
            lastOffset_ = surfaces.size();
            surfaces += char(entry.surface.size());
            surfaces += entry.surface;
        }
        appendBe(offsets, uint32_t(records.size()), 3);
        appendBe(records, uint32_t(lastOffset_), 3);
        appendBe(records, uint32_t(word.pos), 2);
        appendBe(records, uint32_t(costs_.percentOf(word)), 1);
        appendBe(records, variantRow(word), 2);
        appendBe(records, attributeRow(word), 2);
        records += char(costs_.beginsPhrase(word.pos) ? kIndependent : kDependent);

        const std::string reading = toCodePage932(word.reading);
        const std::string fields[] = {"", reading == entry.surface ? "" : readingCodes(reading),
                                      symbolsOf(word, reading), word.accent};
        const size_t presence = records.size();
        records += '\0';
        for (size_t i = 0; i < std::size(fields); ++i) {
            if (fields[i].empty() || fields[i].size() > 0xFF)
                continue;
            records[presence] |= char(1 << i);
            records += char(fields[i].size());
            records += fields[i];
        }
        if (records.size() >= kMaxAreaBytes || surfaces.size() >= kMaxAreaBytes)
            throw TableError("morph.dic: more words than it can hold");
    }

    size_t attributeRows() const { return attributeRows_.size(); }
    size_t variantRows() const { return variantRows_.size(); }

    std::string offsets, records, surfaces, attributes, variants;

private:
    uint16_t variantRow(const Word& word) {
        const ReadingVariant variant = readingVariant(word.surface, word.reading);
        if (variant.place < 0)
            return kNone;
        const auto [row, isNew] =
            variantRows_.emplace(std::pair(variant.place, variant.value), variantRows_.size());
        if (isNew) {
            std::string values(kVariantColumns, 0);
            values[size_t(variant.place) + 1] = char(variant.value); // column 0 is not read
            variants += values;
        }
        return uint16_t(row->second);
    }

    uint16_t attributeRow(const Word& word) {
        // The same five ways of joining, as suffixes number them.
        static constexpr int suffixJoins[] = {-1, 4, 8, 7, 0, 5};
        const std::array values = {word.joining, word.counter, word.nativeNumbers};
        if (std::ranges::all_of(values, [](int value) { return value < 0; }))
            return kNone;
        const auto [row, isNew] = attributeRows_.emplace(values, attributeRows_.size());
        if (isNew) {
            std::string columns(kAttributeColumns, char(-1));
            columns[kFollowingJoin] = char(word.joining);
            if (word.joining > 0 && word.joining < int(std::size(suffixJoins)))
                columns[kSuffixJoin] = char(suffixJoins[word.joining]);
            columns[kCounter] = char(word.counter);
            columns[kNativeNumbers] = char(word.nativeNumbers);
            attributes += columns;
        }
        return uint16_t(row->second);
    }

    /// Only what the analyser would not derive itself: about 3 words in 100 need it.
    std::string symbolsOf(const Word& word, const std::string& reading) {
        std::string derived, spoken;
        const bool known = toSymbols_(reading, derived);
        const std::string kana = withUsualKana(toCodePage932(word.spoken), toSymbols_);
        if (word.spoken.empty() || !spokenSymbols(kana, toSymbols_, spoken))
            return "";
        return known && spoken == derived ? "" : spoken;
    }

    const Costs& costs_;
    const ReadingToSymbols& toSymbols_;
    std::string lastSurface_;
    size_t lastOffset_ = 0;
    std::map<std::array<int, 3>, size_t> attributeRows_;
    std::map<std::pair<int, int>, size_t> variantRows_;
};

} // namespace

void writeWords(const std::vector<Word>& words, const Costs& costs,
                const ReadingToSymbols& toSymbols, const std::string& path) {
    const std::vector<Entry> entries = sortedEntries(words);
    if (entries.size() >= kMaxEntries)
        throw TableError(path + ": more words than it can hold");
    std::string index(kRows * kRows * 6, 0);
    WordSections sections(costs, toSymbols);
    for (size_t i = 0; i < entries.size(); ++i) {
        sections.add(entries[i]);
        char* place = &index[jisPlace(entries[i].surface) * 6];
        const size_t count = be16(place + 4);
        if (count == 0)
            putBe32(place, uint32_t(i));
        if (count == kMaxFirstCharacter)
            throw TableError(path + ": too many words with the same first character");
        putBe16(place + 4, uint32_t(count + 1));
    }

    DictionaryImage image("VELT KJX2 MORPH DIC");
    image.setWord(layout::words::kCount, uint32_t(entries.size()));
    image.addSection(layout::words::kFirsts, index);
    image.setWord(layout::words::kFirstCount, kRows * kRows);
    image.addSection(layout::words::kOffsets, sections.offsets);
    image.setWord(layout::words::kOffsetCount, uint32_t(entries.size()));
    applyMask(sections.records.data(), sections.records.size(), kAnalyserMask);
    image.addSection(layout::words::kRecords, sections.records);
    image.setWord(layout::words::kRecordsSize, uint32_t(sections.records.size()));
    applyMask(sections.surfaces.data(), sections.surfaces.size(), kAnalyserMask);
    image.addSection(layout::words::kSurfaces, sections.surfaces);
    image.setWord(layout::words::kSurfacesSize, uint32_t(sections.surfaces.size()));
    image.addSection(layout::words::kAccents, sections.attributes);
    image.setWord(layout::words::kAccentsSize, uint32_t(sections.attributes.size()));
    image.addSection(layout::words::kVariants, sections.variants);
    image.setWord(layout::words::kVariantsSize, uint32_t(sections.variants.size()));
    image.setWord(layout::words::kIsMasked, 1);
    image.setWord(layout::words::kAccentWidth, kAttributeColumns);
    image.setWord(layout::words::kAccentCount, uint32_t(sections.attributeRows()));
    image.setWord(layout::words::kVariantWidth, kVariantColumns);
    image.setWord(layout::words::kVariantCount, uint32_t(sections.variantRows()));
    image.addSection(layout::words::kExclusions, "");
    image.save(path);
}

} // namespace speech
