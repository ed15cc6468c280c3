#pragma once

#include "base/wstring.h"
#include "platform/net/http.h"

#include <mutex>

class AUDIOFILE_GRAPH;

namespace DOWNLOADASX1 {

/// How a step of a worker ended.
enum class Step { Done, Failed, TooLarge, Cancelled };

enum class TransferState { Connecting, Receiving, Finished };

struct Document {
    std::string bytes;
    WSTRING address; ///< the one that answered
};

/// All that a worker asks of the net. Other threads may watch it and cancel it.
class Transfer {
public:
    Step DownloadToMemory(const WSTRING& url, size_t sizeLimit, Document* out);
    /// Opens the address as sound, and closes it again.
    bool givesSound(const WSTRING& url);
    /// The bytes of the downloads from now on are shown on top of `bytes`.
    void countFrom(uint32_t bytes);

    /// Ends what runs at once, and all that follows until `reset`.
    void cancel();
    void reset();
    bool isCancelled() const { return progress_.cancel; }
    const std::atomic<bool>& cancelFlag() const { return progress_.cancel; }

    TransferState state() const;
    uint32_t receivedBytes() const { return countedBefore_ + uint32_t(progress_.received); }

private:
    platform::HttpProgress progress_;
    std::atomic<uint32_t> countedBefore_ = 0;
    std::atomic<bool> isFetching_ = false;

    std::mutex cancelling_; // guards what follows
    AUDIOFILE_GRAPH* trial_ = nullptr;
};

} // namespace DOWNLOADASX1
