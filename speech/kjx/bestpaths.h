#pragma once

#include "speech/kjx/graph.h"

namespace kjx {

/// The best ways through a graph, one after the other: those of a later re-selection first, then
/// the cheaper ones. The search runs backwards from the end states and is exact, because every
/// state knows the cheapest way to it.
class BestPaths {
public:
    explicit BestPaths(KJX_CONTEXT& ctx) : cells_(ctx.cells) {}

    /// Starts a search from a list of end states.
    void start(uint16_t endStates, uint16_t mark);

    /// Steps of the next path, from the head of the graph to its end. False when there is none.
    bool next();
    const std::vector<uint16_t>& steps() const { return steps_; }
    int cost() const { return cost_; }
    uint16_t mark() const { return mark_; }

private:
    // A step of a path; the path goes on to the end of the graph through `after`.
    struct Node {
        uint16_t step;
        uint16_t mark;
        int32_t after;
        int32_t cost; // from here to the end
    };
    struct Item {
        int32_t priority;
        uint16_t mark;
        uint16_t step; // to take next
        int32_t after;
        uint32_t order;
        // The heap has its greatest element first.
        bool operator<(const Item& other) const {
            if (mark != other.mark)
                return mark < other.mark;
            return priority != other.priority ? priority > other.priority : order > other.order;
        }
    };

    void push(uint16_t step, int32_t after);

    KJX_CELL_BLOCK& cells_;
    uint16_t firstMark_ = 0;
    std::vector<Node> nodes_;
    std::vector<Item> queue_;
    std::vector<uint16_t> steps_;
    uint32_t order_ = 0;
    int cost_ = 0;
    uint16_t mark_ = 0;
};

} // namespace kjx
