#pragma once
// The dialogs in which the user waits for a radio worker.

#include "player/media/media_dialog.h"
#include "player/radio/download_asx.h"
#include "player/radio/download_http.h"

/// Shows how far a worker is. `DoModal` is true after a download that succeeded; a failure stays on
/// show until the user has seen it.
class DownloadDialog : public MediaDialog {
public:
    enum Control { kProgressId = 1065, kStatusId = 1066 };

    void SetUrl(const char16_t* url) { url_ = url; }

protected:
    /// The status texts follow `firstText`: failure, the worker's three states, cancelling.
    DownloadDialog(const char16_t* templateName, int firstText);

    virtual DOWNLOADASX1::DownloadWorker& worker() = 0;
    virtual bool start(const WSTRING& url) = 0;

private:
    enum class Phase { Running, Cancelling, Failed };
    enum class Status { Failure, Connecting, Receiving, Finished, Cancelling };

    void onInit() override;
    void onOk() override {}
    void onCancel() override;
    void onTimer();
    void showStatus(Status status);
    void showFailure();

    const int firstText_;
    WSTRING url_;
    Phase phase_ = Phase::Running;
};

namespace ASXDOWNLOADDLG1 {

class XS_ASXDOWNLOADDLG : public DownloadDialog {
public:
    XS_ASXDOWNLOADDLG();
    const PLAYLIST_RECORD& GetResult() const { return worker_.GetResult(); }

private:
    DOWNLOADASX1::DownloadWorker& worker() override { return worker_; }
    bool start(const WSTRING& url) override { return worker_.Start(url); }

    DOWNLOADASX1::DOWNLOAD_ASX worker_;
};

} // namespace ASXDOWNLOADDLG1

namespace HTTPASXDOWNLOADDLG1 {

class XS_HTTPASXDOWNLOADDLG : public DownloadDialog {
public:
    XS_HTTPASXDOWNLOADDLG();
    const ARRAY<PLAYLIST_RECORD>& GetResults() const { return worker_.GetResults(); }

private:
    DOWNLOADASX1::DownloadWorker& worker() override { return worker_; }
    bool start(const WSTRING& url) override { return worker_.Start(url); }

    DOWNLOADHTTPASX1::DOWNLOAD_HTTP worker_;
};

} // namespace HTTPASXDOWNLOADDLG1
