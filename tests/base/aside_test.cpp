#include "base/filequeue.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

/// As a drive that is out of reach does.
std::atomic<bool> driveAnswers = false;

struct Reader {
    std::u16string Read(const char16_t* path) {
        const std::u16string name = path;
        while (name.starts_with(u"/drive/") && !driveAnswers)
            std::this_thread::sleep_for(1ms);
        return name;
    }
    void Cancel() {}
};

struct UsedByWorkers {
    ~UsedByWorkers() { _exit(1); }
};

} // namespace

TEST(AsideDeathTest, TheProgramEndsWithAWorkerThatHangsAndDestroysNothingOfIts) {
    const auto end = [] {
        static UsedByWorkers global;
        Errand<int> hanging;
        hanging.start([] { return pause(); });
        leaveWorkersAside();
        exit(3);
    };
    EXPECT_EXIT(end(), testing::ExitedWithCode(3), "");
}

TEST(FileQueue, OthersGoOnWhileAFileHangs) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    std::vector<int> read;
    {
        FileQueue<Reader> queue;
        const auto readUntil = [&](size_t count) {
            for (int i = 0; i < 2000 && read.size() < count; ++i) {
                if (const auto job = queue.Poll())
                    read.push_back(job->result == job->path.view() ? job->key : -1);
                clock.advance(100);
                std::this_thread::sleep_for(1ms);
            }
        };
        int key = 0;
        for (const auto* path : {u"/here/a", u"/drive/b", u"/drive/c", u"/here/d", u"/here/e"})
            queue.Add(path, key++);
        readUntil(3);
        EXPECT_EQ(read, (std::vector{0, 3, 4}));
        driveAnswers = true;
        readUntil(5);
        EXPECT_EQ(read, (std::vector{0, 3, 4, 1, 2}));

        driveAnswers = false;
        queue.Add(u"/drive/f", key);
        queue.Poll();
    } // which does not wait
    driveAnswers = true;
    platform::setClock(nullptr);
}
