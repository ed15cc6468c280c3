#pragma once

#include "base/array.h"
#include "base/aside.h"

#include <atomic>
#include <list>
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

/// Several at a time, each of which leaves something to do on the window's own thread.
class Errands {
public:
    using FollowUp = std::function<void()>;

    /// `work` runs in the background and returns what is to follow, which may be nothing. Of two
    /// about the same files only the later one is followed up: it was asked for anew.
    void start(const STRINGLIST& files, std::function<FollowUp()> work) {
        std::erase_if(running_, [&](const Running& one) { return one.files == files; });
        running_.emplace_back(files).errand.start(std::move(work));
    }
    bool isEmpty() const { return running_.empty(); }

    /// From a timer. One at a time: it may show a message, under which the timer goes on.
    void followUp() {
        for (auto one = running_.begin(); one != running_.end(); ++one) {
            if (const auto next = one->errand.take()) {
                running_.erase(one);
                if (*next)
                    (*next)();
                return;
            }
        }
    }

private:
    struct Running {
        STRINGLIST files;
        Errand<FollowUp> errand = {};
    };
    std::list<Running> running_;
};
