#pragma once

#include "platform/text/datetime.h"
#include "player/weblog/blog_exchange.h"

/// A weblog as its server lists it.
struct BLOG_ENTRY {
    WSTRING Name;
    WSTRING Id; ///< empty with Atom
    WSTRING PostUrl, UploadUrl;
};

struct BlogPost {
    WSTRING title;
    WSTRING body; ///< HTML
    platform::CalendarTime date;
    bool publish = true; ///< else a draft; Atom knows none
};

struct BlogFile {
    WSTRING name;
    WSTRING type; ///< "image/jpeg"; empty when it is not known
    std::string bytes;
};

/// What every weblog interface can do. Each operation is one request; when it gives nothing, the
/// exchange knows why.
class BlogProtocol {
public:
    virtual ~BlogProtocol() = default;

    virtual std::optional<ARRAY<BLOG_ENTRY>> ListBlogs() = 0;
    /// The new entry's number or address, which may be empty.
    virtual std::optional<WSTRING> NewPost(const BLOG_ENTRY& blog, const BlogPost& post) = 0;
    /// Where the file can be fetched; may be empty.
    virtual std::optional<WSTRING> NewMediaObject(const BLOG_ENTRY& blog, const BlogFile& file) = 0;

protected:
    static constexpr char16_t kXmlDeclaration[] = u"version=\"1.0\" encoding=\"utf-8\"";
};
