#pragma once

#include "player/weblog/blog_protocol.h"

/// The Atom 0.3 interface: a feed lists the weblogs, and posts and files are sent as entries.
class AtomProtocol : public BlogProtocol {
public:
    explicit AtomProtocol(BlogExchange& exchange) : exchange_(exchange) {}

    std::optional<ARRAY<BLOG_ENTRY>> ListBlogs() override;
    std::optional<WSTRING> NewPost(const BLOG_ENTRY& blog, const BlogPost& post) override;
    std::optional<WSTRING> NewMediaObject(const BLOG_ENTRY& blog, const BlogFile& file) override;

private:
    struct Entry {
        WSTRING title, issued, mode, type, content;
    };

    /// The answer's link of that relation, else its public one.
    std::optional<WSTRING> send(const WSTRING& address, const Entry& entry,
                                std::u16string_view relation);

    BlogExchange& exchange_;
};
