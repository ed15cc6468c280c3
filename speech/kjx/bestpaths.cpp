#include "speech/kjx/bestpaths.h"

#include <algorithm>

namespace kjx {

void BestPaths::start(uint16_t endStates, uint16_t mark) {
    nodes_.clear();
    queue_.clear();
    order_ = 0;
    firstMark_ = mark;
    for (uint16_t s = endStates; s != kNone;) {
        const auto& state = cells_.at<KJX_MG_STATE>(s);
        push(state.head, -1);
        s = state.next;
    }
}

void BestPaths::push(uint16_t t, int32_t after) {
    if (t == kNone)
        return;
    const auto& step = cells_.at<KJX_MG_TRANS>(t);
    const int32_t cost = after < 0 ? 0 : nodes_[size_t(after)].cost;
    const uint16_t mark = after < 0 ? firstMark_ : nodes_[size_t(after)].mark;
    queue_.push_back({cost + step.total, std::min(mark, step.mark), t, after, order_++});
    std::push_heap(queue_.begin(), queue_.end());
}

bool BestPaths::next() {
    while (!queue_.empty()) {
        std::pop_heap(queue_.begin(), queue_.end());
        const Item item = queue_.back();
        queue_.pop_back();
        const auto& step = cells_.at<KJX_MG_TRANS>(item.step);
        const int32_t after = item.after < 0 ? 0 : nodes_[size_t(item.after)].cost;
        // The other steps into the same state are no better: they wait until this one is taken.
        push(step.next, item.after);
        nodes_.push_back({item.step, item.mark, item.after, after + step.cost});
        const auto node = int32_t(nodes_.size()) - 1;
        const uint16_t head =
            step.source == kNone ? kNone : cells_.at<KJX_MG_STATE>(step.source).head;
        if (head != kNone) {
            push(head, node);
            continue;
        }
        steps_.clear();
        for (int32_t n = node; n >= 0; n = nodes_[size_t(n)].after)
            steps_.push_back(nodes_[size_t(n)].step);
        cost_ = nodes_[size_t(node)].cost;
        mark_ = item.mark;
        return true;
    }
    return false;
}

} // namespace kjx
