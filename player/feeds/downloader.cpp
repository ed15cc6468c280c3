#include "player/feeds/downloader.h"

#include "player/radio/address.h"

namespace DOWNLOAD_RSS1 {

DOWNLOADER::~DOWNLOADER() {
    Cancel();
    Wait();
}

bool DOWNLOADER::Start(const WSTRING& url) {
    Cancel();
    Wait();
    url_ = qzasxparse::trimmed(url.view());
    status_ = FeedStatus::Done;
    parser_.ClearAbort();
    if (THREAD_thread1::Start())
        return true;
    status_ = FeedStatus::Failed;
    return false;
}

void DOWNLOADER::Cancel() {
    if (!IsFinished()) {
        status_ = FeedStatus::Cancelled;
        parser_.Abort();
    }
}

FeedStatus DOWNLOADER::GetResult(RSS_FEED* feed) const {
    const FeedStatus status = status_;
    if (feed && status == FeedStatus::Done) {
        feed->address = url_;
        parser_.Fill(feed);
    }
    return status;
}

void DOWNLOADER::Run() {
    if (FAILED(parser_.Load(url_)))
        fail();
}

void DOWNLOADER::fail() {
    FeedStatus unlessCancelled = FeedStatus::Done;
    status_.compare_exchange_strong(unlessCancelled, FeedStatus::Failed);
}

} // namespace DOWNLOAD_RSS1
