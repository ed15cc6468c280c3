#pragma once

#include "player/play/transaction.h"

namespace PLAYCTRLTRANSUNIT1 {

/// A transaction with a single phase: it runs from its start until it finishes or is stopped.
class BASE_TRANS : public Transaction<BASE_TRANS> {
public:
    void Stop() { post(EV_STOP); }

protected:
    enum Event { EV_START, EV_STEP, EV_STOP, EV_FINISHED, EV_NEXT, EV_PREVIOUS };

    BASE_TRANS()
        : Transaction(this, {
                                {IDLE, EV_START, RUNNING, &BASE_TRANS::OnStart},
                                {RUNNING, EV_STEP, RUNNING, &BASE_TRANS::OnStep},
                                {RUNNING, EV_START, RUNNING, &BASE_TRANS::OnRestart},
                                {RUNNING, EV_STOP, IDLE, &BASE_TRANS::OnStop},
                                {RUNNING, EV_FINISHED, IDLE, &BASE_TRANS::OnFinished},
                                {RUNNING, EV_NEXT, RUNNING, &BASE_TRANS::OnNext},
                                {RUNNING, EV_PREVIOUS, RUNNING, &BASE_TRANS::OnPrevious},
                            }) {}
    ~BASE_TRANS() = default;

    virtual void OnStart() = 0;
    /// Posts EV_FINISHED when the work is done.
    virtual void OnStep() = 0;
    virtual void OnStop() = 0;
    virtual void OnRestart() {
        OnStop();
        OnStart();
    }
    virtual void OnFinished() {}
    virtual void OnNext() {}
    virtual void OnPrevious() {}

private:
    enum State { IDLE, RUNNING };
};

} // namespace PLAYCTRLTRANSUNIT1
