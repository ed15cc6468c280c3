#pragma once

#include "base/thread.h"
#include "base/wstring.h"
#include "platform/net/http.h"

namespace DOWNLOADHTTP1 {

/// Fetches one address into a file, which appears only when it is complete.
class DOWNLOADHTTP : public THREAD_thread1 {
public:
    enum ErrorCode { kNone = 0, kCancelled = 1, kRefused = 9, kOther = 10 };

    ~DOWNLOADHTTP() override;

    /// The last three may be null. With a user, a basic login goes with the first request. False
    /// while a download runs.
    bool Start(const char16_t* url, const char16_t* savePath, const char16_t* user = nullptr,
               const char16_t* password = nullptr, const char16_t* agent = nullptr);
    /// Acts within 100 ms.
    void Cancel() { progress_.cancel = true; }
    /// True when it has finished; `failed` is 1 after an error or a cancel.
    bool GetResult(int* failed) const;
    /// kRefused means that the server answered 400 or more, which is then in `status`; kOther and
    /// above are all other failures.
    void GetError(int* code, int* status) const;

private:
    void Run() override;
    void onOutOfMemory() override { code_ = kOther; }

    platform::HttpRequest request_;
    std::string path_;
    platform::HttpProgress progress_;
    std::atomic<int> code_ = kNone, status_ = 0;
};

} // namespace DOWNLOADHTTP1
