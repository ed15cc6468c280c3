#include "player/weblog/atom_protocol.h"

#include "base/base64.h"
#include "base/xml.h"
#include "platform/core/clock.h"
#include "platform/text/unicode.h"
#include "platform/xml/tree.h"
#include "player/paths/limits.h"

namespace {

constexpr char16_t kNamespace[] = u"http://purl.org/atom/ns#";
constexpr char16_t kTimePicture[] = u"yyyy-MM-dd'T'HH:mm:ss";
constexpr char16_t kPostRelation[] = u"service.post", kUploadRelation[] = u"service.upload";

struct Link {
    std::u16string relation;
    std::optional<std::u16string> title, address;
};

/// The Atom links of a document; none when its top element has another name, as on a login page.
std::optional<ARRAY<Link>> readLinks(std::string_view bytes, std::u16string_view top) {
    const auto document = platform::parseXml(bytes);
    if (!document || document->children.empty() || document->children[0].localName() != top)
        return {};
    ARRAY<Link> links;
    const platform::XmlNode& parent = document->children[0];
    for (const platform::XmlNode& element : parent.children) {
        if (parent.space() != kNamespace || element.space() != kNamespace ||
            element.localName() != u"link")
            continue;
        Link& link = links.emplace_back();
        for (const auto& [name, value] : element.attributes) {
            if (name == u"rel")
                link.relation = value;
            else if (name == u"title")
                link.title = value;
            else if (name == u"href")
                link.address = value;
        }
    }
    return links;
}

/// Of the first link with that relation, and with that title if one is given.
std::optional<std::u16string> findAddress(const ARRAY<Link>& links, std::u16string_view relation,
                                          const std::optional<std::u16string>& title = {}) {
    for (const Link& link : links)
        if (link.address && link.relation == relation && (!title || link.title == title))
            return link.address;
    return {};
}

} // namespace

std::optional<ARRAY<BLOG_ENTRY>> AtomProtocol::ListBlogs() {
    const auto answer = exchange_.Send({.address = exchange_.account().url, .bodyTellsWhy = true});
    if (!answer)
        return {};
    const auto links = readLinks(answer->body, u"feed");
    if (!links)
        return exchange_.fail(E_POINTER, u"The answer is no feed.");

    ARRAY<BLOG_ENTRY> blogs;
    for (const Link& link : *links) {
        if (!link.title || std::ranges::count(blogs, WSTRING(*link.title), &BLOG_ENTRY::Name) > 0)
            continue;
        const auto post = findAddress(*links, kPostRelation, link.title);
        const auto upload = findAddress(*links, kUploadRelation, link.title);
        if (post || upload)
            blogs.push_back({*link.title, {}, post.value_or(u""), upload.value_or(u"")});
    }
    return blogs;
}

std::optional<WSTRING> AtomProtocol::NewPost(const BLOG_ENTRY& blog, const BlogPost& post) {
    return send(blog.PostUrl,
                {post.title, platform::formatTime(kTimePicture, post.date), u"escaped",
                 u"text/html", post.body},
                u"service.edit");
}

std::optional<WSTRING> AtomProtocol::NewMediaObject(const BLOG_ENTRY& blog, const BlogFile& file) {
    const auto now = platform::toCalendar(platform::clock().fileTime());
    return send(blog.UploadUrl,
                {file.name, platform::formatTime(kTimePicture, now) + u"Z", u"base64", file.type,
                 platform::toWide(encodeBase64(file.bytes))},
                kUploadRelation);
}

std::optional<WSTRING> AtomProtocol::send(const WSTRING& address, const Entry& entry,
                                          std::u16string_view relation) {
    XMLWRITER writer;
    writer.AddProcessingInstruction(-1, u"xml", kXmlDeclaration);
    const int top = writer.AddElement(-1, u"entry");
    writer.SetAttribute(top, u"xmlns", kNamespace);
    const auto add = [&](const char16_t* name, const char16_t* text) {
        const int element = writer.AddElement(top, name);
        writer.AddText(element, text);
        return element;
    };
    const auto describe = [&](int element, const char16_t* mode, const char16_t* type) {
        writer.SetAttribute(element, u"mode", mode);
        writer.SetAttribute(element, u"type", type);
    };
    describe(add(u"title", entry.title), u"escaped", u"text/plain");
    add(u"generator", GetBlogHttpUserAgent());
    add(u"issued", entry.issued);
    describe(add(u"content", entry.content), entry.mode, entry.type);

    const auto answer = exchange_.Send({.address = address,
                                        .document = writer.GetData(),
                                        .contentType = "application/atom+xml",
                                        .bodyTellsWhy = true});
    if (!answer)
        return {};
    if (const auto links = readLinks(answer->body, u"entry"))
        return findAddress(*links, relation)
            .value_or(findAddress(*links, u"alternate").value_or(u""));

    // A server need not send the entry back. But a page under the status 200 is one that asks for a
    // login, and the entry has not arrived.
    constexpr int kOk = 200;
    if (answer->status == kOk && answer->body.find_first_not_of(" \t\r\n") != std::string::npos)
        return exchange_.fail(E_POINTER, u"The answer is no entry.");
    return WSTRING();
}
