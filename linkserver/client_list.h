#pragma once
// The client windows that have said hello. The place in the list is a window's keep-alive index.

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "platform/core/types.h"

class ClientList {
public:
    /// A client program has ended.
    std::function<void(uint32_t process)> onProcessEnded;

    /// The same window always gets the same index.
    int add(HWND window);
    void remove(HWND window);
    int count() const;
    bool has(HWND window) const;
    std::vector<HWND> windows() const;
    std::vector<HWND> windowsOf(uint32_t process) const;

    /// Returns the window, 0 for an index that nobody has.
    HWND answered(int index);
    /// Counts what was not answered since the last call; returns the windows that are given up.
    std::vector<HWND> nextRound();

private:
    struct Client {
        HWND window;
        uint32_t process;
        bool answered = false;
        int missed = 0;
    };
    void watch(uint32_t process);

    std::vector<std::optional<Client>> clients_;
};
