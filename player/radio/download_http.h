#pragma once

#include "player/radio/download_worker.h"
#include "player/radio/playlist_record.h"

namespace DOWNLOADHTTPASX1 {

/// Searches an address for stations: as a playlist, else as a page whose first 100 links to ".asx"
/// are fetched. A page without any is no failure.
class DOWNLOAD_HTTP : public DOWNLOADASX1::DownloadWorker {
public:
    ~DOWNLOAD_HTTP() override { Terminate(); }

    /// False while a search goes on.
    bool Start(const char16_t* url) { return startOn(url); }
    /// Only after `IsDone`: one for each playlist, in the order found.
    const ARRAY<PLAYLIST_RECORD>& GetResults() const { return results_; }

private:
    using Step = DOWNLOADASX1::Step;
    using Transfer = DOWNLOADASX1::Transfer;

    Step work(Transfer& transfer, const WSTRING& url) override;
    Step TryPlaylist(Transfer& transfer, const WSTRING& url);
    Step TryWebPage(Transfer& transfer, const WSTRING& url);

    ARRAY<PLAYLIST_RECORD> results_;
};

} // namespace DOWNLOADHTTPASX1
