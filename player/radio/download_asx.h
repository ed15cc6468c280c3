#pragma once

#include "player/radio/download_worker.h"
#include "player/radio/playlist_record.h"

namespace DOWNLOADASX1 {

/// Fetches a playlist and, three levels deep, those that it refers to. A nested list that cannot be
/// had is skipped, but one that is too large fails the whole. What lies beyond 100 documents or
/// 1,000 entries is left out.
class DOWNLOAD_ASX : public DownloadWorker {
public:
    ~DOWNLOAD_ASX() override { Terminate(); }

    /// False while a run goes on.
    bool Start(const char16_t* url) { return startOn(url); }
    /// Only after `IsDone`; empty when it has failed.
    const PLAYLIST_RECORD& GetResult() const { return result_; }

private:
    Step work(Transfer& transfer, const WSTRING& url) override;

    PLAYLIST_RECORD result_;
};

/// The same on the caller's thread. `out` is changed only when it is done.
Step downloadPlaylist(Transfer& transfer, const WSTRING& url, PLAYLIST_RECORD* out);

} // namespace DOWNLOADASX1
