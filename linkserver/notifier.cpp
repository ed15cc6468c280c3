#include "linkserver/notifier.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t kMostWaiting = 10'000; // a client that hangs for a day shall not eat the memory

} // namespace

std::vector<HWND> Notifier::windowsOf(int slot) {
    const CLIENT_RECORD& record = state_.slot(slot);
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
    const auto queue = waiting_.find(window);
    if (queue == waiting_.end()) {
        if (transmit(window, message) || !IsWindow(window))
            return;
        if (ifHung == IfHung::Wait)
            waiting_[window].push_back(message);
        else
            waiting_[window]; // no further picture until it answers again
        return;
    }
    if (ifHung == IfHung::Wait && queue->second.size() < kMostWaiting)
        queue->second.push_back(message);
}

void Notifier::retry() {
    if (std::exchange(retrying_, true)) // a wait inside a client's answer runs timers too
        return;
    std::vector<HWND> windows;
    for (const auto& [window, messages] : waiting_)
        windows.push_back(window);
    for (const HWND window : windows) {
        for (;;) {
            const auto queue = waiting_.find(window);
            if (queue == waiting_.end())
                break;
            if (!IsWindow(window) || queue->second.empty()) {
                // With nothing to tell, ask whether it lives again.
                if (!IsWindow(window) || sendForAnswer(window, WM_NULL, 0, 0))
                    waiting_.erase(window);
                break;
            }
            const Message next = queue->second.front();
            if (!transmit(window, next))
                break;
            if (const auto still = waiting_.find(window);
                still != waiting_.end() && !still->second.empty())
                still->second.pop_front();
        }
    }
    retrying_ = false;
}

void Notifier::send(int slot, uint32_t message, WPARAM wParam, LPARAM lParam, IfHung ifHung) {
    for (const HWND window : windowsOf(slot))
        if (isListed(slot, window))
            deliver(window, {message, wParam, lParam, {}}, ifHung);
}

void Notifier::sendPicture(int slot, uint32_t message, WPARAM wParam, LPARAM lParam) {
    for (const HWND window : windowsOf(slot)) {
        const CLIENT_RECORD& record = state_.slot(slot);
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
