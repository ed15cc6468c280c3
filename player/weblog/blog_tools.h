#pragma once
// The weblog services that the program knows: "Blog_Tooltype.xml".

#include "player/library/blog_account.h"

#include <optional>

/// The interface that a service speaks.
enum BLOG_API_TYPE : int32_t {
    kBlogApiBlogger = 0, ///< has no titles, no dates and no pictures
    kBlogApiMetaWeblog = 1,
    kBlogApiMetaWeblog2 = 2, ///< the same to us
    kBlogApiAtom = 3,
};

struct BLOG_TOOL {
    WSTRING Name; ///< also the key of its account, so it is the same in every language
    int32_t Type = -1;
    WSTRING DefaultUrl;
    int32_t Auth = kBlogAuthAuto;
};

/// In the order of the file; none when that cannot be read.
std::optional<ARRAY<BLOG_TOOL>> GetBlogToolList();
/// The first one of that name.
std::optional<BLOG_TOOL> FindBlogTool(const WSTRING& name);
