#pragma once

#include "speech/kjx/cells.h"
#include "speech/kjx/connection.h"
#include "speech/kjx/dictionary.h"
#include "speech/kjx/expansion.h"
#include "speech/kjx/grammar.h"
#include "speech/kjx/settings.h"
#include "speech/kjx/target.h"
#include "speech/kjx/veltkjx.h"
#include "speech/kjx/wordattributes.h"
#include "speech/kjx/worddictionary.h"

#include <string>
#include <vector>

namespace kjx {

enum ErrorCode {
    kKjxOk = 0,
    kKjxNoMatchingReading = 1,
    kKjxNoConfiguration = 2,
    kKjxCellsFull = 3,
    kKjxNoDictionary = 5, // a required one is not loaded
    kKjxNoText = 6,
};

/// A word of the caller's own making.
struct UnknownWord {
    std::string reading, pronunciation;
};

/// One row of the best result: read by phrase and morph number.
struct OutputMorph {
    uint16_t cell;
    int start, length;
};
struct OutputPhrase {
    uint16_t cell;
    int start, length;
    std::vector<OutputMorph> morphs; // empty for an unknown phrase
};

} // namespace kjx

/// Everything that an analysis needs and leaves behind.
struct KJX_CONTEXT {
    KJX_MODE mode;
    kjx::Settings settings;
    kjx::Dictionaries dics;
    std::string folder; // of the last KjxLoadDicDir
    std::vector<KJX_DIC*> folderDics;

    kjx::Grammar grammar; // made from the dictionaries when they have changed

    KJX_CELL_BLOCK cells;
    int pins = 0;
    int error = kjx::kKjxOk;

    std::string source;
    bool hasSource = false;
    size_t sentenceStart = 0, sentenceLength = 0; // in bytes of the source

    std::string texts; // full-width text of the sentence and of those nested in it
    std::vector<kjx::UnknownWord> unknownWords;
    std::unique_ptr<KJX_TARGET> target;
    std::vector<kjx::OutputPhrase> output;

    int searchCount = -1; // results of the last dictionary search; -1: none

    KjxDebug debug;

    bool fail(int code) {
        error = code;
        return false;
    }
    /// Leaves a message for KjxGetDbgMsg.
    void log(const std::string& message);
};

namespace kjx {

/// The name of a part of speech, empty for an unknown code.
std::string posName(const KJX_CONTEXT& ctx, int posCode);

} // namespace kjx
