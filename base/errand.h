#pragma once

#include "base/aside.h"

#include <atomic>
#include <optional>
#include <utility>

/// One piece of work in the background, for a window that asks now and then and never waits.
template <class Result>
class Errand {
public:
    /// In place of the one before, whose result is lost. `work` may go on after its owner's end.
    void start(std::function<Result()> work) {
        order_ = std::make_shared<Order>();
        if (!runAside([order = order_, work = std::move(work)] {
                const Ending ending{*order};
                order->result = work();
            }))
            order_->hasEnded = true;
    }
    void drop() { order_.reset(); }

    bool isRunning() const { return order_ && !order_->hasEnded; }
    /// Once, when it has ended. An empty one when there was no thread or memory for it.
    std::optional<Result> take() {
        if (!order_ || isRunning())
            return std::nullopt;
        return std::move(std::exchange(order_, nullptr)->result);
    }

private:
    struct Order {
        Result result{};
        std::atomic<bool> hasEnded = false;
    };
    struct Ending {
        Order& order;
        ~Ending() { order.hasEnded = true; }
    };
    std::shared_ptr<Order> order_;
};
