#include "base/lock.h"
#include "base/thread.h"
#include "platform/core/messages.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>

using namespace std::chrono_literals;

namespace {

class Worker : public THREAD_thread1 {
public:
    explicit Worker(std::function<void()> work) : work_(std::move(work)) {}
    ~Worker() override { Wait(); }
    void Run() override { work_(); }

    bool hasFailed = false;

private:
    void onOutOfMemory() override { hasFailed = true; }

    std::function<void()> work_;
};

constexpr uint32_t kQuestion = WM_USER + 1;

LRESULT answer(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    return message == kQuestion ? LRESULT(wParam) + 1
                                : DefWindowProc(window, message, wParam, lParam);
}

} // namespace

TEST(Thread, RunsOnceAtATimeAndAgain) {
    EVENTOBJ mayEnd;
    mayEnd.Wait();
    int runs = 0;
    Worker worker([&] {
        mayEnd.Wait();
        ++runs;
    });
    EXPECT_TRUE(worker.IsFinished());
    worker.Wait();
    EXPECT_TRUE(worker.Start());
    EXPECT_FALSE(worker.Start());
    EXPECT_FALSE(worker.IsFinished());
    mayEnd.Set();
    worker.Wait();
    EXPECT_TRUE(worker.IsFinished());
    EXPECT_TRUE(worker.Start());
    mayEnd.Set();
    worker.Wait();
    EXPECT_EQ(runs, 2);
}

TEST(Thread, WantOfMemoryFailsTheJobAlone) {
    Worker worker([] { throw std::bad_alloc(); });
    ASSERT_TRUE(worker.Start());
    worker.Wait();
    EXPECT_TRUE(worker.IsFinished() && worker.hasFailed);
}

TEST(Thread, WaitingServesWhatTheWorkerSends) {
    RegisterClass({.name = u"ThreadTest", .proc = answer});
    const HWND window =
        CreateWindowEx(0, u"ThreadTest", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
    ASSERT_NE(window, 0u);
    LRESULT result = 0;
    Worker worker([&] { result = SendMessage(window, kQuestion, 41, 0); });
    ASSERT_TRUE(worker.Start());
    worker.Wait();
    EXPECT_EQ(result, 42);
    DestroyWindow(window);
}

TEST(Locks, LetTheirOwnerInAgain) {
    XS_CRITICALSECTION_criticalsection1 section;
    EXPECT_EQ(section.Lock(), 1);
    EXPECT_EQ(section.Lock(), 2);
    section.Unlock();
    int counter = 1;
    Worker worker([&] {
        std::scoped_lock lock(section);
        counter *= 2;
    });
    ASSERT_TRUE(worker.Start());
    std::this_thread::sleep_for(10ms);
    counter += 1;
    section.Unlock();
    worker.Wait();
    EXPECT_EQ(counter, 4);
}

TEST(EventObj, IsFreeOnceHoweverOftenItIsReleased) {
    EVENTOBJ event;
    EXPECT_TRUE(event.IsSignalled());
    EXPECT_FALSE(event.IsSignalled());
    event.Set();
    event.Set();
    EXPECT_TRUE(event.IsSignalled());
    EXPECT_FALSE(event.IsSignalled());
    Worker other([&] { event.Set(); });
    ASSERT_TRUE(other.Start());
    event.Wait();
    other.Wait();
}
