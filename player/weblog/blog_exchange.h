#pragma once

#include "platform/core/component.h"
#include "platform/net/http.h"
#include "player/library/blog_account.h"

/// Why the last operation failed. The password is never in it.
struct BLOG_ERROR {
    WSTRING text;
    HRESULT code = S_OK;
    bool fromServer = false; ///< by its status, or by a fault
};

/// The way to one account's server: each request with the login that the account asks for, and
/// what became of the last one. For one thread, but for `Abort`.
class BlogExchange {
public:
    struct Request {
        WSTRING address;
        std::optional<std::string> document; ///< none for GET
        const char* contentType = "";
        /// What is kept of a document that holds the password.
        std::optional<std::string> withoutPassword;
        bool bodyTellsWhy = false; ///< the body of a refusal goes into the error's text
    };
    struct Answer {
        int status; ///< 200 to 299
        std::string body;
    };

    explicit BlogExchange(BLOG_ACCOUNT account) : account_(std::move(account)) {}
    const BLOG_ACCOUNT& account() const { return account_; }

    /// Blocks. None when it failed; a redirect fails too, as the login would follow it anywhere.
    std::optional<Answer> Send(const Request& request);
    /// From any thread: ends the running request, and no further one goes out.
    void Abort() { transfer_.cancel = true; }
    bool isAborted() const { return transfer_.cancel; }
    const std::atomic<bool>& abortFlag() const { return transfer_.cancel; }

    /// For those who find an answer wanting.
    std::nullopt_t fail(HRESULT code, const WSTRING& text);
    std::nullopt_t failByServer(const WSTRING& text);

    const BLOG_ERROR& GetLastError() const { return lastError_; }
    const std::string& GetLastRequest() const { return lastRequest_; }

private:
    bool addLogin(platform::HttpRequest& request) const;

    const BLOG_ACCOUNT account_;
    platform::HttpProgress transfer_;
    BLOG_ERROR lastError_;
    std::string lastRequest_;
};
