// A second program for the tests: one window that does what it is told.
#include "peer.h"
#include "platform/core/shared_block.h"

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <numeric>
#include <thread>

namespace {

HWND parentWindow;
platform::SharedBlock block;

LRESULT handle(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case kPeerAdd:
        return LRESULT(wParam) + lParam;
    case kPeerCallBack:
        return SendMessage(HWND(wParam), kPeerAdd, WPARAM(lParam), 1);
    case kPeerCallOften: {
        int right = 0;
        for (int i = 0; i < 1000; ++i)
            right += SendMessage(HWND(wParam), kPeerAdd, WPARAM(i), 1) == i + 1;
        PostMessage(parentWindow, kPeerDone, WPARAM(right), 0);
        return 0;
    }
    case kPeerDie:
        raise(SIGKILL);
        return 0;
    case kPeerSleep:
        std::this_thread::sleep_for(std::chrono::milliseconds(wParam));
        return 7;
    case kPeerNameNumber:
        return RegisterWindowMessage("Test message");
    case kPeerHoldBlock:
        if (!block.open("test", sizeof(int)))
            return 0;
        *static_cast<int*>(block.data()) = 42;
        return 1;
    case kPeerQuit:
        PostQuitMessage(int(wParam));
        return 0;
    case WM_COPYDATA: {
        const auto& copy = *reinterpret_cast<const COPYDATASTRUCT*>(lParam);
        const auto* bytes = static_cast<const unsigned char*>(copy.lpData);
        return LRESULT(copy.dwData) + std::accumulate(bytes, bytes + copy.cbData, LRESULT(0));
    }
    }
    return DefWindowProc(window, message, wParam, lParam);
}

} // namespace

int main(int argc, char** argv) {
    parentWindow = argc > 1 ? HWND(strtoul(argv[1], nullptr, 10)) : 0;
    RegisterClass({.name = u"Peer", .proc = handle});
    const HWND window =
        CreateWindowEx(0, u"Peer", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
    PostMessage(parentWindow, kPeerReady, window, 0);
    MSG message;
    while (GetMessage(&message))
        DispatchMessage(message);
    return int(message.wParam);
}
