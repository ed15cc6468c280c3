#include "speech/kjx/morphgraph.h"

#include <algorithm>

namespace kjx {

namespace {

// The two connection flags of a word against those of the words before it in the phrase: a word
// that may not join others cannot follow one that counts.
enum : uint8_t { kJoinable = 1, kCounts = 2, kNotAllowed = 0xFF };

constexpr uint8_t combine(uint8_t before, uint8_t word) {
    if (!(word & kCounts))
        return word & kJoinable ? before : uint8_t(kJoinable);
    if (!(before & kCounts))
        return uint8_t((before & word & kJoinable) | kCounts);
    return before & word & kJoinable ? uint8_t(kJoinable | kCounts) : uint8_t(kNotAllowed);
}

/// False for a word that contradicts one which the caller fixed.
bool isChosen(const KJX_TARGET& target, uint16_t cell, int start, int end) {
    return std::all_of(target.choices.begin(), target.choices.end(), [&](const Choice& c) {
        return c.words.empty() || end <= c.span.start || start >= c.span.start + c.span.length ||
               std::find(c.words.begin(), c.words.end(), cell) != c.words.end();
    });
}

} // namespace

PhraseFinder::PhraseFinder(KJX_CONTEXT& ctx, const KJX_TARGET& target, const Pruning& pruning)
    : ctx_(ctx),
      grammar_(ctx.grammar),
      pruning_(pruning),
      n_(target.length()),
      waiting_(size_t(n_) + 1, -1),
      head_(grammar_.pos(ctx.settings.phraseHead.code)),
      epsilon_(grammar_.pos(ctx.settings.epsilon.code)),
      hasEpsilon_(grammar_.rules().hasSteps(epsilon_.rule)),
      phraseEndColumn_(grammar_.pos(ctx.settings.phraseEnd.code).column) {
    wordsFrom_.reserve(target.positions.size() + 1);
    words_.reserve(ctx.cells.used());
    for (int start = 0; start <= n_; ++start) {
        wordsFrom_.push_back(uint32_t(words_.size()));
        for (uint16_t cell = target.positions[size_t(start)].morphs; cell != kNone;) {
            const auto& morph = ctx.cells.at<KJX_MC_ENTRY>(cell);
            if (!isChosen(target, cell, start, start + morph.length)) {
                cell = morph.next;
                continue;
            }
            const PosInfo& pos = grammar_.pos(morph.posCode);
            words_.push_back({cell, morph.length, pos.column, pos.row, pos.rule, pos.receiving,
                              pos.modifying,
                              uint8_t(morph.joinable * kJoinable | morph.counts * kCounts),
                              pos.cost * morph.cost / 100});
            cell = morph.next;
        }
    }
    wordsFrom_.push_back(uint32_t(words_.size()));
}

bool PhraseFinder::find(int origin) {
    found_.clear();
    active_.clear();
    active_.push_back({KJX_MG_ACTIVE::makeKey(0, head_.row, 0, 0, kJoinable), kNone, 0, -1});
    waiting_[size_t(origin)] = 0;
    last_ = origin;

    bool ok = true;
    for (int at = origin; at <= last_; ++at) {
        if (waiting_[size_t(at)] < 0)
            continue;
        ok = ok && (!hasEpsilon_ || epsilonSteps(at));
        if (at < n_)
            for (uint32_t w = wordsFrom_[size_t(at)]; ok && w < wordsFrom_[size_t(at) + 1]; ++w)
                for (int32_t a = waiting_[size_t(at)]; ok && a >= 0; a = active_[size_t(a)].next)
                    ok = follow(at, active_[size_t(a)], words_[w]);
        for (int32_t a = at > origin ? waiting_[size_t(at)] : -1; a >= 0;) {
            const KJX_MG_ACTIVE& last = active_[size_t(a)];
            if (grammar_.rules().endsPhrase(last.ruleState()) &&
                grammar_.matrix().connects(last.row(), phraseEndColumn_))
                found_.push_back(
                    {last.path, grammar_.phraseClass(last.receiving(), last.modifying()), at});
            a = last.next;
        }
        waiting_[size_t(at)] = -1;
    }
    return ok;
}

// Takes the state by value: the list of states may move while steps are added.
bool PhraseFinder::follow(int boundary, KJX_MG_ACTIVE from, const Word& word) {
    if (!grammar_.matrix().connects(from.row(), word.column))
        return true;
    const uint8_t flags = combine(from.flags(), word.flags);
    if (flags == kNotAllowed)
        return true;
    uint8_t receiving = word.receiving, modifying = word.modifying;
    for (const RuleDictionary::Step& rule : grammar_.rules().steps(from.ruleState(), word.rule)) {
        if (rule.receiving)
            receiving = rule.receiving;
        if (rule.modifying)
            modifying = rule.modifying;
        const uint64_t key = KJX_MG_ACTIVE::makeKey(
            rule.nextState, word.row, receiving ? receiving : from.receiving(),
            modifying ? modifying : from.modifying(), flags);
        if (!step(boundary + word.length, key, from, word.cell, word.cost + rule.cost))
            return false;
    }
    return true;
}

// A step without a word. States that it adds are not expanded again.
bool PhraseFinder::epsilonSteps(int boundary) {
    for (int32_t a = waiting_[size_t(boundary)]; a >= 0; a = active_[size_t(a)].next) {
        const KJX_MG_ACTIVE from = active_[size_t(a)];
        uint8_t receiving = epsilon_.receiving, modifying = epsilon_.modifying;
        for (const RuleDictionary::Step& rule :
             grammar_.rules().steps(from.ruleState(), epsilon_.rule)) {
            if (rule.receiving)
                receiving = rule.receiving;
            if (rule.modifying)
                modifying = rule.modifying;
            const uint64_t key = KJX_MG_ACTIVE::makeKey(
                rule.nextState, from.row(), receiving ? receiving : from.receiving(),
                modifying ? modifying : from.modifying(), from.flags());
            if (key != from.key && !step(boundary, key, from, kNone, epsilon_.cost + rule.cost))
                return false;
        }
    }
    return true;
}

bool PhraseFinder::step(int to, uint64_t key, const KJX_MG_ACTIVE& from, uint16_t morph, int cost) {
    const int total = from.best + cost;
    int32_t& first = waiting_[size_t(to)];
    int32_t a = first;
    while (a >= 0 && active_[size_t(a)].key != key)
        a = active_[size_t(a)].next;
    if (a < 0) {
        uint16_t path;
        auto* state = ctx_.cells.take<KJX_MG_STATE>(path);
        if (!state)
            return ctx_.fail(kKjxCellsFull);
        state->best = total;
        a = int32_t(active_.size());
        active_.push_back({key, path, total, first});
        first = a;
        last_ = std::max(last_, to);
    }
    KJX_MG_ACTIVE& target = active_[size_t(a)];
    if (target.path == kNone) // back at the head of the phrase
        return true;
    target.best = std::min(target.best, total);
    return addStep(target.path, {cost, total, morph, from.path});
}

// A full state gives up its worst step.
bool PhraseFinder::addStep(uint16_t to, const KJX_MG_TRANS& step) {
    auto& state = ctx_.cells.at<KJX_MG_STATE>(to);
    state.best = std::min(state.best, step.total);
    if (state.stepCount >= std::max(pruning_.maxLinks, 1)) {
        KJX_MG_TRANS* worst = nullptr;
        for (uint16_t t = state.steps; t != kNone; t = ctx_.cells.at<KJX_MG_TRANS>(t).next) {
            auto& other = ctx_.cells.at<KJX_MG_TRANS>(t);
            if (!worst || other.total > worst->total)
                worst = &other;
        }
        if (step.total < worst->total) {
            const uint16_t next = worst->next;
            *worst = step;
            worst->next = next;
        }
    } else {
        uint16_t t;
        auto* added = ctx_.cells.take<KJX_MG_TRANS>(t);
        if (!added)
            return ctx_.fail(kKjxCellsFull);
        *added = step;
        added->next = state.steps;
        state.steps = t;
        ++state.stepCount;
    }
    if (step.morph != kNone)
        ctx_.cells.at<KJX_MC_ENTRY>(step.morph).inUse = 1;
    return true;
}

} // namespace kjx
