#include "player/radio/download_http.h"

#include "player/radio/anchorfinder.h"
#include "player/radio/download_asx.h"

namespace DOWNLOADHTTPASX1 {
namespace {

constexpr size_t kPageSizeLimit = 512000;
constexpr int kMostLinks = 100;

} // namespace

DOWNLOAD_HTTP::Step DOWNLOAD_HTTP::work(Transfer& transfer, const WSTRING& url) {
    results_.clear();
    const Step step = TryPlaylist(transfer, url);
    return step == Step::Done || step == Step::Cancelled ? step : TryWebPage(transfer, url);
}

DOWNLOAD_HTTP::Step DOWNLOAD_HTTP::TryPlaylist(Transfer& transfer, const WSTRING& url) {
    transfer.countFrom(transfer.receivedBytes());
    PLAYLIST_RECORD record;
    const Step step = DOWNLOADASX1::downloadPlaylist(transfer, url, &record);
    if (step == Step::Done)
        results_.push_back(std::move(record));
    return step;
}

DOWNLOAD_HTTP::Step DOWNLOAD_HTTP::TryWebPage(Transfer& transfer, const WSTRING& url) {
    transfer.countFrom(0);
    DOWNLOADASX1::Document page;
    if (const Step step = transfer.DownloadToMemory(url, kPageSizeLimit, &page); step != Step::Done)
        return step;

    int tried = 0;
    for (const WSTRING& link : qzasxparse::FindAnchors(page.bytes, page.address)) {
        if (link.GetExtension().ToUpper() != u"ASX")
            continue;
        if (TryPlaylist(transfer, link) == Step::Cancelled)
            return Step::Cancelled;
        if (++tried == kMostLinks)
            break;
    }
    return Step::Done;
}

} // namespace DOWNLOADHTTPASX1
