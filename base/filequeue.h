#pragma once

#include "base/errand.h"
#include "base/filepath.h"
#include "platform/core/clock.h"

#include <algorithm>
#include <deque>
#include <list>

/// Files that are read one after the other in the background, for a window that polls from a timer
/// and never waits. A `Reader` has `Result Read(const char16_t* path)`, which runs on a worker, and
/// `Cancel()`, which cuts it short for good.
///
/// A file may hang, as on a drive that is out of reach. The others go on without it, but for those
/// of its own folder.
template <class Reader>
class FileQueue {
public:
    struct Job {
        WSTRING path;
        int key = 0; ///< the owner's
        decltype(std::declval<Reader>().Read(u"")) result = {};
    };

    template <class... Arguments>
    explicit FileQueue(Arguments... forReader)
        : makeReader_([=] { return std::make_shared<Reader>(forReader...); }) {}
    ~FileQueue() {
        for (const Reading& reading : readings_)
            reading.reader->Cancel();
    }
    FileQueue(const FileQueue&) = delete;
    FileQueue& operator=(const FileQueue&) = delete;

    /// The next `Poll` starts it.
    void Add(const char16_t* path, int key) { waiting_.push_back({path, key}); }
    /// Drops every job. One that runs goes on, but is not handed out.
    void Clear() {
        waiting_.clear();
        for (Reading& reading : readings_)
            reading.isWanted = false;
    }

    /// Hands out a job that has ended, if there is one, and starts the next.
    std::optional<Job> Poll() {
        std::optional<Job> ended;
        for (auto reading = readings_.begin(); reading != readings_.end() && !ended;) {
            auto result = reading->errand.take();
            if (result && reading->isWanted) {
                ended = std::move(reading->job);
                ended->result = std::move(*result);
            }
            reading = result ? readings_.erase(reading) : std::next(reading);
        }
        if (readings_.empty() || isHanging(readings_.back()))
            startNext();
        return ended;
    }

private:
    static constexpr int64_t kPatienceMicros = 3'000'000;

    struct Reading {
        Job job;
        std::shared_ptr<Reader> reader;
        int64_t since;
        bool isWanted = true;
        Errand<decltype(Job::result)> errand = {};
    };

    static bool isHanging(const Reading& reading) {
        return platform::clock().steadyMicros() - reading.since > kPatienceMicros;
    }

    void startNext() {
        const auto next = std::ranges::find_if(waiting_, [this](const Job& job) {
            return std::ranges::none_of(readings_, [&](const Reading& reading) {
                return FILEPATH(job.path).GetFolderText() ==
                       FILEPATH(reading.job.path).GetFolderText();
            });
        });
        if (next == waiting_.end())
            return;
        Reading& reading = readings_.emplace_back(std::move(*next), makeReader_(),
                                                  platform::clock().steadyMicros());
        waiting_.erase(next);
        reading.errand.start(
            [reader = reading.reader, path = reading.job.path] { return reader->Read(path); });
    }

    std::function<std::shared_ptr<Reader>()> makeReader_;
    std::deque<Job> waiting_;
    std::list<Reading> readings_; ///< all but the last one hang
};
