#include "speech/kjx/phrasegraph.h"

#include "speech/kjx/morphgraph.h"
#include "speech/kjx/text.h"

#include <algorithm>
#include <limits>

namespace kjx {

namespace {

constexpr int kUnreached = std::numeric_limits<int>::max();

bool canBeginStretch(uint16_t character) {
    return !contains("っぁぃぅぇぉゃゅょッァィゥェォャュョ　～ー。、！？をん", character);
}

class GraphBuilder {
public:
    GraphBuilder(KJX_CONTEXT& ctx, KJX_TARGET& target, const AnalysisOptions& options)
        : ctx_(ctx),
          target_(target),
          grammar_(ctx.grammar),
          finder_(ctx, target, options.morphs),
          n_(target.length()) {}

    bool build() {
        for (Position& position : target_.positions)
            position.phrases = position.states = kNone;
        target_.end = kNone;
        auto* head = stateAt(0, grammar_.classInfo(ctx_.settings.sentenceHead.code).row);
        if (!head)
            return false;
        head->best = 0;

        const int starts = ctx_.mode.wholeSentence ? std::min(1, n_) : n_;
        for (int p = 0; p < starts; ++p) {
            if (target_.positions[size_t(p)].states == kNone)
                continue;
            if (!finder_.find(p) || !joinPhrases(p) ||
                (p == reached_ && !ctx_.mode.wholeSentence && !bridge(p)))
                return false;
        }
        return n_ == 0 || target_.positions[size_t(n_)].states == kNone || joinEnd();
    }

private:
    struct Source {
        uint16_t row;
        int32_t best;
    };

    // The cheapest first: then the search for the best one can stop early.
    void collectSources(int p) {
        sources_.clear();
        for (uint16_t s = target_.positions[size_t(p)].states; s != kNone;) {
            const auto& state = ctx_.cells.at<KjxPgState>(s);
            sources_.push_back({state.row, state.best});
            s = state.next;
        }
        std::sort(sources_.begin(), sources_.end(),
                  [](const Source& a, const Source& b) { return a.best < b.best; });
        bestBefore_.assign(grammar_.phraseColumns(), kUnreached);
    }

    /// The cheapest way from the head of the sentence to a phrase of a class.
    int bestBefore(uint16_t column) {
        int& best = bestBefore_[column];
        if (best == kUnreached)
            for (const Source& from : sources_) {
                if (from.best >= best)
                    break; // the cost between phrases is never negative
                best = std::min(best, from.best + grammar_.phraseCost(from.row, column));
            }
        return best;
    }

    /// The state for phrases that end at a position.
    KjxPgState* stateAt(int position, uint16_t row) {
        uint16_t& first = target_.positions[size_t(position)].states;
        for (uint16_t s = first; s != kNone;) {
            auto& state = ctx_.cells.at<KjxPgState>(s);
            if (state.row == row)
                return &state;
            s = state.next;
        }
        uint16_t s;
        auto* state = ctx_.cells.take<KjxPgState>(s);
        if (!state) {
            ctx_.fail(kKjxCellsFull);
            return nullptr;
        }
        state->row = row;
        state->best = kUnreached;
        state->next = first;
        first = s;
        return state;
    }

    /// False for a phrase that contradicts one which the caller fixed.
    bool isChosen(int start, int end) const {
        return std::all_of(target_.choices.begin(), target_.choices.end(), [&](const Choice& c) {
            const int from = c.span.start, to = from + c.span.length;
            return !c.words.empty() || end <= from || start >= to || (start == from && end == to);
        });
    }

    bool joinPhrases(int p) {
        collectSources(p);
        for (const PhraseFinder::Found& found : finder_.found()) {
            if (!isChosen(p, found.end))
                continue;
            auto& last = ctx_.cells.at<KJX_MG_STATE>(found.state);
            auto* phrase = phraseAt(p, found.end, found.phraseClass, last.best);
            if (!phrase)
                return false;
            last.next = phrase->states;
            phrase->states = found.state;
        }
        return true;
    }

    KJX_PC_ENTRY* phraseAt(int start, int end, uint16_t phraseClass, int cost) {
        const PhraseClassInfo& info = grammar_.classInfo(phraseClass);
        auto* state = stateAt(end, info.row);
        if (!state)
            return nullptr;
        // Phrases with the same start are the newest.
        KJX_PC_ENTRY* phrase = nullptr;
        for (uint16_t cell = state->phrases; cell != kNone && !phrase;) {
            auto& other = ctx_.cells.at<KJX_PC_ENTRY>(cell);
            if (other.start != start)
                break;
            if (other.phraseClass == phraseClass)
                phrase = &other;
            cell = other.next;
        }
        if (!phrase) {
            uint16_t cell;
            phrase = ctx_.cells.take<KJX_PC_ENTRY>(cell);
            if (!phrase) {
                ctx_.fail(kKjxCellsFull);
                return nullptr;
            }
            *phrase = {state->phrases,        kNone,       uint16_t(start),
                       uint16_t(end - start), phraseClass, cost};
            state->phrases = cell;
            target_.positions[size_t(start)].phrases = cell;
        }
        phrase->cost = std::min(phrase->cost, cost);
        state->best = std::min(state->best, bestBefore(info.column) + phrase->cost);
        reached_ = std::max(reached_, end);
        return phrase;
    }

    // Nothing leads on from `p`, the furthest position reached: the text up to the next phrase is
    // unknown. It may have begun before `p`, as no word begins with a small kana.
    bool bridge(int p) {
        int from = p;
        while (from > 0 && (target_.positions[size_t(from)].states == kNone ||
                            !canBeginStretch(codeAt(target_.text, size_t(from) * 2))))
            --from;
        int to = p + 1;
        for (const size_t used = ctx_.cells.used(); to < n_; ++to) {
            const bool ok = finder_.find(to);
            ctx_.cells.rewind(used);
            if (!ok)
                return false;
            if (!finder_.found().empty())
                break;
        }
        target_.unresolved.push_back({from, to - from});
        collectSources(from);
        return phraseAt(from, to, ctx_.settings.unknownPhrase.code,
                        (to - from) * ctx_.settings.unknownCharacterCost) != nullptr;
    }

    bool joinEnd() {
        auto* end = ctx_.cells.take<KjxPgState>(target_.end);
        if (!end) {
            target_.end = kNone;
            return ctx_.fail(kKjxCellsFull);
        }
        collectSources(n_);
        end->best = bestBefore(grammar_.classInfo(ctx_.settings.sentenceEnd.code).column);
        return true;
    }

    KJX_CONTEXT& ctx_;
    KJX_TARGET& target_;
    const Grammar& grammar_;
    PhraseFinder finder_;
    const int n_;
    int reached_ = 0; // the furthest end of a phrase
    std::vector<Source> sources_;
    std::vector<int> bestBefore_; // by column; kUnreached: not yet asked
};

} // namespace

bool buildPhraseGraph(KJX_CONTEXT& ctx, KJX_TARGET& target, const AnalysisOptions& options) {
    return GraphBuilder(ctx, target, options).build();
}

} // namespace kjx
