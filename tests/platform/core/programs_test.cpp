// Messages, blocks and marks between programs, with real ones on the other side.
#include "peer.h"
#include "platform/core/channel.h"
#include "platform/core/process.h"
#include "platform/core/session.h"
#include "platform/core/shared_block.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <functional>
#include <numeric>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace {

HWND lastReady;
int rightAnswers, reportsDone;

LRESULT handle(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case kPeerReady:
        lastReady = HWND(wParam);
        return 0;
    case kPeerAdd:
        return LRESULT(wParam) + lParam;
    case kPeerDone:
        rightAnswers += int(wParam);
        ++reportsDone;
        return 0;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

class Programs : public testing::Test {
protected:
    Programs() {
        RegisterClass({.name = u"Programs", .proc = handle});
        window =
            CreateWindowEx(0, u"Programs", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
    }
    ~Programs() override {
        for (platform::Process& each : processes)
            each.kill();
        DestroyWindow(window);
    }

    HWND startPeer(const std::function<void(platform::Process&)>& onceStarted = {}) {
        lastReady = 0;
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        processes.emplace_back();
        EXPECT_TRUE(processes.back().start(program / "message_peer", {std::to_string(window)}));
        if (onceStarted)
            onceStarted(processes.back());
        EXPECT_TRUE(platform::pumpUntil([] { return lastReady != 0; }, 10'000));
        return lastReady;
    }

    HWND window;
    std::vector<platform::Process> processes;
};

TEST_F(Programs, AnswerCallsAndAskBackMeanwhile) {
    const HWND peer = startPeer();
    EXPECT_EQ(SendMessage(peer, kPeerAdd, 3, -5), -2);
    EXPECT_EQ(SendMessage(peer, kPeerCallBack, window, 7), 8);
    EXPECT_EQ(SendMessage(peer, kPeerNameNumber, 0, 0), RegisterWindowMessage("Test message"));
    EXPECT_NE(RegisterWindowMessage("Another"), RegisterWindowMessage("Test message"));

    uint32_t process = 0;
    EXPECT_NE(GetWindowThreadProcessId(peer, &process), 0u);
    EXPECT_EQ(process, processes[0].id());
    EXPECT_EQ(platform::processName(process), "message_peer");

    for (const size_t size : {0, 12, 100'000, 3'000'000}) {
        std::vector<unsigned char> bytes(size);
        std::iota(bytes.begin(), bytes.end(), 0);
        const COPYDATASTRUCT copy = {5, uint32_t(size), bytes.data()};
        EXPECT_EQ(SendMessage(peer, WM_COPYDATA, window, LPARAM(&copy)),
                  std::accumulate(bytes.begin(), bytes.end(), LRESULT(5)))
            << size;
    }
}

TEST_F(Programs, InARingDoNotWaitForEachOtherForEver) {
    const HWND ring[] = {startPeer(), startPeer(), startPeer()};
    for (int i = 0; i < 3; ++i)
        PostMessage(ring[i], kPeerCallOften, ring[(i + 1) % 3], 0);
    EXPECT_TRUE(platform::pumpUntil([] { return reportsDone == 3; }, 20'000));
    EXPECT_EQ(rightAnswers, 3000);
}

TEST_F(Programs, ThatAreKilledEndEveryWaitForThem) {
    const HWND peer = startPeer();
    const HWND other = startPeer();
    platform::SharedBlock block;
    ASSERT_EQ(block.create("test", 4), platform::SharedBlock::Result::Created);
    EXPECT_EQ(SendMessage(peer, kPeerHoldBlock, 0, 0), 1);
    EXPECT_EQ(*static_cast<int*>(block.data()), 42);
    block.close();
    EXPECT_TRUE(block.open("test")) << "the other program holds it";
    block.close();

    bool hasEnded = false;
    platform::watchProcess(processes[0].id(), [&] { hasEnded = true; });
    EXPECT_FALSE(sendForAnswer(peer, kPeerDie, 0, 0));
    EXPECT_TRUE(platform::pumpUntil([&] { return hasEnded; }, 5000));
    EXPECT_EQ(processes[0].exitCode(), 128 + 9);
    EXPECT_FALSE(IsWindow(peer));
    EXPECT_TRUE(IsWindow(other));
    EXPECT_FALSE(PostMessage(peer, kPeerAdd, 0, 0));
    EXPECT_FALSE(block.open("test")) << "gone with its last holder";
}

TEST_F(Programs, ThatTakeNoMessageAreGivenUpButALongAnswerIsAwaited) {
    const HWND peer = startPeer();
    platform::setHungLimit(150);
    EXPECT_EQ(SendMessage(peer, kPeerSleep, 600, 0), 7);
    PostMessage(peer, kPeerSleep, 1000, 0);
    usleep(50'000);
    EXPECT_FALSE(sendForAnswer(peer, kPeerAdd, 1, 1));
    platform::setHungLimit(10'000);
    EXPECT_EQ(SendMessage(peer, kPeerAdd, 2, 2), 4) << "a late answer is not taken for this one";
}

TEST_F(Programs, AreNotDisturbedByNonsenseAtTheirEndpoint) {
    const HWND peer = startPeer();
    int reached = 0;
    for (const auto& entry : std::filesystem::directory_iterator(platform::sessionFolder())) {
        if (!entry.is_socket())
            continue;
        sockaddr_un address = {.sun_family = AF_UNIX};
        strncpy(address.sun_path, entry.path().c_str(), sizeof address.sun_path - 1);
        const platform::Packet quit = {.kind = platform::Packet::Post, .message = WM_QUIT};
        for (const std::string& nonsense :
             {std::string(1, '\xEE'), std::string(48, '\xEE'), std::string(4000, '\xEE'),
              std::string(reinterpret_cast<const char*>(&quit), sizeof quit)}) {
            const int socket = ::socket(AF_UNIX, SOCK_SEQPACKET, 0);
            // Killed programs of the other tests have left their sockets.
            if (connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0)
                reached += send(socket, nonsense.data(), nonsense.size(), 0) > 0;
            close(socket);
        }
    }
    EXPECT_EQ(reached, 2 * 4);
    EXPECT_EQ(SendMessage(peer, kPeerCallBack, window, 1), 2);
    EXPECT_TRUE(platform::pumpWaiting()) << "nobody has ended this program's loop";
    EXPECT_EQ(SendMessage(peer, kPeerCallBack, window, 1), 2);
}

TEST_F(Programs, AreStartedWaitedForAndSayHowTheyEnded) {
    platform::Process process;
    EXPECT_FALSE(process.start("/nowhere/program"));
    const HWND peer = startPeer();
    EXPECT_TRUE(processes[0].waitUntilIdle(5000));
    PostMessage(peer, kPeerQuit, 3, 0);
    EXPECT_TRUE(processes[0].waitForEnd(5000));
    EXPECT_EQ(processes[0].exitCode(), 3);
    ASSERT_TRUE(process.start("/bin/true"));
    EXPECT_FALSE(process.waitUntilIdle(5000)) << "it ended without ever waiting for a message";
}

TEST_F(Programs, LiveOnWhenTheirStarterLetsGoOfThem) {
    const HWND peer = startPeer([](platform::Process& each) { each = {}; });
    EXPECT_EQ(SendMessage(peer, kPeerAdd, 1, 1), 2);
    usleep(50'000); // it has nothing left to do now, and says so to nobody
    EXPECT_EQ(SendMessage(peer, kPeerAdd, 2, 2), 4);
    PostMessage(peer, kPeerQuit, 0, 0);
}

TEST_F(Programs, ShareMarksThatOneHolderHas) {
    platform::SessionMark first, second;
    EXPECT_TRUE(first.take("Mark\\of *tests*"));
    EXPECT_FALSE(second.take("Mark\\of *tests*"));
    first.release();
    EXPECT_TRUE(second.take("Mark\\of *tests*"));
}

} // namespace
