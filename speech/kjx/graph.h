#pragma once
// Two graphs lead from the head of a sentence to its end: words form phrases (morph graph), phrases
// form the sentence (phrase graph). Going forward, every state learns the cheapest way to it. The
// few best paths are then found backwards, so the steps into a state are put in order only there.

#include "speech/kjx/morphcell.h"

/// A state of the grammar at a boundary, inside a phrase.
struct KJX_MG_STATE {
    uint16_t steps = kjx::kNone; // KJX_MG_TRANS chain into it
    uint16_t stepCount = 0;
    uint16_t next = kjx::kNone; // of the same phrase
    int32_t sorted = -1;        // see BestPaths
    int32_t best = 0;
};

struct KJX_MG_TRANS {
    int32_t cost = 0;             // of this step
    int32_t total = 0;            // with the cheapest way to its source
    uint16_t morph = kjx::kNone;  // KJX_MC_ENTRY, kNone for a step without a word
    uint16_t source = kjx::kNone; // kNone: the head of the phrase
    uint16_t next = kjx::kNone;
};

/// A phrase: a stretch of the sentence that the grammar accepts, with all ways to read it as words.
struct KJX_PC_ENTRY {
    uint16_t next = kjx::kNone;   // in the same state
    uint16_t states = kjx::kNone; // last states of its morph graph; none for unknown text
    uint16_t start = 0, length = 0;
    uint16_t phraseClass = 0;
    int32_t cost = 0;
};

/// All phrases that end at a position and cost what follows them the same.
struct KjxPgState {
    uint16_t phrases = kjx::kNone;
    uint16_t next = kjx::kNone; // at the same position
    uint16_t row = 0;           // see PhraseClassInfo
    int32_t sorted = -1;
    int32_t best = 0;
};
