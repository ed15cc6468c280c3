#pragma once

#include <algorithm>
#include <initializer_list>

#include "base/transmachine.h"

/// Base of everything in the play engine that takes more than one step: a table machine whose state
/// 0 is idle. An event that has no row in the current state is ignored, so a step or a stop is
/// always harmless; one that a handler posts runs right after it, in the state that its row names.
template <class Owner, class Data = int>
class Transaction {
public:
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;

    bool IsIdle() const { return state() == 0; }

protected:
    struct Row {
        int state, event, nextState;
        void (Owner::*handler)() = nullptr;
    };

    Transaction(Owner* owner, std::initializer_list<Row> rows) : machine_(owner) {
        machine_.SetStateCount(std::ranges::max(rows, {}, &Row::state).state + 1);
        for (const Row& row : rows)
            machine_.AddRow(row.state, row.event, row.nextState, row.handler);
    }
    ~Transaction() = default;

    /// Within a handler it is still the one before the event.
    int state() const { return machine_.GetState(); }
    bool isHandlingEvent() const { return machine_.IsBusy(); }
    void post(int event) { machine_.PostEvent(event); }
    void postIf(bool condition, int event) {
        if (condition)
            post(event);
    }
    /// What a request brings travels with its event, so that one that is ignored changes nothing.
    void post(int event, const Data& data) { machine_.PostEvent(event, data); }
    const Data& eventData() const { return machine_.GetData(); }

private:
    TRANS_MACHINE<Owner, Data> machine_;
};
