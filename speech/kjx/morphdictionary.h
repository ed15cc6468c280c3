#pragma once

#include "speech/kjx/fileimage.h"
#include "speech/kjx/worddictionary.h"

#include <memory>
#include <span>

namespace kjx {

/// morph.dic, the main word list. Sections of the file are named by letters:
///
///     A  first entry and number of entries for each first character
///     B  where the record of an entry lies in C
///     C  records: surface, part of speech, cost, rows in E and F, optional texts
///     D  surfaces
///     E  accent attributes    F  readings of thirteen characters    G  words that may not precede
class MorphDictionary final : public KJX_WORDDIC_OPS {
public:
    static constexpr DicType kType = DicType::Words;
    MorphDictionary() : KJX_WORDDIC_OPS(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    void lookUp(std::string_view text, size_t offset, std::vector<WordMatch>& found) override;
    bool search(const KJX_CONTEXT& ctx, std::string_view text, std::string_view posPattern,
                size_t capacity, bool prefix, std::vector<WordMatch>& found) override;
    int surface(uint32_t e, char* buffer, int length) override;
    int reading(uint32_t e, char* buffer, int length) override;
    int pronunciation(uint32_t e, char* buffer, int length) override;
    int accent(uint32_t e, char* buffer, int length) override;
    int accentAttribute(uint32_t e, int attribute) override;
    int joinClass(uint32_t e) override;
    VariantRecord variants(uint32_t e) override;
    bool mayFollow(uint32_t previous, uint32_t e) override;
    const char* className() const override;

private:
    enum Field { Exclusions, Reading, Pronunciation, Accent, kFieldCount };
    struct Range {
        uint32_t first, count;
    };
    // A table of signed bytes, one row for each kind of word.
    struct ByteRows {
        const char* rows = nullptr;
        uint32_t width = 0, count = 0;
        int at(uint32_t row, uint32_t column, int missing) const {
            return row < count && column < width ? int8_t(rows[size_t(row) * width + column])
                                                 : missing;
        }
    };

    bool index();
    const char* record(uint32_t e) const { return records_ + speech::be24(offsets_ + e * 3); }
    std::string_view surfaceOf(const char* record) const {
        const char* text = surfaces_ + speech::be24(record);
        return {text + 1, uint8_t(text[0])};
    }
    std::string_view field(uint32_t e, Field field) const;
    std::string readingText(uint32_t e) const;
    Range firstCharacter(uint16_t character) const;
    WordMatch match(uint32_t e, size_t length, int flagShift) const;

    FileImage file_;
    uint32_t count_ = 0;
    const char* firsts_ = nullptr;  // A
    const char* offsets_ = nullptr; // B
    const char* records_ = nullptr; // C
    uint32_t recordsSize_ = 0;
    const char* surfaces_ = nullptr; // D
    uint32_t surfacesSize_ = 0;
    ByteRows accents_, variants_;      // E, F
    const char* exclusions_ = nullptr; // G
    uint32_t exclusionCount_ = 0;
    LargeBlock keyMemory_;
    std::span<uint64_t> keys_; // characters 2 to 5 of each surface: the look-up reads little else
};

} // namespace kjx
