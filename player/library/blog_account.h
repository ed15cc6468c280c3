#pragma once
// The owner's accounts with weblog services. They are saved inside the settings, so the file that
// holds them is readable by its owner alone.

#include "base/array.h"

/// How a weblog is told who is calling.
enum BLOG_AUTH_TYPE : int32_t {
    kBlogAuthAuto = 0, ///< only when the server asks
    kBlogAuthBasic = 1,
    kBlogAuthWsse = 2,
};

/// One weblog of an account; name and id together identify it.
struct BLOG_REF {
    WSTRING name, id;

    bool operator==(const BLOG_REF&) const = default;
};

struct BLOG_ACCOUNT {
    WSTRING name;          ///< of the tool that it belongs to
    WSTRING url;           ///< of the service's interface
    int32_t selected = -1; ///< which of `blogs` receives the posts; negative for none
    WSTRING user, password;
    int32_t auth = kBlogAuthAuto;
    bool utc = false; ///< the service wants a post's time in UTC
    ARRAY<BLOG_REF> blogs;

    /// Null when none is selected.
    const BLOG_REF* selectedBlog() const;

    bool Write(FILEWRITER& writer) const;
    /// False, with nothing changed, when the record is damaged.
    bool Read(FILEREADER& reader);

    bool operator==(const BLOG_ACCOUNT&) const = default;
};

/// At most one account for each tool, and the tool that the owner chose last. Copies are deep.
class BLOG_ACCOUNT_LIST {
public:
    /// Null when that tool has no account; valid until the list changes.
    const BLOG_ACCOUNT* Get(const WSTRING& name) const;
    /// Takes the place of the account of its name, else comes last.
    void Set(BLOG_ACCOUNT account);
    /// Keeps the accounts of the tools named, in their order.
    void RemoveUnknownTools(const STRINGLIST& knownTools);

    void SetCurrent(const WSTRING& name) { current_ = name; }
    const WSTRING& GetCurrent() const { return current_; }

    bool Write(FILEWRITER& writer) const;
    /// False, with nothing changed, when the block is damaged.
    bool Read(FILEREADER& reader);

    bool operator==(const BLOG_ACCOUNT_LIST&) const = default;

private:
    ARRAY<BLOG_ACCOUNT> accounts_;
    WSTRING current_;
};
