#include "speech/kjx/analysis.h"

#include "speech/kjx/candidates.h"
#include "speech/kjx/morphcell.h"
#include "speech/kjx/phrasegraph.h"
#include "speech/kjx/phraselevel.h"
#include "speech/kjx/sentence.h"
#include "speech/kjx/text.h"

#include <algorithm>

namespace kjx {

namespace {

constexpr size_t kLeastSentence = 16; // bytes; shorter ones are not cut when the cells run out

void resetCells(KJX_CONTEXT& ctx) {
    const int fitting = ctx.settings.cellBytes / int(kCellSize);
    ctx.cells.reset(size_t(std::max(std::min(ctx.settings.cellCount, fitting), 0)));
}

AnalysisOptions optionsOf(const KJX_CONTEXT& ctx) {
    return {ctx.mode.optionTexts != 0, ctx.mode.readingSpecs != 0, ctx.mode.nestedBrackets != 0,
            ctx.settings.morphPruning};
}

/// Stretches without a phrase become words, and the graph is built once more.
bool buildGraph(KJX_CONTEXT& ctx, KJX_TARGET& target, const AnalysisOptions& options) {
    target.unresolved.clear();
    if (!buildPhraseGraph(ctx, target, options))
        return false;
    if (!target.unresolved.empty()) {
        if (!addUnresolved(ctx, target) || !buildPhraseGraph(ctx, target, options))
            return false;
        target.unresolved.clear();
    }
    return true;
}

bool analyzeTarget(KJX_CONTEXT& ctx, KJX_TARGET& target, const AnalysisOptions& options) {
    if (!addCandidates(ctx, target) || (options.readingSpecs && !applyReadingSpecs(ctx, target)) ||
        !buildGraph(ctx, target, options))
        return false;
    if (ctx.mode.phraseLevel)
        rankPhrases(ctx, target);
    for (const Position& position : target.positions)
        if (const Annotation* note = position.find(Annotation::Nested))
            if (!analyzeTarget(ctx, *note->target, options))
                return false;
    return true;
}

bool analyzeSentence(KJX_CONTEXT& ctx) {
    clearResults(ctx);
    AnalysisOptions options = optionsOf(ctx);
    for (bool retried = false;;) {
        ctx.error = kKjxOk;
        resetCells(ctx);
        ctx.unknownWords.clear();
        ctx.target = buildTarget(ctx, options);
        // Positions have 16 bits in the cells.
        const bool fits = ctx.target->length() < kNone || ctx.fail(kKjxCellsFull);
        if (fits && analyzeTarget(ctx, *ctx.target, options)) {
            buildOutput(ctx, *ctx.target);
            return true;
        }
        if (options.readingSpecs && ctx.error == kKjxNoMatchingReading) {
            options.readingSpecs = false;
        } else if (ctx.mode.retryWhenFull && !retried && ctx.error == kKjxCellsFull) {
            // Each state keeps its best way only.
            options.morphs = {1, 0, 0};
            retried = true;
        } else {
            clearResults(ctx);
            ctx.target.reset();
            return false;
        }
    }
}

/// The first half of a text, in whole characters.
size_t halfOf(std::string_view text) {
    size_t at = 0;
    while (at < text.size() / 2)
        at += charSize(text, at);
    return at;
}

bool analyzeCut(KJX_CONTEXT& ctx, int* more) {
    const auto rest = std::string_view(ctx.source).substr(ctx.sentenceStart);
    ctx.sentenceLength = cutSentence(ctx, rest);
    bool analyzed = analyzeSentence(ctx);
    // A hundred times the same letter can be cut into words in too many ways: less of it at once.
    while (!analyzed && ctx.error == kKjxCellsFull && ctx.mode.retryWhenFull &&
           ctx.sentenceLength > kLeastSentence) {
        ctx.sentenceLength = halfOf(rest.substr(0, ctx.sentenceLength));
        analyzed = analyzeSentence(ctx);
    }
    if (more)
        *more = ctx.sentenceLength < rest.size();
    return analyzed;
}

bool start(KJX_CONTEXT& ctx, const char* text) {
    if (!text)
        return ctx.fail(kKjxNoText);
    if (!ctx.grammar.update(ctx))
        return ctx.fail(kKjxNoDictionary);
    ctx.source = text;
    ctx.hasSource = true;
    ctx.sentenceStart = 0;
    ctx.sentenceLength = ctx.source.size();
    return true;
}

} // namespace

void clearResults(KJX_CONTEXT& ctx) {
    if (ctx.target)
        ctx.target->clearResult(); // the caller may still hold it
    ctx.output.clear();
    ctx.searchCount = -1;
    ctx.pins = 0;
    ctx.cells.close();
}

bool analyzeAgain(KJX_CONTEXT& ctx, KJX_TARGET& target, bool bridgeGaps) {
    std::vector<uint16_t> states;
    for (const Position& position : target.positions)
        states.push_back(position.states);
    const uint16_t end = target.end;
    const AnalysisOptions options = optionsOf(ctx);
    target.unresolved.clear();
    const bool fits = bridgeGaps
                          ? buildGraph(ctx, target, options)
                          : buildPhraseGraph(ctx, target, options) && target.unresolved.empty();
    if (fits && target.end != kNone) {
        if (ctx.mode.phraseLevel)
            rankPhrases(ctx, target);
        buildOutput(ctx, target);
        return true;
    }
    target.unresolved.clear();
    target.end = end;
    for (size_t i = 0; i < states.size(); ++i)
        target.positions[i].states = states[i];
    return false;
}

bool analyzeWhole(KJX_CONTEXT& ctx, const char* text) {
    return start(ctx, text) && analyzeSentence(ctx);
}

bool analyzeFirst(KJX_CONTEXT& ctx, const char* text, int* more) {
    return start(ctx, text) && analyzeCut(ctx, more);
}

bool analyzeNext(KJX_CONTEXT& ctx, int* more) {
    if (!ctx.hasSource)
        return ctx.fail(kKjxNoText);
    if (!ctx.grammar.update(ctx))
        return ctx.fail(kKjxNoDictionary);
    ctx.error = kKjxOk;
    ctx.sentenceStart = std::min(ctx.sentenceStart + ctx.sentenceLength, ctx.source.size());
    ctx.sentenceLength = 0;
    if (ctx.sentenceStart >= ctx.source.size())
        return false;
    return analyzeCut(ctx, more);
}

int searchDictionaries(KJX_CONTEXT& ctx, std::string_view text, std::string_view posPattern,
                       int capacity, bool prefix) {
    clearResults(ctx);
    ctx.error = kKjxOk;
    if (capacity < 0 || !ctx.grammar.update(ctx))
        return -1;
    resetCells(ctx);
    const auto& dics = ctx.dics.words();
    for (size_t d = 0; d < dics.size(); ++d) {
        std::vector<WordMatch> found;
        const size_t room = size_t(capacity) - ctx.cells.used();
        if (!dics[d]->search(ctx, text, posPattern, room, prefix, found))
            return -1;
        for (const WordMatch& word : found) {
            uint16_t cell;
            auto* morph = ctx.cells.take<KJX_MC_ENTRY>(cell);
            if (!morph) {
                ctx.fail(kKjxCellsFull);
                return -1;
            }
            morph->entry = word.entry;
            morph->length = word.length;
            morph->posCode = word.posCode;
            morph->cost = word.cost;
            morph->dictionary = uint8_t(d);
            morph->joinable = word.joinable;
            morph->counts = word.counts;
        }
    }
    return ctx.searchCount = int(ctx.cells.used());
}

} // namespace kjx
