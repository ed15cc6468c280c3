#pragma once

#include "player/feeds/downloader.h"
#include "ui/window/wnddlg1.h"

namespace RSSLOADDLG1 {

/// Shows a moving bar while a feed is fetched, and offers to cancel.
class XS_RSSLOADDLG : public XS_WNDDIALOG_wnddlg1 {
public:
    XS_RSSLOADDLG();

    void SetUrl(const WSTRING& url) { url_ = url; }
    FeedStatus DoModal(const WndParent& parent);
    /// Afterwards; the record is only touched for `Done`.
    FeedStatus GetFeed(RSS_FEED* feed) const { return downloader_.GetResult(feed); }

private:
    void onInit();
    void onTimer();
    void onCancel() { downloader_.Cancel(); }
    void onDestroy();

    WSTRING url_;
    DOWNLOAD_RSS1::DOWNLOADER downloader_;
};

} // namespace RSSLOADDLG1
