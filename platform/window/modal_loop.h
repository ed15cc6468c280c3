#pragma once

namespace platform {

/// Lives while a dialog, a menu or a drag runs its loop, so that `CancelOpenDialogs` finds it.
class ModalLoop {
public:
    ModalLoop();
    ~ModalLoop();
    ModalLoop(const ModalLoop&) = delete;
    ModalLoop& operator=(const ModalLoop&) = delete;

    bool isCancelled() const { return isCancelled_; }
    /// For the last words of a cancelled dialog: what it opens from now on is cancelled too.
    void beginLeaving() { isLeaving_ = true; }

    /// False when there is none.
    static bool cancelAll();

private:
    ModalLoop* const outer_;
    bool isCancelled_, isLeaving_;
};

} // namespace platform
