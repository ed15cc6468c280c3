#include "speech/kjx/phrasegraph.h"

#include "speech/kjx/morphgraph.h"
#include "speech/kjx/text.h"

#include <algorithm>

namespace kjx {

namespace {

bool canBeginStretch(uint16_t character) {
    return !contains("っぁぃぅぇぉゃゅょッァィゥェォャュョ　～ー。、！？をん", character);
}

class GraphBuilder {
public:
    GraphBuilder(KJX_CONTEXT& ctx, KJX_TARGET& target, const AnalysisOptions& options)
        : ctx_(ctx),
          target_(target),
          grammar_(ctx.grammar),
          graph_(ctx, Graph::Phrases, options.phrases),
          finder_(ctx, target, options.morphs),
          n_(target.length()) {}

    bool build() {
        const uint16_t head = graph_.addState();
        if (head == kNone)
            return false;
        graph_.state(head).phraseClass = ctx_.settings.sentenceHead.code;
        target_.positions[0].states = head;

        const int starts = ctx_.mode.wholeSentence ? std::min(1, n_) : n_;
        for (int p = 0; p < starts; ++p) {
            if (target_.positions[size_t(p)].states == kNone)
                continue;
            if (!findPhrases(p) || !joinPhrases(p))
                return false;
            if (p == reached_ && !ctx_.mode.wholeSentence && !bridge(p))
                return false;
            releasePhrases(p);
        }
        const bool ended = n_ == 0 || joinEnd();
        for (int p = 0; p <= n_; ++p) {
            releasePhrases(p);
            releaseStates(p);
        }
        return ended;
    }

private:
    struct Source {
        uint16_t state;
        PhraseClassInfo info;
        int32_t best;
    };

    bool findPhrases(int p) {
        return target_.positions[size_t(p)].phrases != kNone || finder_.find(p);
    }

    void collectSources(int p) {
        sources_.clear();
        for (uint16_t s = target_.positions[size_t(p)].states; s != kNone;) {
            const KJX_MG_STATE& state = graph_.state(s);
            sources_.push_back({s, grammar_.classInfo(state.phraseClass), state.best});
            s = state.next;
        }
    }

    bool joinPhrases(int p) {
        collectSources(p);
        for (uint16_t cell = target_.positions[size_t(p)].phrases; cell != kNone;
             cell = ctx_.cells.at<KJX_PC_ENTRY>(cell).next)
            if (!joinPhrase(p, cell))
                return false;
        return true;
    }

    bool joinPhrase(int p, uint16_t cell) {
        const auto& phrase = ctx_.cells.at<KJX_PC_ENTRY>(cell);
        const uint16_t to = stateAt(p + phrase.length, phrase.phraseClass);
        if (to == kNone)
            return false;
        const PhraseClassInfo& info = grammar_.classInfo(phrase.phraseClass);
        for (const Source& from : sources_) {
            const int cost = phrase.cost + grammar_.phraseCost(from.info, info);
            if (!graph_.addStep(to, from.state, cell, cost, from.best + cost))
                return false;
        }
        reached_ = std::max(reached_, p + phrase.length);
        return true;
    }

    /// The state for phrases of a class that end at a position.
    uint16_t stateAt(int position, uint16_t phraseClass) {
        uint16_t& first = target_.positions[size_t(position)].states;
        for (uint16_t s = first; s != kNone; s = graph_.state(s).next)
            if (graph_.state(s).phraseClass == phraseClass)
                return s;
        const uint16_t s = graph_.addState();
        if (s != kNone) {
            graph_.state(s).phraseClass = phraseClass;
            graph_.state(s).next = first;
            first = s;
        }
        return s;
    }

    // Nothing leads on from `p`, the furthest position reached: the text up to the next phrase is
    // unknown. It may have begun before `p`, as no word begins with a small kana.
    bool bridge(int p) {
        int from = p;
        while (from > 0 && (target_.positions[size_t(from)].states == kNone ||
                            !canBeginStretch(codeAt(target_.text, size_t(from) * 2))))
            --from;
        int to = p + 1;
        for (; to < n_; ++to) {
            if (!findPhrases(to))
                return false;
            if (target_.positions[size_t(to)].phrases != kNone)
                break;
        }
        target_.unresolved.push_back({from, to - from});

        uint16_t cell;
        auto* unknown = ctx_.cells.take<KJX_PC_ENTRY>(cell);
        if (!unknown)
            return ctx_.fail(KJX_CELLS_FULL);
        unknown->length = uint16_t(to - from);
        unknown->phraseClass = ctx_.settings.unknownPhrase.code;
        unknown->cost = (to - from) * ctx_.settings.unknownCharacterCost;
        collectSources(from);
        const bool joined = joinPhrase(from, cell);
        releasePhrase(ctx_, cell);
        return joined;
    }

    bool joinEnd() {
        collectSources(n_);
        const PhraseClassInfo& info = grammar_.classInfo(ctx_.settings.sentenceEnd.code);
        for (const Source& from : sources_) {
            if (target_.end == kNone && (target_.end = graph_.addState()) == kNone)
                return false;
            const int cost = grammar_.phraseCost(from.info, info);
            if (!graph_.addStep(target_.end, from.state, kNone, cost, from.best + cost))
                return false;
        }
        return true;
    }

    // What the steps of the graph use stays with them.
    void releasePhrases(int p) {
        uint16_t cell = std::exchange(target_.positions[size_t(p)].phrases, kNone);
        while (cell != kNone)
            releasePhrase(ctx_, std::exchange(cell, ctx_.cells.at<KJX_PC_ENTRY>(cell).next));
    }
    void releaseStates(int p) {
        uint16_t s = std::exchange(target_.positions[size_t(p)].states, kNone);
        while (s != kNone)
            graph_.releaseState(std::exchange(s, graph_.state(s).next));
    }

    KJX_CONTEXT& ctx_;
    KJX_TARGET& target_;
    const Grammar& grammar_;
    Graph graph_;
    PhraseFinder finder_;
    const int n_;
    int reached_ = 0; // the furthest end of a phrase
    std::vector<Source> sources_;
};

} // namespace

bool buildPhraseGraph(KJX_CONTEXT& ctx, KJX_TARGET& target, const AnalysisOptions& options) {
    return GraphBuilder(ctx, target, options).build();
}

void releasePhraseGraph(KJX_CONTEXT& ctx, KJX_TARGET& target) {
    if (target.end == kNone)
        return;
    Graph(ctx, Graph::Phrases, ctx.settings.phrasePruning).releaseState(target.end);
    target.end = kNone;
}

} // namespace kjx
