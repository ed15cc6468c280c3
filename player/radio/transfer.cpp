#include "player/radio/transfer.h"

#include "audio/playback/audiofile_graph.h"
#include "platform/text/unicode.h"

namespace DOWNLOADASX1 {

Step Transfer::DownloadToMemory(const WSTRING& url, size_t sizeLimit, Document* out) {
    if (isCancelled())
        return Step::Cancelled;
    progress_.received = 0;
    isFetching_ = true;
    const platform::HttpAnswer answer = platform::fetchToMemory(
        {.address = platform::toUtf8(url.view()), .sizeLimit = sizeLimit}, out->bytes, &progress_);
    isFetching_ = false;
    out->address = platform::toWide(answer.address);

    if (isCancelled())
        return Step::Cancelled;
    if (answer.error == platform::HttpError::TooLarge)
        return Step::TooLarge;
    return answer.error == platform::HttpError::None ? Step::Done : Step::Failed;
}

bool Transfer::givesSound(const WSTRING& url) {
    AUDIOFILE_GRAPH graph;
    {
        std::scoped_lock lock(cancelling_);
        if (isCancelled())
            return false;
        trial_ = &graph;
    }
    const bool isOpen = graph.Open(url);
    std::scoped_lock lock(cancelling_);
    trial_ = nullptr;
    return isOpen;
}

void Transfer::countFrom(uint32_t bytes) {
    progress_.received = 0;
    countedBefore_ = bytes;
}

void Transfer::cancel() {
    std::scoped_lock lock(cancelling_);
    progress_.cancel = true;
    if (trial_)
        trial_->Cancel();
}

void Transfer::reset() {
    progress_.cancel = false;
    countFrom(0);
}

TransferState Transfer::state() const {
    if (!isFetching_)
        return TransferState::Finished;
    return progress_.received == 0 ? TransferState::Connecting : TransferState::Receiving;
}

} // namespace DOWNLOADASX1
