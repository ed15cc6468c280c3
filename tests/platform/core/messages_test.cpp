// Windows, queues and timers within one program.
#include "platform/core/channel.h"
#include "platform/core/clock.h"
#include "platform/core/message_filter.h"
#include "platform/core/messages.h"

#include <gtest/gtest.h>

#include <atomic>
#include <fcntl.h>
#include <functional>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace std::string_literals;

namespace {

using Handler = std::function<LRESULT(HWND, uint32_t, WPARAM, LPARAM)>;

/// Each window has the handler that was given at its creation.
LRESULT callHandler(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        const auto* create = reinterpret_cast<const CREATESTRUCT*>(lParam);
        SetWindowLongPtr(window, GWLP_USERDATA, intptr_t(create->createParams));
    }
    const auto* handler = reinterpret_cast<const Handler*>(GetWindowLongPtr(window, GWLP_USERDATA));
    return handler && *handler ? (*handler)(window, message, wParam, lParam)
                               : DefWindowProc(window, message, wParam, lParam);
}

HWND makeWindow(const Handler& handler, HWND parent = 0, uint32_t style = 0) {
    RegisterClass({.name = u"Test", .proc = callHandler});
    return CreateWindowEx(0, u"TEST", u"title", style, 1, 2, 30, 40, parent, 0, nullptr,
                          const_cast<Handler*>(&handler));
}

TEST(Messages, GoToTheFilterFirstWhileTheThreadWaits) {
    std::string log;
    const Handler handler = [&](HWND window, uint32_t message, WPARAM w, LPARAM l) {
        log += message >= WM_APP ? std::to_string(message - WM_APP) : "";
        return DefWindowProc(window, message, w, l);
    };
    const HWND window = makeWindow(handler);
    platform::filterMessages([](const MSG& message) { return message.message == WM_APP + 1; });
    for (const uint32_t number : {1, 2, 1, 3})
        PostMessage(window, WM_APP + number, 0, 0);
    platform::pumpWaiting();
    platform::filterMessages({});
    PostMessage(window, WM_APP + 1, 0, 0);
    platform::pumpWaiting();
    EXPECT_EQ(log, "231");
    DestroyWindow(window);
}

TEST(Windows, AreMadeAndDestroyedParentFirst) {
    std::string log;
    HWND parent = 0;
    const Handler handler = [&](HWND window, uint32_t message, WPARAM w, LPARAM l) {
        const std::string who = !parent || window == parent ? "p" : "c";
        switch (message) {
        case WM_CREATE:
            log += who + "create ";
            break;
        case WM_SIZE:
            log += who + "size" + std::to_string(l & 0xFFFF) + ' ';
            break;
        case WM_DESTROY:
            log += who + "destroy ";
            break;
        case WM_NCDESTROY:
            log += who + "end ";
            break;
        }
        return DefWindowProc(window, message, w, l);
    };
    parent = makeWindow(handler);
    const HWND child = makeWindow(handler, parent, WS_CHILD);
    EXPECT_EQ(GetParent(child), parent);
    EXPECT_TRUE(DestroyWindow(parent));
    EXPECT_EQ(log, "pcreate psize30 ccreate csize30 pdestroy cdestroy cend pend ");
    EXPECT_FALSE(IsWindow(parent) || IsWindow(child));
    EXPECT_FALSE(DestroyWindow(parent));
    EXPECT_NE(makeWindow(handler), parent) << "numbers come back late";
}

TEST(Windows, HearOfTheirEndOnceWhenAChildTakesItsParentAlong) {
    std::string log;
    HWND parent = 0;
    const Handler handler = [&](HWND window, uint32_t message, WPARAM w, LPARAM l) {
        if (message == WM_DESTROY || message == WM_NCDESTROY)
            log += (window == parent ? "p" : "c") + (message == WM_DESTROY ? "destroy "s : "end "s);
        if (message == WM_DESTROY && window != parent)
            DestroyWindow(parent);
        return DefWindowProc(window, message, w, l);
    };
    parent = makeWindow(handler);
    EXPECT_TRUE(DestroyWindow(makeWindow(handler, parent, WS_CHILD)));
    EXPECT_EQ(log, "cdestroy pdestroy cend pend ");
}

