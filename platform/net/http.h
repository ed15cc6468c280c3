#pragma once
// Pages and files over http and https. Every transfer has limits on time and size, and ends within
// 100 ms of being cancelled, also while a name is looked up or a connection hangs.
// Packed answers arrive unpacked. `SSL_CERT_FILE` names other certificates to trust.

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

enum class HttpLogin {
    WithFirstRequest, ///< basic
    OnChallenge,      ///< basic or digest, when the server asks
};

enum class HttpRoute {
    AsTheDesktopSays, ///< by the proxy of `http_proxy` and its like
    Direct,           ///< for the home network, which no proxy knows or should hear of
};

struct HttpRequest {
    std::string address;              ///< UTF-8; blanks and foreign letters are escaped
    std::optional<std::string> body;  ///< sent as POST; none for GET
    std::vector<std::string> headers; ///< "Name: value"
    std::string agent = "Quillon";
    std::string user, password; ///< of the address's own host; never sent to another one
    HttpLogin login = HttpLogin::WithFirstRequest;
    HttpRoute route = HttpRoute::AsTheDesktopSays;
    int redirectLimit = 10;
    uint64_t sizeLimit = 64 << 20; ///< of the unpacked body
    int connectSeconds = 15;
    int idleSeconds = 30; ///< without data
};

/// Shared with the thread that waits for the transfer.
struct HttpProgress {
    std::atomic<bool> cancel = false;
    std::atomic<uint64_t> received = 0;
};

enum class HttpError {
    None,
    Cancelled,
    BadAddress, ///< neither http nor https; also control characters in it or in a header
    NotReached, ///< no such host, refused, or no trust in its certificate
    TimedOut,
    TooLarge,
    Refused, ///< the server answered 400 or more
    Broken,  ///< ended early, or nonsense
    NotSaved,
};

struct HttpAnswer {
    HttpError error = HttpError::None;
    int status = 0;         ///< 0 when there was no answer
    std::string statusText; ///< "Not Found"
    std::string address;    ///< after redirects
    std::string contentType;

    /// That of `contentType`; empty when it names none.
    std::string charset() const;
};

/// `take` gets the body piece by piece and answers false when it cannot keep one.
HttpAnswer fetch(const HttpRequest& request, const std::function<bool(std::string_view)>& take,
                 HttpProgress* progress = nullptr);
/// `body` is also filled for an answer of 400 or more.
HttpAnswer fetchToMemory(const HttpRequest& request, std::string& body,
                         HttpProgress* progress = nullptr);
/// The file appears only when it is complete.
HttpAnswer fetchToFile(const HttpRequest& request, const std::string& path,
                       HttpProgress* progress = nullptr);

/// Looks up the host of an address of any kind, and visits nobody: for libraries whose own look-up
/// cannot be cancelled.
HttpError lookUpHost(const std::string& address, HttpProgress* progress = nullptr);

/// The address that `reference` means on the page `base`; empty when it means none.
std::string combineAddress(const std::string& base, const std::string& reference);

} // namespace platform
