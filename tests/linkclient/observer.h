#pragma once
// A window that writes down what a CLUMEX tells it.

#include <algorithm>
#include <functional>
#include <vector>

#include "linkclient/lumex.h"

class Observer {
public:
    struct Notice {
        uint32_t message;
        uint32_t low; ///< of wParam
        LPARAM lParam;
    };

    Observer() {
        RegisterClass({.name = u"LinkObserver", .proc = proc});
        window = CreateWindowEx(0, u"LinkObserver", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr,
                                nullptr);
        SetWindowLongPtr(window, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    }
    ~Observer() { DestroyWindow(window); }

    int count(uint32_t message) const {
        return int(std::ranges::count(notices, message, &Notice::message));
    }
    bool has(uint32_t message, uint32_t low, LPARAM lParam) const {
        return std::ranges::any_of(notices, [&](const Notice& notice) {
            return notice.message == message && notice.low == low && notice.lParam == lParam;
        });
    }
    /// The newest of that kind: others may have come behind it. Empty when there is none.
    Notice last(uint32_t message) const {
        const auto found =
            std::ranges::find(notices.rbegin(), notices.rend(), message, &Notice::message);
        return found == notices.rend() ? Notice{} : *found;
    }
    /// Runs the message loop until one more of that kind has come.
    bool waitFor(uint32_t message, int limitMs = 10'000) {
        const int before = count(message);
        return platform::pumpUntil([&] { return count(message) > before; }, limitMs);
    }
    bool waitForReport(uint32_t kind, LPARAM code, int limitMs = 10'000) {
        return platform::pumpUntil([&] { return has(kLinkSemantics, kind, code); }, limitMs);
    }

    HWND window = 0;
    std::vector<Notice> notices;
    std::function<void(uint32_t message, WPARAM wParam, LPARAM lParam)> onNotice;

private:
    static LRESULT proc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
        auto* self = reinterpret_cast<Observer*>(GetWindowLongPtr(window, GWLP_USERDATA));
        if (!self || message < 0xC000) // registered messages alone
            return DefWindowProc(window, message, wParam, lParam);
        self->notices.push_back({message, uint32_t(wParam & 0xFFFF), lParam});
        if (self->onNotice)
            self->onNotice(message, wParam, lParam);
        return 0;
    }
};
