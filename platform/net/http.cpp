#include "platform/net/http.h"

#include "platform/files/log.h"
#include "platform/files/safe_file.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <curl/curl.h>
#include <memory>

namespace platform {
namespace {

constexpr int kCancelPollMs = 40;

void startLibrary() {
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)started;
}

/// A line break would begin a header of its own.
bool hasControls(const std::string& text) {
    return std::any_of(text.begin(), text.end(),
                       [](char c) { return uint8_t(c) < 0x20 || c == 0x7F; });
}

/// Blanks and bytes above ASCII as "%20", from the path on; empty for what is no address.
std::string escapeAddress(const std::string& address) {
    const size_t host = address.find("://");
    if (host == address.npos || hasControls(address))
        return {};
    const size_t path = std::min(address.find_first_of("/?#", host + 3), address.size());
    std::string escaped = address.substr(0, path);
    for (const char c : address.substr(path)) {
        char hex[4];
        std::snprintf(hex, sizeof hex, "%%%02X", uint8_t(c));
        escaped += uint8_t(c) > ' ' && uint8_t(c) < 0x7F ? std::string(1, c) : hex;
    }
    return escaped;
}

struct Transfer {
    const HttpRequest& request;
    const std::function<bool(std::string_view)>& take;
    HttpProgress* progress;
    HttpAnswer& answer;
    uint64_t received = 0;
};

/// No exception may pass through the library.
bool isKept(const Transfer& transfer, std::string_view piece) {
    try {
        return transfer.take(piece);
    } catch (const std::bad_alloc&) {
        return false;
    }
}

size_t takeBody(char* data, size_t, size_t size, void* context) {
    auto& transfer = *static_cast<Transfer*>(context);
    transfer.received += size;
    if (transfer.received > transfer.request.sizeLimit) {
        transfer.answer.error = HttpError::TooLarge;
        return 0;
    }
    if (!isKept(transfer, {data, size})) {
        transfer.answer.error = HttpError::NotSaved;
        return 0;
    }
    if (transfer.progress)
        transfer.progress->received = transfer.received;
    return size;
}

/// Keeps the text of the status line: "HTTP/1.1 404 Not Found".
size_t takeHeader(char* data, size_t, size_t size, void* context) {
    std::string_view line(data, size);
    line = line.substr(0, line.find_last_not_of("\r\n") + 1);
    if (line.starts_with("HTTP/")) {
        const size_t code = line.find(' ');
        const size_t text = code == line.npos ? line.npos : line.find(' ', code + 1);
        static_cast<Transfer*>(context)->answer.statusText =
            text == line.npos ? "" : line.substr(text + 1);
    }
    return size;
}

HttpError errorOf(CURLcode code) {
    switch (code) {
    case CURLE_OK:
        return HttpError::None;
    case CURLE_URL_MALFORMAT:
    case CURLE_UNSUPPORTED_PROTOCOL:
        return HttpError::BadAddress;
    case CURLE_OPERATION_TIMEDOUT:
        return HttpError::TimedOut;
    case CURLE_FILESIZE_EXCEEDED:
        return HttpError::TooLarge;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_PEER_FAILED_VERIFICATION:
        return HttpError::NotReached;
    default:
        return HttpError::Broken;
    }
}

/// As other programs do: the certificates in `SSL_CERT_FILE` take the place of the system's.
void chooseTrust(CURL* curl) {
    if (const char* file = getenv("SSL_CERT_FILE"); file && *file) {
        curl_easy_setopt(curl, CURLOPT_CAINFO, file);
        curl_easy_setopt(curl, CURLOPT_CAPATH, nullptr);
    }
}

void setOptions(CURL* curl, Transfer& transfer, const std::string& address, curl_slist* headers) {
    const HttpRequest& request = transfer.request;
    curl_easy_setopt(curl, CURLOPT_URL, address.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, long(request.redirectLimit > 0));
    if (request.redirectLimit > 0) // 0 would also forbid the answer to a challenge
        curl_easy_setopt(curl, CURLOPT_MAXREDIRS, long(request.redirectLimit));
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L); // else the end waits for a running look-up
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, long(request.connectSeconds));
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, long(request.idleSeconds));
    curl_easy_setopt(curl, CURLOPT_MAXFILESIZE_LARGE, curl_off_t(request.sizeLimit));
    curl_easy_setopt(curl, CURLOPT_USERAGENT, request.agent.c_str());
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "gzip, deflate");
    if (request.route == HttpRoute::Direct)
        curl_easy_setopt(curl, CURLOPT_PROXY, "");
    chooseTrust(curl);
    if (!request.user.empty()) {
        curl_easy_setopt(curl, CURLOPT_USERNAME, request.user.c_str());
        curl_easy_setopt(curl, CURLOPT_PASSWORD, request.password.c_str());
        curl_easy_setopt(curl, CURLOPT_HTTPAUTH,
                         request.login == HttpLogin::WithFirstRequest
                             ? CURLAUTH_BASIC
                             : CURLAUTH_BASIC | CURLAUTH_DIGEST);
    }
    if (request.body) {
        curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body->size()));
        curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body->data());
    }
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, takeBody);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
    curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, takeHeader);
    curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
}

/// Runs the transfer; none when it was cancelled.
std::optional<CURLcode> perform(CURLM* multi, const HttpProgress* progress) {
    for (;;) {
        int running = 0;
        if (progress && progress->cancel)
            return {};
        if (curl_multi_perform(multi, &running) != CURLM_OK)
            return CURLE_FAILED_INIT;
        if (running == 0)
            break;
        curl_multi_poll(multi, nullptr, 0, kCancelPollMs, nullptr);
    }
    int left = 0;
    const CURLMsg* message = curl_multi_info_read(multi, &left);
    return message ? message->data.result : CURLE_FAILED_INIT;
}