TEST(Messages, ComeInOrderSentPostedTimers) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    std::string log;
    const Handler handler = [&](HWND window, uint32_t message, WPARAM w, LPARAM l) -> LRESULT {
        if (message == WM_TIMER)
            log += "timer" + std::to_string(w) + ' ';
        if (message == WM_USER)
            log += "posted" + std::to_string(w) + ' ';
        return DefWindowProc(window, message, w, l);
    };
    const HWND window = makeWindow(handler);
    SetTimer(window, 1, 100);
    clock.advance(1000); // ten rounds missed: one message
    PostMessage(window, WM_USER, 1, 0);
    PostMessage(window, WM_USER, 2, 0);
    EXPECT_TRUE(platform::pumpWaiting());
    EXPECT_EQ(log, "posted1 posted2 timer1 ");
    clock.advance(99);
    platform::pumpWaiting();
    clock.advance(1);
    platform::pumpWaiting();
    EXPECT_EQ(log, "posted1 posted2 timer1 timer1 ");
    KillTimer(window, 1);
    clock.advance(100);
    PostMessage(window, WM_USER, 3, 0);
    DestroyWindow(window);
    platform::pumpWaiting();
    EXPECT_EQ(log, "posted1 posted2 timer1 timer1 ") << "nothing reaches a dead window";
    platform::setClock(nullptr);
}

TEST(Messages, AQuitMessageEndsEveryLoopAndWaitsForTheOuterOne) {
    const Handler none;
    const HWND window = makeWindow(none);
    PostQuitMessage(5);
    PostMessage(window, WM_USER, 0, 0);
    EXPECT_FALSE(platform::pumpWaiting());
    EXPECT_FALSE(platform::pumpUntil([] { return false; }));
    MSG message;
    EXPECT_FALSE(GetMessage(&message));
    EXPECT_EQ(message.wParam, 5u);
    EXPECT_TRUE(platform::pumpWaiting());
}

// Two threads call each other all the time, while posted messages wait for the loop.
TEST(Messages, AWaitingSenderServesCallsButNothingPosted) {
    std::atomic<HWND> other = 0;
    bool isSending = false, wasPostedServedInside = false;
    const Handler mine = [&](HWND window, uint32_t message, WPARAM w, LPARAM l) -> LRESULT {
        if (message == WM_USER)
            return LRESULT(w) + 1;
        if (message == WM_USER + 1)
            wasPostedServedInside |= isSending;
        return DefWindowProc(window, message, w, l);
    };
    const HWND window = makeWindow(mine);

    std::thread thread([&] {
        const Handler answering = [&](HWND self, uint32_t message, WPARAM w, LPARAM l) -> LRESULT {
            if (message == WM_USER) // asks back before it answers
                return SendMessage(window, WM_USER, w, 0) * 10;
            if (message == WM_CLOSE)
                PostQuitMessage(0);
            return DefWindowProc(self, message, w, l);
        };
        other = makeWindow(answering);
        MSG message;
        while (GetMessage(&message))
            DispatchMessage(message);
        DestroyWindow(other);
    });
    while (!other)
        std::this_thread::yield();

    int right = 0;
    for (int i = 0; i < 2000; ++i) {
        PostMessage(window, WM_USER + 1, 0, 0);
        isSending = true;
        right += SendMessage(other, WM_USER, WPARAM(i), 0) == (i + 1) * 10;
        isSending = false;
    }
    EXPECT_EQ(right, 2000);
    platform::pumpWaiting();
    EXPECT_FALSE(wasPostedServedInside);

    PostMessage(other, WM_CLOSE, 0, 0);
    thread.join();
    EXPECT_FALSE(sendForAnswer(other, WM_USER, 0, 0)) << "no answer from a thread that has ended";
}

TEST(Lines, GiveWhatWasSentBeforeTheOtherSideEnded) {
    int line[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, line), 0);
    platform::Channel mine(line[0]);
    {
        platform::Channel other(line[1]);
        EXPECT_TRUE(other.send({.kind = platform::Packet::Answer, .serial = 7}, nullptr));
        EXPECT_TRUE(mine.send({.kind = platform::Packet::Post}, nullptr)); // it never reads this
    }
    platform::Packet packet;
    std::vector<char> data;
    EXPECT_EQ(mine.receive(&packet, &data), platform::Channel::Received::Packet);
    EXPECT_EQ(packet.serial, 7u);
    EXPECT_EQ(mine.receive(&packet, &data), platform::Channel::Received::Closed);
}

TEST(Descriptors, AreReportedUntilTheyAreReadAndNeverAfterwards) {
    int pipe[2];
    ASSERT_EQ(pipe2(pipe, O_NONBLOCK | O_CLOEXEC), 0);
    int calls = 0;
    uint32_t watch = 0;
    watch = platform::watchDescriptor(pipe[0], platform::Ready::Read, [&](uint32_t) {
        char one;
        ++calls;
        ASSERT_EQ(read(pipe[0], &one, 1), 1);
        if (calls == 3)
            platform::unwatchDescriptor(watch);
    });
    ASSERT_EQ(write(pipe[1], "abcd", 4), 4);
    EXPECT_FALSE(platform::pumpUntil([&] { return calls > 3; }, 50));
    EXPECT_EQ(calls, 3);
    EXPECT_TRUE(platform::waitServingSent(pipe[0], 1000));
    close(pipe[0]);
    close(pipe[1]);
}

} // namespace
