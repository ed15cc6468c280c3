#pragma once
// Two graphs lead from the head of a sentence to its end: words form phrases (morph graph), phrases
// form the sentence (phrase graph). Both have the same states and steps. A state knows the steps
// that lead into it, the best first, and the cheapest way to reach it.

#include "speech/kjx/morphcell.h"

struct KJX_MG_STATE {
    uint16_t references = 0;
    uint16_t head = kjx::kNone, tail = kjx::kNone; // incoming steps
    uint16_t count = 0;
    uint16_t next = kjx::kNone; // in the list of its phrase or position
    uint16_t mark = 0;          // of the re-selection that went through it
    uint16_t phraseClass = 0;   // phrase graph only
    int32_t best = 0;
};

struct KJX_MG_TRANS {
    int32_t cost = 0;             // of this step
    int32_t total = 0;            // with the cheapest way to its source
    uint16_t cell = kjx::kNone;   // the KJX_MC_ENTRY or KJX_PC_ENTRY of the step
    uint16_t source = kjx::kNone; // kNone: the start
    uint16_t next = kjx::kNone, previous = kjx::kNone; // into the same state
    uint16_t mark = 0;
};

/// A phrase: a stretch of the sentence that the grammar accepts, with all ways to read it as words.
struct KJX_PC_ENTRY {
    uint16_t references = 1; // one for the chain of the position, one for every step that uses it
    uint16_t next = kjx::kNone; // at the same position
    uint16_t length = 0;
    uint16_t phraseClass = 0;
    uint16_t states = kjx::kNone; // end states of its morph graph, the best first
    int32_t cost = 0;
};

namespace kjx {

class Graph {
public:
    enum Carries { Morphs, Phrases };

    Graph(KJX_CONTEXT& ctx, Carries carries, const Pruning& pruning)
        : ctx_(ctx), cells_(ctx.cells), carries_(carries), pruning_(pruning) {}

    KJX_MG_STATE& state(uint16_t s) { return cells_.at<KJX_MG_STATE>(s); }
    KJX_MG_TRANS& step(uint16_t t) { return cells_.at<KJX_MG_TRANS>(t); }

    /// A state with one reference, the caller's; kNone, with error 3, when the cells are full.
    uint16_t addState();

    /// Adds a step unless it would be the first to be pruned. False when the cells are full.
    bool addStep(uint16_t to, uint16_t source, uint16_t cell, int cost, int total);

    /// Puts a step where its mark and cost belong.
    void placeStep(KJX_MG_STATE& to, uint16_t t);
    void unlinkStep(KJX_MG_STATE& to, uint16_t t);

    void releaseState(uint16_t s);

private:
    bool isPruned(int count, int best, int worst) const {
        if (count > pruning_.maxLinks)
            return true;
        return pruning_.absoluteWidth != -1 && worst - best > pruning_.absoluteWidth &&
               worst > int64_t(best) * pruning_.relativeWidth / 100;
    }
    void releaseStep(uint16_t t);

    KJX_CONTEXT& ctx_;
    KJX_CELL_BLOCK& cells_;
    const Carries carries_;
    const Pruning& pruning_;
};

/// Lets go of one reference to a phrase, and with the last one of its words.
void releasePhrase(KJX_CONTEXT& ctx, uint16_t cell);

} // namespace kjx