std::string textOf(CURL* curl, CURLINFO which) {
    const char* text = nullptr;
    curl_easy_getinfo(curl, which, &text);
    return text ? text : "";
}

} // namespace

std::string HttpAnswer::charset() const {
    constexpr char kMark[] = "charset=";
    const char* name = strcasestr(contentType.c_str(), kMark);
    if (!name)
        return {};
    name += std::strlen(kMark);
    name += std::strspn(name, "\"' ");
    return {name, std::strcspn(name, "\"' ;,")};
}

HttpAnswer fetch(const HttpRequest& request, const std::function<bool(std::string_view)>& take,
                 HttpProgress* progress) {
    startLibrary();
    HttpAnswer answer;
    const std::string address = escapeAddress(request.address);
    if (address.empty() || hasControls(request.agent) ||
        std::any_of(request.headers.begin(), request.headers.end(), hasControls)) {
        answer.error = HttpError::BadAddress;
        return answer;
    }

    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(),
                                                                   curl_easy_cleanup);
    const std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> multi(curl_multi_init(),
                                                                      curl_multi_cleanup);
    curl_slist* headers = nullptr;
    for (const std::string& header : request.headers)
        headers = curl_slist_append(headers, header.c_str());
    Transfer transfer{request, take, progress, answer};
    setOptions(curl.get(), transfer, address, headers);

    curl_multi_add_handle(multi.get(), curl.get());
    const std::optional<CURLcode> result = perform(multi.get(), progress);
    long status = 0;
    curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);
    answer.status = int(status);
    answer.address = textOf(curl.get(), CURLINFO_EFFECTIVE_URL);
    answer.contentType = textOf(curl.get(), CURLINFO_CONTENT_TYPE);
    curl_multi_remove_handle(multi.get(), curl.get());
    curl_slist_free_all(headers);

    if (!result)
        answer.error = HttpError::Cancelled;
    else if (answer.error == HttpError::None) // else the body was not taken, which says more
        answer.error = *result == CURLE_OK && status >= 400 ? HttpError::Refused : errorOf(*result);
    if (answer.error != HttpError::None)
        logLine("net", "transfer ended with error %d, status %ld: %s", int(answer.error), status,
                result ? curl_easy_strerror(*result) : "cancelled");
    return answer;
}

HttpAnswer fetchToMemory(const HttpRequest& request, std::string& body, HttpProgress* progress) {
    body.clear();
    return fetch(
        request,
        [&](std::string_view piece) {
            body += piece;
            return true;
        },
        progress);
}

HttpAnswer fetchToFile(const HttpRequest& request, const std::string& path,
                       HttpProgress* progress) {
    SafeFile file;
    HttpAnswer answer;
    if (!file.open(path)) {
        answer.error = HttpError::NotSaved;
        return answer;
    }
    answer = fetch(
        request, [&](std::string_view piece) { return file.write(piece.data(), piece.size()); },
        progress);
    if (answer.error == HttpError::None && !file.commit())
        answer.error = HttpError::NotSaved;
    return answer;
}

HttpError lookUpHost(const std::string& address, HttpProgress* progress) {
    startLibrary();
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    char* host = nullptr;
    if (curl_url_set(url.get(), CURLUPART_URL, escapeAddress(address).c_str(),
                     CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_HOST, &host, 0) != CURLUE_OK)
        return HttpError::BadAddress;
    // Of the same kind, so that a proxy that would be used is looked up in its place.
    const std::string target =
        (address.starts_with("https:") ? "https://" : "http://") + std::string(host);
    curl_free(host);

    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(),
                                                                   curl_easy_cleanup);
    const std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> multi(curl_multi_init(),
                                                                      curl_multi_cleanup);
    curl_easy_setopt(curl.get(), CURLOPT_URL, target.c_str());
    // The library asks for a socket when it knows where to go, and gets none.
    bool isFound = false;
    const curl_opensocket_callback refuse = [](void* found, curlsocktype, curl_sockaddr*) {
        *static_cast<bool*>(found) = true;
        return curl_socket_t(CURL_SOCKET_BAD);
    };
    curl_easy_setopt(curl.get(), CURLOPT_OPENSOCKETFUNCTION, refuse);
    curl_easy_setopt(curl.get(), CURLOPT_OPENSOCKETDATA, &isFound);
    curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(curl.get(), CURLOPT_CONNECTTIMEOUT, long(HttpRequest().connectSeconds));
    curl_multi_add_handle(multi.get(), curl.get());
    const std::optional<CURLcode> result = perform(multi.get(), progress);
    curl_multi_remove_handle(multi.get(), curl.get());
    return !result ? HttpError::Cancelled : isFound ? HttpError::None : errorOf(*result);
}

std::string combineAddress(const std::string& base, const std::string& reference) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    constexpr unsigned kAnyScheme = CURLU_NON_SUPPORT_SCHEME | CURLU_ALLOW_SPACE;
    char* combined = nullptr;
    if (curl_url_set(url.get(), CURLUPART_URL, base.c_str(), kAnyScheme) != CURLUE_OK ||
        curl_url_set(url.get(), CURLUPART_URL, reference.c_str(), kAnyScheme) != CURLUE_OK ||
        curl_url_get(url.get(), CURLUPART_URL, &combined, 0) != CURLUE_OK)
        return {};
    std::string result = combined;
    curl_free(combined);
    return result;
}

} // namespace platform
