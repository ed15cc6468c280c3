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

} // namespace

PhraseFinder::PhraseFinder(KJX_CONTEXT& ctx, KJX_TARGET& target, const Pruning& pruning)
    : ctx_(ctx),
      target_(target),
      grammar_(ctx.grammar),
      graph_(ctx, Graph::Morphs, pruning),
      waiting_(size_t(target.length()) + 1, -1),
      epsilonRule_(grammar_.pos(ctx.settings.epsilon.code).rule),
      phraseEndColumn_(grammar_.pos(ctx.settings.phraseEnd.code).column) {
    wordsFrom_.reserve(target.positions.size() + 1);
    for (const Position& position : target.positions) {
        wordsFrom_.push_back(uint32_t(words_.size()));
        for (uint16_t cell = position.morphs; cell != kNone;) {
            const auto& morph = ctx.cells.at<KJX_MC_ENTRY>(cell);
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
    active_.clear();
    active_.push_back({KJX_MG_ACTIVE::makeKey(0, grammar_.pos(ctx_.settings.phraseHead.code).row, 0,
                                              0, kJoinable),
                       kNone, -1});
    waiting_[size_t(origin)] = 0;
    last_ = origin;

    bool ok = true;
    for (int at = origin; at <= last_; ++at) {
        if (waiting_[size_t(at)] < 0)
            continue;
        ok = ok && epsilonSteps(at);
        if (at < target_.length())
            for (uint32_t w = wordsFrom_[size_t(at)]; ok && w < wordsFrom_[size_t(at) + 1]; ++w)
                for (int32_t a = waiting_[size_t(at)]; ok && a >= 0; a = active_[size_t(a)].next)
                    ok = follow(at, active_[size_t(a)], words_[w]);
        for (int32_t a = waiting_[size_t(at)]; a >= 0; a = active_[size_t(a)].next) {
            const KJX_MG_ACTIVE& last = active_[size_t(a)];
            if (last.path == kNone)
                continue;
            if (ok && at > origin && grammar_.rules().endsPhrase(last.ruleState()) &&
                grammar_.matrix().connects(last.row(), phraseEndColumn_))
                ok = addPhrase(origin, at, last);
            graph_.releaseState(last.path);
        }
        waiting_[size_t(at)] = -1;
    }
    return ok;
}

// Takes the state by value: the list of states may move while steps are added.
bool PhraseFinder::follow(int boundary, const KJX_MG_ACTIVE from, const Word& word) {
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
    const PosInfo& epsilon = grammar_.pos(ctx_.settings.epsilon.code);
    for (int32_t a = waiting_[size_t(boundary)]; a >= 0; a = active_[size_t(a)].next) {
        const KJX_MG_ACTIVE from = active_[size_t(a)];
        uint8_t receiving = epsilon.receiving, modifying = epsilon.modifying;
        for (const RuleDictionary::Step& rule :
             grammar_.rules().steps(from.ruleState(), epsilonRule_)) {
            if (rule.receiving)
                receiving = rule.receiving;
            if (rule.modifying)
                modifying = rule.modifying;
            const uint64_t key = KJX_MG_ACTIVE::makeKey(
                rule.nextState, from.row(), receiving ? receiving : from.receiving(),
                modifying ? modifying : from.modifying(), from.flags());
            if (key != from.key && !step(boundary, key, from, kNone, epsilon.cost + rule.cost))
                return false;
        }
    }
    return true;
}

bool PhraseFinder::step(int to, uint64_t key, const KJX_MG_ACTIVE& from, uint16_t cell, int cost) {
    int32_t& first = waiting_[size_t(to)];
    int32_t a = first;
    while (a >= 0 && active_[size_t(a)].key != key)
        a = active_[size_t(a)].next;
    uint16_t path = a >= 0 ? active_[size_t(a)].path : kNone;
    if (path == kNone) {
        path = graph_.addState();
        if (path == kNone)
            return false;
        active_.push_back({key, path, first});
        first = int32_t(active_.size()) - 1;
        last_ = std::max(last_, to);
    }
    const int total = cost + (from.path == kNone ? 0 : graph_.state(from.path).best);
    return graph_.addStep(path, from.path, cell, cost, total);
}

bool PhraseFinder::addPhrase(int origin, int end, const KJX_MG_ACTIVE& last) {
    const uint16_t phraseClass = grammar_.phraseClass(last.receiving(), last.modifying());
    const int cost = graph_.state(last.path).best;
    uint16_t& chain = target_.positions[size_t(origin)].phrases;
    uint16_t cell = chain;
    while (cell != kNone) {
        const auto& phrase = ctx_.cells.at<KJX_PC_ENTRY>(cell);
        if (phrase.length == end - origin && phrase.phraseClass == phraseClass)
            break;
        cell = phrase.next;
    }
    if (cell == kNone) {
        auto* phrase = ctx_.cells.take<KJX_PC_ENTRY>(cell);
        if (!phrase)
            return ctx_.fail(KJX_CELLS_FULL);
        phrase->length = uint16_t(end - origin);
        phrase->phraseClass = phraseClass;
        phrase->cost = cost;
        uint16_t* link = &chain;
        while (*link != kNone && ctx_.cells.at<KJX_PC_ENTRY>(*link).cost <= cost)
            link = &ctx_.cells.at<KJX_PC_ENTRY>(*link).next;
        phrase->next = *link;
        *link = cell;
    }
    auto& phrase = ctx_.cells.at<KJX_PC_ENTRY>(cell);
    phrase.cost = std::min(phrase.cost, cost);
    uint16_t* link = &phrase.states;
    while (*link != kNone && graph_.state(*link).best <= cost)
        link = &graph_.state(*link).next;
    graph_.state(last.path).next = *link;
    *link = last.path;
    ++graph_.state(last.path).references;
    return true;
}

} // namespace kjx
