#include "base/download.h"

#include "platform/files/paths.h"
#include "platform/text/unicode.h"

namespace DOWNLOADHTTP1 {
namespace {

int codeOf(platform::HttpError error) {
    switch (error) {
    case platform::HttpError::None:
        return DOWNLOADHTTP::kNone;
    case platform::HttpError::Cancelled:
        return DOWNLOADHTTP::kCancelled;
    case platform::HttpError::Refused:
        return DOWNLOADHTTP::kRefused;
    default:
        return DOWNLOADHTTP::kOther + int(error);
    }
}

} // namespace

DOWNLOADHTTP::~DOWNLOADHTTP() {
    Cancel();
    Wait();
}

bool DOWNLOADHTTP::Start(const char16_t* url, const char16_t* savePath, const char16_t* user,
                         const char16_t* password, const char16_t* agent) {
    if (!IsFinished())
        return false;
    Wait();
    request_ = {};
    request_.address = platform::toUtf8(url);
    if (user) {
        request_.user = platform::toUtf8(user);
        request_.password = password ? platform::toUtf8(password) : "";
    }
    if (agent)
        request_.agent = platform::toUtf8(agent);
    path_ = platform::nativePath(std::u16string_view(savePath));
    progress_.cancel = false;
    progress_.received = 0;
    code_ = kNone;
    status_ = 0;
    return THREAD_thread1::Start();
}

void DOWNLOADHTTP::Run() {
    const platform::HttpAnswer answer = platform::fetchToFile(request_, path_, &progress_);
    status_ = answer.status;
    code_ = codeOf(answer.error);
}

bool DOWNLOADHTTP::GetResult(int* failed) const {
    if (!IsFinished())
        return false;
    if (failed)
        *failed = code_ != kNone;
    return true;
}

void DOWNLOADHTTP::GetError(int* code, int* status) const {
    if (code)
        *code = code_;
    if (status)
        *status = status_;
}

} // namespace DOWNLOADHTTP1
