#pragma once
// The one engine of all state machines: a table says what happens, member functions say how.

#include <cassert>
#include <cstddef>
#include <deque>
#include <utility>
#include <vector>

template <class Owner>
struct TRANS_ROW {
    int event = 0;
    int nextState = 0;
    void (Owner::*handler)() = nullptr; ///< null only changes the state
};

/// `Data` travels with each event; the handlers read it with `GetData`. The machine belongs to one
/// thread, and no handler may destroy it.
///
///     machine_.SetStateCount(2);
///     machine_.AddRow(IDLE, EV_START, BUSY, &OWNER::begin);
template <class Owner, class Data = int>
class TRANS_MACHINE {
public:
    using Row = TRANS_ROW<Owner>;

    explicit TRANS_MACHINE(Owner* owner, Data defaultData = Data())
        : owner_(owner), default_(defaultData), data_(defaultData) {}
    TRANS_MACHINE(const TRANS_MACHINE&) = delete;
    TRANS_MACHINE& operator=(const TRANS_MACHINE&) = delete;

    void SetStateCount(int count) { rows_.resize(size_t(count)); }
    /// Order matters: all rows of a state that match an event run, and the last one decides.
    void AddRow(int state, int event, int nextState, void (Owner::*handler)() = nullptr) {
        assert(size_t(nextState) < rows_.size());
        rows_[size_t(state)].push_back({event, nextState, handler});
    }
    template <size_t Count>
    void AddRows(int state, const Row (&rows)[Count]) {
        for (const Row& row : rows)
            AddRow(state, row.event, row.nextState, row.handler);
    }

    int GetState() const { return state_; }
    /// Of the event that is being handled.
    const Data& GetData() const { return data_; }
    bool IsBusy() const { return isBusy_; }

    /// From within a handler the event waits until the handler has returned; the answer is then
    /// true. Else it runs now, with all that it causes; true when any row matched.
    bool PostEvent(int event, const Data& data) { return post(event, &data); }
    /// For what somebody waits to be answered: when it had to wait and the state has no row for it
    /// any more, `refuse` runs.
    bool PostRequest(int event, const Data& data, void (Owner::*refuse)()) {
        return post(event, &data, refuse);
    }
    /// Without data, the event sees those of the event before it; a waiting one the default.
    bool PostEvent(int event) { return post(event, nullptr); }

    /// One event against the current state, which holds until all its rows have run.
    bool RunEvent(int event) {
        const size_t current = size_t(state_), count = rows_[current].size();
        int next = -1;
        for (size_t i = 0; i < count; ++i) {
            const Row row = rows_[current][i];
            if (row.event != event)
                continue;
            if (row.handler)
                (owner_->*row.handler)();
            next = row.nextState;
        }
        if (next < 0)
            return false;
        state_ = next;
        return true;
    }

private:
    struct Waiting {
        int event;
        Data data;
        void (Owner::*refuse)();
    };

    bool post(int event, const Data* data, void (Owner::*refuse)() = nullptr) {
        if (isBusy_) {
            waiting_.push_back({event, data ? *data : default_, refuse});
            return true;
        }
        isBusy_ = true;
        if (data)
            data_ = *data;
        bool hasRun = RunEvent(event);
        while (!waiting_.empty()) {
            const Waiting next = std::move(waiting_.front());
            waiting_.pop_front();
            data_ = next.data;
            const bool isTaken = RunEvent(next.event);
            if (!isTaken && next.refuse)
                (owner_->*next.refuse)();
            hasRun |= isTaken;
        }
        isBusy_ = false;
        return hasRun;
    }

    Owner* owner_;
    int state_ = 0;
    bool isBusy_ = false;
    std::vector<std::vector<Row>> rows_;
    const Data default_;
    Data data_;
    std::deque<Waiting> waiting_;
};

// The robot control calls the same things by other names.
template <class Owner, class Data = int>
using TRANS_ENGINE = TRANS_MACHINE<Owner, Data>;
template <class Owner>
using TRANSITION_ENTRY = TRANS_ROW<Owner>;
