#include "player/weblog/blog_exchange.h"

#include "base/base64.h"
#include "platform/core/clock.h"
#include "platform/core/random_bytes.h"
#include "platform/files/log.h"
#include "platform/media/sha1.h"
#include "platform/text/datetime.h"
#include "platform/text/unicode.h"
#include "player/paths/limits.h"

using platform::toUtf8;
using platform::toWide;

namespace {

constexpr size_t kLongestErrorText = 1023;
constexpr uint64_t kLargestAnswer = 2 << 20; ///< it can repeat the picture that was sent
constexpr HRESULT kAborted = makeResult(0x80004004);

/// The value of "X-WSSE"; none when the name cannot stand in it, or no nonce is to be had.
std::optional<std::string> usernameToken(const std::string& user, const std::string& password) {
    uint8_t random[10];
    if (user.find_first_of("\"\r\n") != user.npos || !platform::randomBytes(random))
        return {};
    std::string nonce;
    for (const uint8_t byte : random)
        for (const int half : {byte >> 4, byte & 15})
            nonce += "0123456789ABCDEF"[half];
    const std::string created = toUtf8(platform::formatTime(
        u"yyyy-MM-dd'T'HH:mm:ss'Z'", platform::toCalendar(platform::clock().fileTime())));
    return "UsernameToken Username=\"" + user + "\", PasswordDigest=\"" +
           encodeBase64(platform::sha1(nonce + created + password)) + "\", Created=\"" + created +
           "\", Nonce=\"" + encodeBase64(nonce) + "\"";
}

const char16_t* describe(platform::HttpError error) {
    switch (error) {
    case platform::HttpError::BadAddress:
        return u"The address is no web address.";
    case platform::HttpError::NotReached:
        return u"The server could not be reached.";
    case platform::HttpError::TimedOut:
        return u"The server did not answer in time.";
    default:
        return u"The answer was broken off.";
    }
}

} // namespace

std::optional<BlogExchange::Answer> BlogExchange::Send(const Request& request) {
    lastError_ = {};
    lastRequest_ = request.withoutPassword.value_or(request.document.value_or(""));

    platform::HttpRequest http{.address = toUtf8(request.address.view()),
                               .body = request.document,
                               .agent = toUtf8(GetBlogHttpUserAgent()),
                               .user = toUtf8(account_.user.view()),
                               .password = toUtf8(account_.password.view()),
                               .login = platform::HttpLogin::OnChallenge,
                               .redirectLimit = 0,
                               .sizeLimit = kLargestAnswer};
    if (request.document)
        http.headers.push_back(std::string("Content-Type: ") + request.contentType);
    if (!addLogin(http))
        return fail(E_FAIL, u"The login could not be made.");

    std::string body;
    const platform::HttpAnswer answer = platform::fetchToMemory(http, body, &transfer_);
    if (answer.error == platform::HttpError::Cancelled)
        return fail(kAborted, u"Cancelled.");
    if (answer.error != platform::HttpError::None && answer.error != platform::HttpError::Refused)
        return fail(E_FAIL, describe(answer.error));
    if (answer.status / 100 != 2)
        return failByServer(toWide("HTTP " + std::to_string(answer.status) + " " +
                                   answer.statusText + (request.bodyTellsWhy ? " " + body : "")));
    return Answer{answer.status, std::move(body)};
}

bool BlogExchange::addLogin(platform::HttpRequest& request) const {
    if (account_.auth == kBlogAuthBasic)
        request.headers.push_back("Authorization: BASIC " +
                                  encodeBase64(request.user + ":" + request.password));
    if (account_.auth != kBlogAuthWsse)
        return true;
    const auto token = usernameToken(request.user, request.password);
    if (!token)
        return false;
    request.headers.push_back("Authorization: WSSE profile=\"UsernameToken\"");
    request.headers.push_back("X-WSSE: " + *token);
    return true;
}

std::nullopt_t BlogExchange::fail(HRESULT code, const WSTRING& text) {
    lastError_ = {text, code};
    platform::logLine("weblog", "failed with 0x%08X", unsigned(code));
    return std::nullopt;
}

std::nullopt_t BlogExchange::failByServer(const WSTRING& text) {
    // Some servers repeat the request that they refuse.
    const WSTRING harmless =
        account_.password.IsEmpty() ? text : text.Replace(account_.password, u"***");
    fail(E_FAIL, harmless.view().substr(0, kLongestErrorText));
    lastError_.fromServer = true;
    return std::nullopt;
}
