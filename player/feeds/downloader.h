#pragma once

#include "base/thread.h"
#include "player/feeds/feedparser.h"

enum class FeedStatus { Done = 0, Cancelled = 1, Failed = 2 };

namespace DOWNLOAD_RSS1 {

/// A worker that fetches and reads one news feed. Its owner asks now and then whether it has
/// finished.
class DOWNLOADER : private THREAD_thread1 {
public:
    ~DOWNLOADER() override;

    /// Cancels a run that is still going, and waits for it: the windows' thread asks `IsFinished`
    /// first.
    bool Start(const WSTRING& url);
    /// Also true when none was started.
    using THREAD_thread1::IsFinished;
    /// Does not wait: the worker ends a moment later. A run that had finished keeps its result.
    void Cancel();
    /// Once it has finished. The record, which may be null, is only touched for `Done`.
    FeedStatus GetResult(RSS_FEED* feed) const;

private:
    void Run() override;
    void onOutOfMemory() override { fail(); }
    void fail();

    WSTRING url_;
    qzfeed::FeedParser parser_;
    std::atomic<FeedStatus> status_ = FeedStatus::Done;
};

} // namespace DOWNLOAD_RSS1
