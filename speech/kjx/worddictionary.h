#pragma once

#include "speech/kjx/dictionary.h"

#include <array>
#include <string_view>

struct KJX_TARGET;

namespace kjx {

/// Accent attributes in the order of the dictionary's columns.
enum AccentAttribute {
    kAtPrevious, // 前接AT
    kAtNext,     // 後接AT
    kAtStem,
    kAtPrefix,
    kAtSuffix,
    kAtCounter,
    kAtCounterSound,
    kAtCounterVoicing,
    kAtCounterNative,
    kAtHonorificO,
    kAtHonorificGo,
    kAtSequentialVoicing,
    kAtMore1,
    kAtMore5 = kAtMore1 + 4,
    kAccentAttributeCount,
};

/// How a word reads thirteen characters that have several readings: 不 無 御 下 家 印 所 中 大 付
/// 供 人 色. 0: the word says nothing about the character.
using VariantRecord = std::array<int8_t, 13>;

/// A word found in a dictionary.
struct WordMatch {
    uint32_t entry;
    uint16_t posCode;
    uint16_t length;      // in characters
    uint16_t cost;        // percent of the cost of the part of speech
    uint8_t joinable = 1; // the two connection flags
    uint8_t counts = 1;
};

} // namespace kjx

/// A dictionary of words. Every word dictionary answers the same questions; `e` is an entry number
/// that a look-up gave. Text getters write at most `length` bytes and the terminator.
struct KJX_WORDDIC_OPS : KJX_DIC {
    using KJX_DIC::KJX_DIC;

    /// Appends all words that begin at a byte offset of full-width text.
    virtual void lookUp(std::string_view text, size_t offset,
                        std::vector<kjx::WordMatch>& found) = 0;
    /// Words that equal the text or, with `prefix`, begin with it, up to `capacity`.
    virtual bool search(const KJX_CONTEXT& ctx, std::string_view text, std::string_view posPattern,
                        size_t capacity, bool prefix, std::vector<kjx::WordMatch>& found) = 0;

    virtual int surface(uint32_t e, char* buffer, int length) = 0;
    virtual int reading(uint32_t e, char* buffer, int length) = 0;
    virtual int pronunciation(uint32_t e, char* buffer, int length) = 0;
    virtual int accent(uint32_t e, char* buffer, int length) = 0;
    virtual int accentAttribute(uint32_t e, int attribute) = 0; // -1: no value
    virtual int joinClass(uint32_t e) = 0;                      // 1 to 4
    virtual kjx::VariantRecord variants(uint32_t e) = 0;
    /// Whether entry `e` may follow entry `previous` of the same dictionary.
    virtual bool mayFollow(uint32_t previous, uint32_t e) = 0;
    virtual const char* className() const = 0;
};
