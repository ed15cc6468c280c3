#pragma once

#include <memory>
#include <vector>

/// Listeners in slots that are used again. A listener may add and remove listeners while it is
/// called, itself included, and may even destroy the list: those removed are not called any more,
/// new ones not yet in this round.
class CALLBACKLIST {
public:
    using Function = void (*)(int kind, void* context, int a, int b);

    CALLBACKLIST() = default;
    ~CALLBACKLIST();
    CALLBACKLIST(const CALLBACKLIST&) = delete;
    CALLBACKLIST& operator=(const CALLBACKLIST&) = delete;

    /// Returns the slot, the first empty one.
    int Add(Function function, void* context);
    void Remove(int slot);
    /// In the order of the slots.
    void CallAll(int kind, int a, int b);

private:
    struct Listener {
        Function function = nullptr; ///< null in an empty slot
        void* context = nullptr;
    };
    struct Slots {
        std::vector<Listener> listeners;
        int callsRunning = 0;
        void trim();
    };
    std::shared_ptr<Slots> slots_ = std::make_shared<Slots>();
};

/// Base of the objects that announce their changes to listeners.
class XS_DATACALLBACK_callbackctrl1 {
public:
    virtual ~XS_DATACALLBACK_callbackctrl1() = default;

    CALLBACKLIST callbacks;
};
