#pragma once

#include "base/thread.h"
#include "player/radio/transfer.h"

namespace DOWNLOADASX1 {

/// What the three radio workers share. The owner starts one, asks `IsDone` from time to time, and
/// reads the result once it is done and has not failed. It can then be started again.
class DownloadWorker : public THREAD_thread1 {
public:
    /// False while it works. A cancelled run has failed.
    bool IsDone(bool* failed = nullptr) const;
    /// Acts within 100 ms, whatever the worker waits for.
    void Cancel() { transfer_.cancel(); }
    /// Cancels and waits for the end. Every derived destructor begins with it.
    void Terminate();

    /// Both of the document that is being fetched.
    TransferState GetState() const { return transfer_.state(); }
    uint32_t GetReceivedBytes() const { return transfer_.receivedBytes(); }

protected:
    /// False while a run goes on.
    bool startOn(const char16_t* url);
    /// The body of a run.
    virtual Step work(Transfer& transfer, const WSTRING& url) = 0;

private:
    void Run() final;
    void onOutOfMemory() final { hasFailed_ = true; }

    Transfer transfer_;
    WSTRING url_;
    std::atomic<bool> hasFailed_ = false;
};

} // namespace DOWNLOADASX1
