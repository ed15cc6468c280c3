#pragma once
// The analysed sentence: full-width text with a record for each character boundary, and the result.

#include "speech/kjx/cells.h"
#include "speech/kjx/settings.h"
#include "speech/kjx/veltkjx.h"

#include <memory>
#include <vector>

/// A morph on a path: a word of the sentence.
struct KJX_MORPH {
    uint16_t cell = kjx::kNone; // KJX_MC_ENTRY
    uint16_t start = 0;
    int32_t cost = 0; // of the path up to the end of this morph
};

/// One way to read a phrase as words.
struct KJX_ML_CANDIDATE {
    uint32_t firstMorph = 0; // in the target's list
    uint16_t morphCount = 0;
    int32_t cost = 0;
};

struct KJX_PHRASE {
    uint16_t cell = kjx::kNone; // KJX_PC_ENTRY
    uint16_t phraseClass = 0;
    uint16_t start = 0, length = 0; // in characters
    int32_t cost = 0;
    int32_t pathCost = 0;       // of the sentence up to the end of this phrase
    uint32_t firstSequence = 0; // in the target's list
    uint32_t sequenceCount = 0; // 0: an unknown phrase, which has no words
};

/// One way to cut the sentence into phrases.
struct KJX_PL_CANDIDATE {
    std::vector<KJX_PHRASE> phrases;
    int32_t cost = 0;
    int32_t dependencyCost = 0;
};

namespace kjx {

/// What stands beside the text at a boundary.
struct Annotation {
    enum Kind { Option, Reading, Nested } kind;
    std::string text;
    std::unique_ptr<KJX_TARGET> target;
};

struct Position {
    int sourceOffset = -1;   // in bytes of the text given to the analysis
    uint16_t morphs = kNone; // KJX_MC_ENTRY chain of the words that begin here
    uint16_t lastMorph = kNone;
    uint16_t phrases = kNone;            // the newest KJX_PC_ENTRY that begins here
    uint16_t states = kNone;             // KjxPgState chain of the phrases that end here
    std::vector<Annotation> annotations; // the newest first

    const Annotation* find(Annotation::Kind kind) const {
        for (const Annotation& a : annotations)
            if (a.kind == kind)
                return &a;
        return nullptr;
    }
};

struct Stretch {
    int start, length;
};

/// What the caller fixed: a word out of several, or any phrase, over a stretch.
struct Choice {
    Stretch span;
    std::vector<uint16_t> words; // KJX_MC_ENTRY; empty: a phrase
};

} // namespace kjx

struct KJX_TARGET {
    ~KJX_TARGET();

    int length() const { return int(positions.size()) - 1; }
    /// Forgets the result, also of nested sentences; the text stays.
    void clearResult();

    std::string_view text;                // two bytes a character; lies in the context
    std::vector<kjx::Position> positions; // one more than characters
    std::string opening, closing;         // the brackets of a nested sentence
    std::vector<kjx::Stretch> unresolved; // no phrase was found here
    std::vector<kjx::Choice> choices;
    uint16_t end = kjx::kNone; // end state of the phrase graph

    // The result and the caller's place in it.
    std::vector<KJX_PL_CANDIDATE> candidates;
    std::vector<KJX_ML_CANDIDATE> sequences;
    std::vector<KJX_MORPH> morphs;
    int candidate = -1;
    int phrase = -1;
    int sequence = -1;
    int morph = -1;
};

namespace kjx {

/// Which marks act while a target is built, and how many ways through a phrase are kept.
struct AnalysisOptions {
    bool optionTexts, readingSpecs, nestedBrackets;
    Pruning morphs;
};

/// Builds the target of the context's current sentence.
std::unique_ptr<KJX_TARGET> buildTarget(KJX_CONTEXT& ctx, const AnalysisOptions& options);

/// Removes the words that contradict a reading given in the text. False, with error 1, when no word
/// is left.
bool applyReadingSpecs(KJX_CONTEXT& ctx, KJX_TARGET& target);

} // namespace kjx
