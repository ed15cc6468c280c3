#pragma once

#include "base/xml.h"
#include "player/weblog/blog_protocol.h"

/// The blogger and MetaWeblog interfaces. They differ in how an entry is posted.
class XmlRpcProtocol : public BlogProtocol {
public:
    enum class Dialect { Blogger, MetaWeblog };

    XmlRpcProtocol(BlogExchange& exchange, Dialect dialect)
        : exchange_(exchange), dialect_(dialect) {}

    std::optional<ARRAY<BLOG_ENTRY>> ListBlogs() override;
    std::optional<WSTRING> NewPost(const BLOG_ENTRY& blog, const BlogPost& post) override;
    std::optional<WSTRING> NewMediaObject(const BLOG_ENTRY& blog, const BlogFile& file) override;

private:
    struct Value;

    /// The element `value` of the result.
    std::optional<XMLNODE> call(const WSTRING& address, const char16_t* method,
                                const ARRAY<Value>& parameters);
    Value user() const;
    Value password() const;
    std::nullopt_t failAsIncomplete();

    BlogExchange& exchange_;
    Dialect dialect_;
};
