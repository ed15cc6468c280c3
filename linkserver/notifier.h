#pragma once
// Tells the client windows of a slot what happens.

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "linkserver/server_state.h"
#include "protocol/link/link_messages.h"
#include "protocol/link/link_records.h"

/// What happens to a message for a client that hangs.
enum class IfHung {
    Drop, ///< the next picture or sound replaces it
    Wait, ///< it is told later, in order
};

class Notifier {
public:
    explicit Notifier(ServerState& state) : state_(state) {}

    /// A window has just been found to hang.
    std::function<void(HWND window)> onHung;

    /// One window after the other, each done with it before the next; the list may change
    /// meanwhile.
    void send(int slot, uint32_t message, WPARAM wParam, LPARAM lParam, IfHung ifHung);
    void notice(int slot, NoticeKind kind, const LINK_NOTICE& notice, IfHung ifHung = IfHung::Wait);
    void noticeTo(HWND window, NoticeKind kind, const LINK_NOTICE& notice);
    void post(int slot, uint32_t message, WPARAM wParam, LPARAM lParam);
    /// Pictures go only to windows that have not paused them.
    void sendPicture(int slot, uint32_t message, WPARAM wParam, LPARAM lParam);

    /// The window takes messages again: tells it what it has missed.
    void answers(HWND window);
    bool isHung(HWND window) const { return waiting_.contains(window); }
    void forget(HWND window) { waiting_.erase(window); }

private:
    struct Message {
        uint32_t number;
        WPARAM wParam;
        LPARAM lParam;
        std::optional<LINK_NOTICE> notice; ///< then lParam is its kind
    };
    std::vector<HWND> windowsOf(int slot);
    bool isListed(int slot, HWND window);
    void deliver(HWND window, const Message& message, IfHung ifHung);
    bool transmit(HWND window, const Message& message);

    ServerState& state_;
    std::map<HWND, std::deque<Message>> waiting_; ///< of windows that hang
};
