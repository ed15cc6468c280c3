#include "player/radio/download_worker.h"

#include "platform/xml/tree.h"

namespace DOWNLOADASX1 {

bool DownloadWorker::IsDone(bool* failed) const {
    if (!IsFinished())
        return false;
    if (failed)
        *failed = hasFailed_;
    return true;
}

void DownloadWorker::Terminate() {
    Cancel();
    Wait();
}

bool DownloadWorker::startOn(const char16_t* url) {
    if (!IsFinished())
        return false;
    url_ = url;
    hasFailed_ = false;
    transfer_.reset();
    return Start();
}

void DownloadWorker::Run() {
    const platform::XmlCancel cancel(transfer_.cancelFlag());
    hasFailed_ = work(transfer_, url_) != Step::Done || transfer_.isCancelled();
}

} // namespace DOWNLOADASX1
