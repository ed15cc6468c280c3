#pragma once

#include "speech/kjx/graph.h"

#include <algorithm>
#include <span>
#include <utility>

namespace kjx {

/// Visits the words or phrases of the best way through a graph, from its end to its head.
template <class Graph, class Visit>
void followBestPath(Graph graph, uint16_t endStates, Visit visit) {
    uint16_t s = endStates;
    for (uint16_t other = endStates; other != kNone; other = graph.state(other).next)
        if (graph.state(other).best < graph.state(s).best)
            s = other;
    while (s != kNone) {
        int best = 0;
        uint16_t cell = kNone, source = kNone;
        bool any = false;
        graph.eachStep(s, [&](int total, int, uint16_t c, uint16_t from) {
            if (!std::exchange(any, true) || total < best || (total == best && c < cell)) {
                best = total;
                cell = c;
                source = from;
            }
        });
        if (cell != kNone)
            visit(cell);
        s = source;
    }
}

/// The best ways through a graph, one after the other, searched backwards from its end. The search
/// is exact, because every state knows the cheapest way to it. `Graph` lists the steps into a
/// state.
template <class Graph>
class BestPaths {
public:
    BestPaths(Graph graph, const Pruning& pruning) : graph_(std::move(graph)), pruning_(pruning) {}

    /// Starts a search from a chain of end states.
    void start(uint16_t endStates) {
        nodes_.clear();
        queue_.clear();
        order_ = 0;
        for (uint16_t s = endStates; s != kNone; s = graph_.state(s).next)
            push(firstStep(s), -1);
    }

    /// The next path. False when there is none.
    bool next() {
        while (!queue_.empty()) {
            std::pop_heap(queue_.begin(), queue_.end());
            const Item item = queue_.back();
            queue_.pop_back();
            const Step step = steps_[size_t(item.step)];
            // The other steps into the same state are no better: they wait until this one is taken.
            push(step.isLast ? -1 : item.step + 1, item.after);
            const int rest = item.after < 0 ? 0 : nodes_[size_t(item.after)].cost;
            nodes_.push_back({item.step, item.after, rest + step.cost});
            const auto node = int32_t(nodes_.size()) - 1;
            const int32_t first = step.source == kNone ? -1 : firstStep(step.source);
            if (first >= 0) {
                push(first, node);
                continue;
            }
            path_.clear();
            for (int32_t n = node; n >= 0; n = nodes_[size_t(n)].after)
                path_.push_back({steps_[size_t(nodes_[size_t(n)].step)].cell,
                                 steps_[size_t(nodes_[size_t(n)].step)].cost});
            cost_ = nodes_[size_t(node)].cost;
            return true;
        }
        return false;
    }

    struct PathStep {
        uint16_t cell; // the word or phrase; kNone for a step without one
        int32_t cost;
    };
    /// The steps of the path, from the head of the graph to its end.
    std::span<const PathStep> path() const { return path_; }
    int cost() const { return cost_; }

private:
    struct Step {
        int32_t total; // the cheapest path up to and with this step
        int32_t cost;
        uint16_t cell;
        uint16_t source;
        bool isLast; // into its state
    };
    // A step of a path; the path goes on to the end of the graph through `after`.
    struct Node {
        int32_t step;
        int32_t after;
        int32_t cost; // from here to the end
    };
    struct Item {
        int32_t priority;
        uint32_t order;
        int32_t step; // to take next
        int32_t after;
        // The heap has its greatest element first.
        bool operator<(const Item& other) const {
            return priority != other.priority ? priority > other.priority : order > other.order;
        }
    };

    void push(int32_t step, int32_t after) {
        if (step < 0)
            return;
        const int rest = after < 0 ? 0 : nodes_[size_t(after)].cost;
        queue_.push_back({rest + steps_[size_t(step)].total, order_++, step, after});
        std::push_heap(queue_.begin(), queue_.end());
    }

    /// Puts the steps into a state in order when it is first visited; -1 when it has none.
    int32_t firstStep(uint16_t s) {
        auto& state = graph_.state(s);
        if (state.sorted >= 0)
            return state.sorted;
        const size_t first = steps_.size();
        graph_.eachStep(s, [&](int total, int cost, uint16_t cell, uint16_t source) {
            steps_.push_back({total, cost, cell, source, false});
        });
        const auto begin = steps_.begin() + long(first);
        if (begin == steps_.end())
            return -1;
        std::sort(begin, steps_.end(), [](const Step& a, const Step& b) {
            return a.total != b.total ? a.total < b.total : a.cell < b.cell;
        });
        size_t kept = 1;
        while (first + kept < steps_.size() && keeps(kept, begin->total, begin[long(kept)].total))
            ++kept;
        steps_.resize(first + kept);
        steps_.back().isLast = true;
        return state.sorted = int32_t(first);
    }

    bool keeps(size_t before, int best, int total) const {
        return int(before) < pruning_.maxLinks &&
               (pruning_.absoluteWidth == -1 || total - best <= pruning_.absoluteWidth ||
                total <= int64_t(best) * pruning_.relativeWidth / 100);
    }

    Graph graph_;
    const Pruning pruning_;
    std::vector<Step> steps_;
    std::vector<Node> nodes_;
    std::vector<Item> queue_;
    std::vector<PathStep> path_;
    uint32_t order_ = 0;
    int cost_ = 0;
};

/// The words of a phrase.
class MorphSteps {
public:
    explicit MorphSteps(KJX_CELL_BLOCK& cells) : cells_(cells) {}

    KJX_MG_STATE& state(uint16_t s) { return cells_.at<KJX_MG_STATE>(s); }
    template <class Visit>
    void eachStep(uint16_t s, Visit visit) {
        for (uint16_t t = state(s).steps; t != kNone;) {
            const auto& step = cells_.at<KJX_MG_TRANS>(t);
            visit(step.total, step.cost, step.morph, step.source);
            t = step.next;
        }
    }

private:
    KJX_CELL_BLOCK& cells_;
};

/// The phrases of a sentence.
class PhraseSteps {
public:
    PhraseSteps(KJX_CONTEXT& ctx, const KJX_TARGET& target) : ctx_(ctx), target_(target) {}

    KjxPgState& state(uint16_t s) { return ctx_.cells.at<KjxPgState>(s); }
    template <class Visit>
    void eachStep(uint16_t s, Visit visit) {
        const auto visitSources = [&](size_t position, uint16_t cell, uint16_t phraseClass,
                                      int phraseCost) {
            const uint16_t column = ctx_.grammar.classInfo(phraseClass).column;
            for (uint16_t from = target_.positions[position].states; from != kNone;) {
                const KjxPgState& source = state(from);
                const int cost = phraseCost + ctx_.grammar.phraseCost(source.row, column);
                visit(source.best + cost, cost, cell, from);
                from = source.next;
            }
        };
        if (s == target_.end)
            visitSources(target_.positions.size() - 1, kNone, ctx_.settings.sentenceEnd.code, 0);
        for (uint16_t cell = state(s).phrases; cell != kNone;) {
            const auto& phrase = ctx_.cells.at<KJX_PC_ENTRY>(cell);
            visitSources(phrase.start, cell, phrase.phraseClass, phrase.cost);
            cell = phrase.next;
        }
    }

private:
    KJX_CONTEXT& ctx_;
    const KJX_TARGET& target_;
};

} // namespace kjx
