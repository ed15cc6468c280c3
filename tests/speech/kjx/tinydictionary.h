#pragma once
// A dictionary folder of a few dozen words, made with the tools that make the real one.

#include "speech/dict/codepage.h"
#include "speech/kjx/veltkjx.h"

#include <memory>
#include <string>
#include <vector>

/// The folder with the files, made once for each test program.
const std::string& tinyDictionary();

/// A copy of the folder that a test may change.
std::string copyOfTinyDictionary(const std::string& name);

/// Adds the files that only change the ranking: one rule in each.
void writeRankingRules(const std::string& folder);

/// The text of the analyser's code page.
inline std::string sjis(std::string_view utf8) {
    return speech::toCodePage932(utf8);
}

struct FreeContext {
    void operator()(KJX_CONTEXT* ctx) const { KjxFreeCtx(ctx); }
};
using Context = std::unique_ptr<KJX_CONTEXT, FreeContext>;

/// A context with all dictionaries of a folder, in the mode of the speech engine.
Context openContext(const std::string& folder = tinyDictionary());

/// The analysed sentence: words with their readings, "|" between phrases. UTF-8.
std::string resultOf(KJX_CONTEXT* ctx, KJX_TARGET* target = nullptr);

/// All sentences of a text, one a line.
std::string analyze(KJX_CONTEXT* ctx, std::string_view text);
