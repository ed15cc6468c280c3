#include "player/library/blog_account.h"

#include "base/filereader.h"
#include "base/filewriter.h"

namespace {

constexpr uint32_t kAccountVersion = 3;
constexpr uint32_t kAccountVersionWithoutUtc = 2;
constexpr uint32_t kListVersion = 2;

template <class T>
bool put(FILEWRITER& writer, T value) {
    return writer.Write(&value, sizeof value, 1);
}

template <class T>
bool take(FILEREADER& reader, T& value) {
    return reader.Read(&value, sizeof value, 1);
}

void dropSelectionBeyondBlogs(BLOG_ACCOUNT& account) {
    if (account.selected >= std::ssize(account.blogs))
        account.selected = -1;
}

} // namespace

const BLOG_REF* BLOG_ACCOUNT::selectedBlog() const {
    return selected >= 0 && selected < std::ssize(blogs) ? &blogs[size_t(selected)] : nullptr;
}

bool BLOG_ACCOUNT::Write(FILEWRITER& writer) const {
    return put(writer, kAccountVersion) && name.Write(writer) && url.Write(writer) &&
           put(writer, selected) && user.Write(writer) && password.Write(writer) &&
           put(writer, auth) && put(writer, uint8_t(utc)) && put(writer, uint32_t(blogs.size())) &&
           std::ranges::all_of(blogs, [&](const BLOG_REF& blog) {
               return blog.name.Write(writer) && blog.id.Write(writer);
           });
}

bool BLOG_ACCOUNT::Read(FILEREADER& reader) {
    uint32_t version = 0;
    if (!take(reader, version) ||
        (version != kAccountVersion && version != kAccountVersionWithoutUtc))
        return false;

    BLOG_ACCOUNT read;
    uint8_t utcByte = 0;
    uint32_t blogCount = 0;
    if (!read.name.Read(reader) || !read.url.Read(reader) || !take(reader, read.selected) ||
        !read.user.Read(reader) || !read.password.Read(reader) || !take(reader, read.auth) ||
        (version == kAccountVersion && !take(reader, utcByte)) || !take(reader, blogCount))
        return false;
    read.utc = utcByte != 0;

    while (read.blogs.size() < blogCount) {
        BLOG_REF& blog = read.blogs.emplace_back();
        if (!blog.name.Read(reader) || !blog.id.Read(reader))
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
    return put(writer, kListVersion) && current_.Write(writer) &&
           put(writer, uint32_t(accounts_.size())) &&
           std::ranges::all_of(accounts_,
                               [&](const BLOG_ACCOUNT& account) { return account.Write(writer); });
}

bool BLOG_ACCOUNT_LIST::Read(FILEREADER& reader) {
    BLOG_ACCOUNT_LIST read;
    uint32_t version = 0, count = 0;
    if (!take(reader, version) || version != kListVersion || !read.current_.Read(reader) ||
        !take(reader, count))
        return false;
    while (read.accounts_.size() < count)
        if (!read.accounts_.emplace_back().Read(reader))
            return false;
    *this = std::move(read);
    return true;
}
