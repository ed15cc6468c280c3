#include "player/library/blog_account.h"

#include "base/record.h"

namespace {

constexpr uint32_t kAccountVersion = 3;
constexpr uint32_t kAccountVersionWithoutUtc = 2;
constexpr uint32_t kListVersion = 2;

void dropSelectionBeyondBlogs(BLOG_ACCOUNT& account) {
    if (account.selected >= std::ssize(account.blogs))
        account.selected = -1;
}

} // namespace

const BLOG_REF* BLOG_ACCOUNT::selectedBlog() const {
    return selected >= 0 && selected < std::ssize(blogs) ? &blogs[size_t(selected)] : nullptr;
}

bool BLOG_ACCOUNT::Write(FILEWRITER& writer) const {
    return writeFields(writer, kAccountVersion, name, url, selected, user, password, auth, utc,
                       uint32_t(blogs.size())) &&
           std::ranges::all_of(blogs, [&](const BLOG_REF& blog) {
               return writeFields(writer, blog.name, blog.id);
           });
}

bool BLOG_ACCOUNT::Read(FILEREADER& reader) {
    const uint32_t version = readVersion(reader, kAccountVersionWithoutUtc, kAccountVersion);
    BLOG_ACCOUNT read;
    uint32_t blogCount = 0;
    if (version == 0 ||
        !readFields(reader, read.name, read.url, read.selected, read.user, read.password,
                    read.auth) ||
        (version == kAccountVersion && !readFields(reader, read.utc)) ||
        !readFields(reader, blogCount))
        return false;
    while (read.blogs.size() < blogCount) {
        BLOG_REF& blog = read.blogs.emplace_back();
        if (!readFields(reader, blog.name, blog.id))
            return false;
    }
    dropSelectionBeyondBlogs(read);
    *this = std::move(read);
    return true;
}

const BLOG_ACCOUNT* BLOG_ACCOUNT_LIST::Get(const WSTRING& name) const {
    const auto found = std::ranges::find(accounts_, name, &BLOG_ACCOUNT::name);
    return found == accounts_.end() ? nullptr : &*found;
}

void BLOG_ACCOUNT_LIST::Set(BLOG_ACCOUNT account) {
    dropSelectionBeyondBlogs(account);
    const auto found = std::ranges::find(accounts_, account.name, &BLOG_ACCOUNT::name);
    if (found == accounts_.end())
        accounts_.push_back(std::move(account));
    else
        *found = std::move(account);
}

void BLOG_ACCOUNT_LIST::RemoveUnknownTools(const STRINGLIST& knownTools) {
    std::erase_if(accounts_, [&](const BLOG_ACCOUNT& account) {
        return std::ranges::find(knownTools, account.name) == knownTools.end();
    });
}

bool BLOG_ACCOUNT_LIST::Write(FILEWRITER& writer) const {
    return writeFields(writer, kListVersion, current_, uint32_t(accounts_.size())) &&
           std::ranges::all_of(accounts_,
                               [&](const BLOG_ACCOUNT& account) { return account.Write(writer); });
}

bool BLOG_ACCOUNT_LIST::Read(FILEREADER& reader) {
    BLOG_ACCOUNT_LIST read;
    uint32_t count = 0;
    if (!readVersion(reader, kListVersion) || !readFields(reader, read.current_, count))
        return false;
    while (read.accounts_.size() < count)
        if (!read.accounts_.emplace_back().Read(reader))
            return false;
    *this = std::move(read);
    return true;
}
