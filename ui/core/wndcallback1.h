#pragma once

#include <cstdint>
#include <deque>
#include <functional>

/// Beside message numbers, a slot can be one of these. Notices that are no messages (`CallSlot`)
/// take numbers from kSlotOwn on.
enum : uint32_t {
    /// Hears every message, and keeps none from its own slot or from the default procedure.
    kSlotAllMessages = 0xFFFFFFFF,
    kSlotOwn = 0x10000,
};

/// For `AddCommandCallback`: whichever control sends the command, whichever notification it is.
constexpr int kAnyControl = -1, kAnyCode = -1;

/// The handlers of an object, by message. Handlers are members of the derived class without
/// arguments; they ask the object for the message.
class XS_WNDCALLBACK_wndcallback1 {
public:
    virtual ~XS_WNDCALLBACK_wndcallback1();

    /// Handlers run in the order added, those of WM_DESTROY last-added first. The slot WM_USER
    /// stands for 0x0400 to 0x6FFF, in dialogs for everything from there on.
    template <class T>
    void AddCallback(uint32_t slot, void (T::*handler)()) {
        handlers_.push_back({slot, bind(handler)});
    }
    /// For WM_COMMAND. Every entry that fits is called.
    template <class T>
    void AddCommandCallback(int controlId, int code, void (T::*handler)()) {
        commands_.push_back({controlId, code, bind(handler)});
    }

    /// Calls the handlers of a slot; false when there are none.
    bool CallSlot(uint32_t slot);

protected:
    bool callCommand(int controlId, int code);
    void dropHandlers();

private:
    template <class T>
    std::function<void()> bind(void (T::*handler)()) {
        return [this, handler] { (static_cast<T*>(this)->*handler)(); };
    }

    struct Handler {
        uint32_t slot;
        std::function<void()> run;
    };
    struct Command {
        int controlId, code;
        std::function<void()> run;
    };
    std::deque<Handler> handlers_; // stay in place when a running handler adds one
    std::deque<Command> commands_;
};
