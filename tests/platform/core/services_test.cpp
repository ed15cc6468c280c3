#include "platform/core/clock.h"
#include "platform/core/messages.h"
#include "platform/core/mmtimer.h"
#include "platform/core/process.h"
#include "platform/core/random_bytes.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"

#include <gtest/gtest.h>

#include <semaphore>
#include <sys/stat.h>

using namespace platform;
using namespace std::chrono_literals;

TEST(PeriodicTimer, KeepsItsGridOnTheClockInForce) {
    ManualClock clock;
    setClock(&clock);
    std::counting_semaphore<> ticks(0);
    MMTIMER timer;
    EXPECT_FALSE(timer.Start(0, [] {}));
    ASSERT_TRUE(timer.Start(10, [&] { ticks.release(); }));
    const std::pair<int, bool> steps[] = {
        {9, false}, {1, true}, {1005, true}, {4, false}, {1, true}};
    for (const auto& [milliseconds, isDue] : steps) {
        clock.advance(milliseconds);
        EXPECT_EQ(ticks.try_acquire_for(isDue ? 5s : 30ms), isDue) << milliseconds;
    }
    setClock(nullptr);
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(ticks.try_acquire_for(5s));
    timer.Stop();
    EXPECT_FALSE(timer.IsActive());
}

TEST(Opener, GetsPagesAndFilesAsOneArgument) {
    const std::string folder = dataFolder(), oldPath = getenv("PATH");
    ASSERT_TRUE(saveFile(folder + "xdg-open", "#!/bin/sh\necho \"$#$1\" > \"$0.got\"\n"));
    chmod((folder + "xdg-open").c_str(), 0700);
    const auto got = [&](const std::string& target) {
        return pumpUntil([&] { return readFile(folder + "xdg-open.got") == "1" + target + "\n"; },
                         5000);
    };
    setenv("PATH", ("/nowhere:" + folder).c_str(), 1);
    EXPECT_TRUE(openWebPage("HTTPS://a.example/?a b;$(c)"));
    EXPECT_TRUE(got("HTTPS://a.example/?a b;$(c)"));
    int failures = 0;
    const auto failed = [&] { ++failures; };
    openDocument(folder, failed);
    EXPECT_TRUE(got(folder));
    EXPECT_FALSE(openWebPage("file:///etc/passwd"));
    EXPECT_FALSE(pumpUntil([&] { return failures > 0; }, 200));
    openDocument("http://a.example/", failed);
    EXPECT_EQ(failures, 1);

    ASSERT_TRUE(saveFile(folder + "xdg-open", "#!/bin/sh\nexit 3\n"));
    chmod((folder + "xdg-open").c_str(), 0700);
    openDocument(folder, failed);
    EXPECT_EQ(failures, 1) << "it is not waited for";
    EXPECT_TRUE(pumpUntil([&] { return failures == 2; }, 5000));
    setenv("PATH", "/nowhere", 1);
    openDocument(folder, failed);
    EXPECT_EQ(failures, 3);
    setenv("PATH", oldPath.c_str(), 1);
}

TEST(Guid, IsNewEachTime) {
    EXPECT_NE(newGuid(), newGuid());
    EXPECT_EQ(newGuid().data3 >> 12, 4);
}

static_assert(MulDiv(7, 1, 2) == 4 && MulDiv(-7, 1, 2) == -4 && MulDiv(7, 1, -2) == -4 &&
              MulDiv(1 << 30, 6, 4) == 3 << 29 && MulDiv(1 << 30, 4, 1) == -1);
