#include "linkserver/notifier.h"

#include <algorithm>

namespace {

constexpr size_t kMostWaiting = 10'000; // a client that hangs for a day shall not eat the memory

} // namespace

std::vector<HWND> Notifier::windowsOf(int slot) {
    const ClientRecord& record = state_.slot(slot);
    const int count = std::clamp(record.windowCount, 0, kSlotWindows);
    return {record.windows, record.windows + count};
}

bool Notifier::isListed(int slot, HWND window) {
    const auto windows = windowsOf(slot);
    return std::ranges::find(windows, window) != windows.end();
}

/// False when there is no answer.
bool Notifier::transmit(HWND window, const Message& message) {
    if (!message.notice)
        return sendForAnswer(window, message.number, message.wParam, message.lParam).has_value();
    const COPYDATASTRUCT data{uintptr_t(message.lParam), sizeof(LINK_NOTICE), &*message.notice};
    return sendForAnswer(window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data)).has_value();
}

void Notifier::deliver(HWND window, const Message& message, IfHung ifHung) {
    if (!isHung(window)) {
        if (transmit(window, message) || !IsWindow(window))
            return;
        // Nothing is sent to it any more, each time would cost another ten seconds. Its answer to
        // this question says that it lives again.
        waiting_[window];
        PostMessage(window, kLinkKeepAliveRequest, 0, 0);
        if (onHung)
            onHung(window);
    }
    std::deque<Message>& queue = waiting_[window];
    if (ifHung == IfHung::Wait && queue.size() < kMostWaiting)
        queue.push_back(message);
}

void Notifier::answers(HWND window) {
    while (isHung(window)) {
        std::deque<Message>& queue = waiting_[window];
        if (queue.empty()) {
            forget(window);
            return;
        }
        const Message next = queue.front();
        queue.pop_front();
        if (!transmit(window, next)) {
            if (isHung(window))
                waiting_[window].push_front(next);
            PostMessage(window, kLinkKeepAliveRequest, 0, 0);
            return;
        }
    }
}

void Notifier::send(int slot, uint32_t message, WPARAM wParam, LPARAM lParam, IfHung ifHung) {
    for (const HWND window : windowsOf(slot))
        if (isListed(slot, window))
            deliver(window, {message, wParam, lParam, {}}, ifHung);
}

void Notifier::sendPicture(int slot, uint32_t message, WPARAM wParam, LPARAM lParam) {
    for (const HWND window : windowsOf(slot)) {
        const ClientRecord& record = state_.slot(slot);
        const auto place = std::ranges::find(record.windows, window) - record.windows;
        if (isListed(slot, window) && !record.imagePaused[place])
            deliver(window, {message, wParam, lParam, {}}, IfHung::Drop);
    }
}

void Notifier::notice(int slot, NoticeKind kind, const LINK_NOTICE& notice, IfHung ifHung) {
    for (const HWND window : windowsOf(slot))
        if (isListed(slot, window))
            deliver(window, {WM_COPYDATA, 0, LPARAM(kind), notice}, ifHung);
}

void Notifier::noticeTo(HWND window, NoticeKind kind, const LINK_NOTICE& notice) {
    deliver(window, {WM_COPYDATA, 0, LPARAM(kind), notice}, IfHung::Wait);
}

void Notifier::post(int slot, uint32_t message, WPARAM wParam, LPARAM lParam) {
    for (const HWND window : windowsOf(slot))
        PostMessage(window, message, wParam, lParam);
}
