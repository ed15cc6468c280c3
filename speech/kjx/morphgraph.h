#pragma once

#include "speech/kjx/graph.h"

namespace kjx {

/// Finds all phrases that begin at a character: every path of words that the grammar accepts.
class PhraseFinder {
public:
    struct Found {
        uint16_t state; // KJX_MG_STATE with the ways to its end
        uint16_t phraseClass;
        int end;
    };

    PhraseFinder(KJX_CONTEXT& ctx, const KJX_TARGET& target, const Pruning& pruning);

    /// False, with error 3, when the cells are full.
    bool find(int origin);
    /// The phrases of the last search, by their ends.
    const std::vector<Found>& found() const { return found_; }

private:
    // A word as the inner loop needs it.
    struct Word {
        uint16_t cell, length;
        uint16_t column, row, rule; // see PosInfo
        uint8_t receiving, modifying;
        uint8_t flags;
        int32_t cost;
    };
    // A state of the grammar that waits at a boundary for the next word.
    struct KJX_MG_ACTIVE {
        uint64_t key;
        uint16_t path; // the KJX_MG_STATE with the ways to here, kNone at the start
        int32_t best;  // cost of the cheapest
        int32_t next;  // at the same boundary

        static uint64_t makeKey(uint16_t ruleState, uint16_t row, uint8_t receiving,
                                uint8_t modifying, uint8_t flags) {
            return uint64_t(ruleState) << 48 | uint64_t(row) << 32 | uint64_t(receiving) << 24 |
                   uint64_t(modifying) << 16 | flags;
        }
        uint16_t ruleState() const { return uint16_t(key >> 48); }
        uint16_t row() const { return uint16_t(key >> 32); }
        uint8_t receiving() const { return uint8_t(key >> 24); }
        uint8_t modifying() const { return uint8_t(key >> 16); }
        uint8_t flags() const { return uint8_t(key); }
    };

    bool follow(int boundary, KJX_MG_ACTIVE from, const Word& word);
    bool epsilonSteps(int boundary);
    bool step(int to, uint64_t key, const KJX_MG_ACTIVE& from, uint16_t morph, int cost);
    bool addStep(uint16_t to, const KJX_MG_TRANS& step);

    KJX_CONTEXT& ctx_;
    const Grammar& grammar_;
    const Pruning& pruning_;
    const int n_;
    std::vector<Word> words_;
    std::vector<uint32_t> wordsFrom_; // by position
    std::vector<KJX_MG_ACTIVE> active_;
    std::vector<int32_t> waiting_; // first of each boundary, -1: none
    std::vector<Found> found_;
    int last_ = 0; // furthest boundary with a waiting state
    const PosInfo &head_, &epsilon_;
    const bool hasEpsilon_;
    const uint16_t phraseEndColumn_;
};

} // namespace kjx
