#pragma once

#include "base/array.h"
#include "player/radio/download_worker.h"

namespace DOWNLOADASX1 {

/// Finds the stream of a station: from its playlist, along the index path of its entry.
class DOWNLOAD_MEDIA_PATH : public DownloadWorker {
public:
    ~DOWNLOAD_MEDIA_PATH() override { Terminate(); }

    /// False while a walk goes on. With an empty path the result is `url` itself.
    bool Start(const char16_t* url, const SHAREDVALUEARRAY& path);
    /// Only after `IsDone`: an http, https, mms or rtsp address, empty when it has failed.
    const WSTRING& GetResult() const { return result_; }

private:
    Step work(Transfer& transfer, const WSTRING& url) override;

    SHAREDVALUEARRAY path_;
    WSTRING result_;
};

} // namespace DOWNLOADASX1
