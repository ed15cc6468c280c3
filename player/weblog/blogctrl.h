#pragma once

#include "player/weblog/blog_protocol.h"

#include <memory>

namespace QZBLOGCTRL1 {

class INTERFACECTRL {
public:
    /// The entry's HTML. `imageAddress` is empty when no picture was uploaded.
    virtual WSTRING MakeBody(const WSTRING& imageAddress) const = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// The client of one account, whichever interface its service speaks. Its calls block: they are for
/// one worker thread, while `Abort` is for any.
class BLOGCTRL {
public:
    /// `apiType` is a BLOG_API_TYPE; with any other number everything fails.
    BLOGCTRL(int apiType, BLOG_ACCOUNT account);

    /// In the server's order; none when it failed.
    std::optional<ARRAY<BLOG_ENTRY>> GetBlogs();
    /// Uploads the picture, if there is one and the weblog takes it, has the body made, and posts.
    /// True when the server took the entry. Nothing is posted when the upload fails.
    bool Post(const BLOG_ENTRY& blog, BlogPost post, const WSTRING& imagePath,
              const INTERFACECTRL& bodyMaker);

    /// For good: also a call that begins later fails, without a request.
    void Abort() { exchange_.Abort(); }
    bool isAborted() const { return exchange_.isAborted(); }

    const BLOG_ERROR& GetLastError() const { return exchange_.GetLastError(); }
    /// Its document, without the password.
    const std::string& GetLastRequest() const { return exchange_.GetLastRequest(); }

private:
    bool hasProtocol();
    std::optional<WSTRING> UploadFile(const BLOG_ENTRY& blog, const WSTRING& path);

    BlogExchange exchange_;
    std::unique_ptr<BlogProtocol> protocol_;
    bool takesPictures_;
};

} // namespace QZBLOGCTRL1
