#pragma once

#include "base/days.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "player/diary/diary_day.h"
#include "player/diary/diary_worker.h"
#include "player/paths/paths.h"
#include "standin/robot.h"
#include "standin/web.h"

#include <gmock/gmock.h>

#include <filesystem>

inline std::string native(const WSTRING& path) {
    return platform::nativePath(path.view());
}

inline std::string bytesOf(const WSTRING& path) {
    return platform::readFile(native(path)).value_or("");
}

/// An empty diary, and on demand a robot with a past.
class DiaryFixture : public testing::Test {
protected:
    DiaryFixture() { emptyDiary(); }

    static void emptyDiary() {
        std::filesystem::remove_all(native(PathDiaryFolder()));
        platform::createFolders(native(PathDiaryFolder()));
    }

    void startRobot(int startDay, int today, standin::Options options = {}) {
        options_ = std::move(options);
        options_.address = "";
        options_.startDay = startDay;
        options_.today = today;
        robot_.emplace(options_);
        ASSERT_TRUE(robot_->start());
        job_.web.address = "http://" + robot_->address() + ":" + std::to_string(robot_->webPort());
    }
    void setToday(int today) { robot_->setToday(options_.today = today); }
    void setFaults(std::map<std::string, standin::PageFault> pages) {
        robot_->setScript({.pages = std::move(pages)});
    }

    /// Up to the robot's today, which is among them.
    std::vector<int> listedDays() const {
        std::vector<int> dates;
        const auto list = ReadFileList(standin::pageOf("/DIARY/AIFILES.XML", options_));
        for (const DIARY_FILE_ENTRY& entry : list.value())
            dates.push_back(entry.date);
        return dates;
    }
    static std::string dayPath(int date) { return "/DIARY/" + std::to_string(date) + ".XML"; }
    bool waitForRequest(const std::string& beginning) const {
        return robot_->waitFor(
            [&](const standin::Robot::Seen& seen) {
                return !seen.requests.empty() && seen.requests.back().starts_with(beginning);
            },
            20'000);
    }

    struct Outcome {
        DIARY_RESULT result;
        int written;
        bool operator==(const Outcome&) const = default;
    };
    /// As after a new start of the program.
    Outcome fetch() {
        DIARYWORKER1::DIARY_WORKER worker{RandomDraw(options_.seed * 1000 + ++runs_)};
        worker.SetFolder();
        EXPECT_TRUE(worker.Start(job_));
        worker.Wait();
        return {worker.GetResult(), worker.GetProgress().processed};
    }

    standin::Options options_;
    std::optional<standin::Robot> robot_;
    DiaryJob job_{.owners = {{{u"Mika"}, {u"Jonas"}, {u"Aiko"}}}};
    uint32_t runs_ = 0;
};
