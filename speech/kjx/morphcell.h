#pragma once
// A word that may begin at some character of the sentence: one from a dictionary, or one made for
// text that no dictionary knows.

#include "speech/kjx/context.h"

namespace kjx {
inline constexpr uint8_t kNoDictionary = 0xFF;
}

struct KJX_MC_ENTRY {
    uint16_t next = kjx::kNone; // at the same position
    uint16_t length = 0;        // in characters
    uint16_t posCode = 0;
    uint32_t entry = 0; // in the dictionary; without one: byte offset in the context's texts
    uint16_t cost = 0;  // percent of the cost of the part of speech
    uint8_t dictionary = kjx::kNoDictionary; // place in the context's list
    uint8_t notRegistered = 0;
    uint8_t inUse = 0;    // some path goes through it
    uint8_t joinable = 1; // the two connection flags
    uint8_t counts = 1;
    uint16_t unknownWord = kjx::kNone; // in the context's list
    uint16_t facts = kjx::kNone;       // what the context rules found out, see contextrules.h
};

namespace kjx {

/// Puts a word at the end of the chain of its position. Null, with error 3, when the cells are
/// full.
KJX_MC_ENTRY* addMorph(KJX_CONTEXT& ctx, KJX_TARGET& target, int start, int length,
                       uint16_t posCode);
/// A word without dictionary over the characters from `start` on.
KJX_MC_ENTRY* addClassMorph(KJX_CONTEXT& ctx, KJX_TARGET& target, int start, int length,
                            const ClassSetting& characters);

/// Reads the fields of a word. `length` counts bytes of text without the terminator.
class MorphReader {
public:
    MorphReader(KJX_CONTEXT& ctx, uint16_t cell)
        : ctx_(ctx),
          morph_(ctx.cells.at<KJX_MC_ENTRY>(cell)),
          dic_(morph_.dictionary < ctx.dics.words().size()
                   ? ctx.dics.words()[morph_.dictionary].get()
                   : nullptr) {}

    int surface(char* buffer, int length) const;
    int reading(char* buffer, int length) const;
    int pronunciation(char* buffer, int length) const;
    int accent(char* buffer, int length) const;
    int accentClass(char* buffer, int length) const;
    int accentAttribute(int attribute) const;
    int posCode() const { return morph_.posCode; }
    KJX_WORDDIC_OPS* dic() const { return dic_; } // null for a word without one
    int joinClass() const { return dic_ ? dic_->joinClass(morph_.entry) : 1; }
    VariantRecord variants() const { return dic_ ? dic_->variants(morph_.entry) : VariantRecord{}; }
    bool isUnknown() const { return !dic_ && morph_.unknownWord == kNone; }
    bool isUnknownWord() const { return !dic_ && !morph_.notRegistered; }
    bool isNotRegistered() const { return !dic_ && morph_.notRegistered; }
    bool isNested() const;

    /// The surface as it stands in the text, where it stays valid.
    std::string_view surfaceText() const;
    std::string readingText() const;

private:
    const UnknownWord* unknownWord() const {
        return morph_.unknownWord < ctx_.unknownWords.size()
                   ? &ctx_.unknownWords[morph_.unknownWord]
                   : nullptr;
    }

    KJX_CONTEXT& ctx_;
    const KJX_MC_ENTRY& morph_;
    KJX_WORDDIC_OPS* dic_;
};

/// Whether the dictionary lets the word `next` stand right behind `previous`.
bool mayFollow(KJX_CONTEXT& ctx, uint16_t previous, uint16_t next);

} // namespace kjx
