// Messages between programs against the bare sockets below them, and posted ones against a queue.
#include "bench/ratio.h"
#include "platform/core/messages.h"
#include "platform/core/process.h"
#include "tests/platform/core/peer.h"

#include <deque>
#include <filesystem>
#include <mutex>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

HWND peer;
int received;

LRESULT handle(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == kPeerReady)
        peer = HWND(wParam);
    if (message == WM_USER)
        ++received;
    return DefWindowProc(window, message, wParam, lParam);
}

} // namespace

int main(int argc, char** argv) {
    const int rounds = bench::isBrief(argc, argv) ? 2'000 : 50'000;

    int line[2];
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, line) != 0)
        return 1;
    const int bare = fork();
    if (bare == 0) {
        close(line[0]);
        char bytes[64];
        while (read(line[1], bytes, sizeof bytes) > 0)
            if (write(line[1], bytes, sizeof bytes) < 0)
                break;
        _exit(0);
    }
    close(line[1]);

    RegisterClass({.name = u"Bench", .proc = handle});
    const HWND window =
        CreateWindowEx(0, u"Bench", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
    platform::Process program;
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    if (!program.start(folder / "message_peer", {std::to_string(window)}) ||
        !platform::pumpUntil([] { return peer != 0; }, 10'000))
        return 1;

    bench::compare(
        "SendMessage to a program against 64 bytes to and fro", 5,
        [&] {
            for (int i = 0; i < rounds; ++i)
                if (SendMessage(peer, kPeerAdd, WPARAM(i), 1) != i + 1)
                    exit(1);
        },
        [&] {
            char bytes[64] = {};
            for (int i = 0; i < rounds; ++i)
                if (write(line[0], bytes, sizeof bytes) < 0 ||
                    read(line[0], bytes, sizeof bytes) < 0)
                    exit(1);
        });

    std::mutex mutex;
    std::deque<MSG> queue;
    bench::compare(
        "PostMessage and its handling against a locked queue", 5,
        [&] {
            for (int i = 0; i < rounds; i += 1000) {
                for (int k = 0; k < 1000; ++k)
                    PostMessage(window, WM_USER, 0, 0);
                platform::pumpWaiting();
            }
        },
        [&] {
            for (int i = 0; i < rounds; i += 1000) {
                for (int k = 0; k < 1000; ++k) {
                    const std::scoped_lock lock(mutex);
                    queue.push_back({.hwnd = window, .message = WM_USER});
                }
                for (int k = 0; k < 1000; ++k) {
                    MSG message;
                    {
                        const std::scoped_lock lock(mutex);
                        message = queue.front();
                        queue.pop_front();
                    }
                    handle(message.hwnd, message.message, 0, 0);
                }
            }
        });

    program.kill();
    close(line[0]);
    waitpid(bare, nullptr, 0);
    return received > 0 ? 0 : 1;
}
