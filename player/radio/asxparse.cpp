#include "player/radio/asxparse.h"

#include "base/program.h"
#include "platform/text/codepage.h"
#include "platform/text/unicode.h"
#include "platform/xml/tree.h"
#include "player/radio/address.h"
#include "player/radio/plain_forms.h"

namespace qzasxparse {
namespace {

using platform::XmlNode;
using Elements = std::vector<const XmlNode*>;

bool isNamed(const XmlNode& node, std::u16string_view name) {
    return platform::equalsNoCase(node.name, name);
}

std::u16string_view attributeOf(const XmlNode& element, std::u16string_view name) {
    for (const auto& [key, value] : element.attributes)
        if (platform::equalsNoCase(key, name))
            return value;
    return {};
}

/// Lists often leave the tags without content open, which makes children of all that follows them.
void collectChildren(const XmlNode& parent, Elements& out) {
    for (const XmlNode& child : parent.children) {
        out.push_back(&child);
        if (!child.children.empty() &&
            (isNamed(child, u"REF") || isNamed(child, u"ENTRYREF") || isNamed(child, u"MOREINFO")))
            collectChildren(child, out);
    }
}

Elements childrenOf(const XmlNode& parent) {
    Elements children;
    collectChildren(parent, children);
    return children;
}

const XmlNode* firstNamed(const Elements& elements, std::u16string_view name) {
    const auto found =
        std::ranges::find_if(elements, [&](const XmlNode* each) { return isNamed(*each, name); });
    return found == elements.end() ? nullptr : *found;
}

void collectText(const XmlNode& node, std::u16string& out) {
    out += node.text;
    for (const XmlNode& child : node.children)
        collectText(child, out);
}

/// `inherited` fills what the element leaves empty.
AsxEntry ReadAsxElement(const AsxEntry& inherited, const XmlNode& element) {
    const Elements children = childrenOf(element);
    const auto ownOr = [](const WSTRING& own, const WSTRING& other) {
        return own.IsEmpty() ? other : own;
    };
    const auto textOf = [&](std::u16string_view name) {
        std::u16string text;
        if (const XmlNode* child = firstNamed(children, name))
            collectText(*child, text);
        return WSTRING(trimmed(text));
    };
    const auto linkOf = [&](std::u16string_view name) {
        const XmlNode* child = firstNamed(children, name);
        return child ? trimmed(attributeOf(*child, u"HREF")) : std::u16string_view();
    };

    AsxEntry entry;
    entry.base = ownOr(linkOf(u"BASE"), inherited.base);
    entry.title = ownOr(textOf(u"TITLE"), inherited.title);
    entry.author = ownOr(textOf(u"AUTHOR"), inherited.author);
    entry.copyright = ownOr(textOf(u"COPYRIGHT"), inherited.copyright);
    entry.abstract = ownOr(textOf(u"ABSTRACT"), inherited.abstract);
    entry.moreInfo = ownOr(CombineUrl(entry.base, linkOf(u"MOREINFO")), inherited.moreInfo);
    for (const XmlNode* child : children)
        if (isNamed(*child, u"REF"))
            entry.refs.push_back(CombineUrl(entry.base, attributeOf(*child, u"HREF")));
    return entry;
}

bool IsEntryWanted(const XmlNode& entry, ReadAs readAs) {
    const std::u16string_view skip = attributeOf(entry, u"SKIPIFREF");
    return readAs == ReadAs::Playlist || skip.empty() || platform::equalsNoCase(skip, u"NO");
}

void readPlaylist(AsxPlaylist& out, const XmlNode& root, const WSTRING& folder, ReadAs readAs) {
    out.header = ReadAsxElement({.base = folder}, root);
    const auto take = [&](const XmlNode& element) {
        if (isNamed(element, u"ENTRY") && IsEntryWanted(element, readAs))
            out.entries.push_back(ReadAsxElement(out.header, element));
        else if (isNamed(element, u"ENTRYREF") && readAs == ReadAs::Playlist)
            out.entries.push_back(
                {.refs = {CombineUrl(folder, attributeOf(element, u"HREF"))}, .isEntryRef = true});
    };
    for (const XmlNode* child : childrenOf(root)) {
        if (!isNamed(*child, u"REPEAT"))
            take(*child);
        else
            for (const XmlNode* repeated : childrenOf(*child))
                take(*repeated);
    }
}

/// The text is decoded already, so the encoding that it declares must not be applied again.
std::string withoutDeclaration(std::u16string_view text) {
    text = trimmed(text);
    const size_t end = text.find(u"?>");
    if (platform::equalsNoCase(text.substr(0, 5), u"<?xml") && end != text.npos)
        text.remove_prefix(end + 2);
    return platform::toUtf8(text);
}

/// Of a text that is no Unicode. Empty when it does not begin with a declaration that names one, or
/// when that is wrong: many call Latin-1 "UTF-8".
std::string declaredEncoding(std::string_view bytes) {
    constexpr std::string_view kWrong[] = {"UTF-8", "UTF8", "US-ASCII", "ASCII"};
    constexpr std::string_view kQuotes = "\"'";
    const std::string_view declaration = bytes.substr(0, bytes.find("?>"));
    const size_t name = declaration.find("encoding");
    const size_t start = declaration.find_first_of(kQuotes, name);
    if (!bytes.starts_with("<?xml") || name == bytes.npos || start == bytes.npos)
        return {};
    const std::string_view rest = declaration.substr(start + 1);
    const std::string_view encoding = rest.substr(0, rest.find_first_of(kQuotes));
    const auto isIt = [&](std::string_view wrong) {
        return platform::equalsNoCase(encoding, wrong);
    };
    return std::ranges::any_of(kWrong, isIt) ? "" : std::string(encoding);
}

/// What the declared encoding lacks is read as in a text that declares none.
std::u16string decoded(std::string_view bytes) {
    const platform::CodePage usual = GetOldCodePage();
    const std::string encoding = platform::isValidUtf8(bytes) ? "" : declaredEncoding(bytes);
    if (!encoding.empty())
        if (const auto text = platform::fromEncoding(encoding, bytes, usual);
            text && text->starts_with(u"<?xml")) // else it would be one of 16 bits
            return *text;
    return platform::fromOutside(bytes, usual);
}

/// The first element that the text itself has: the reader of pages puts others around it.
const XmlNode* firstElement(const XmlNode& parent) {
    for (const XmlNode& child : parent.children) {
        if (child.name == u"#text")
            continue;
        return child.name == u"html" || child.name == u"body" ? firstElement(child) : &child;
    }
    return nullptr;
}

} // namespace

bool ParseAsx(AsxPlaylist& out, std::string_view bytes, const WSTRING& address, ReadAs readAs) {
    out = {};
    const std::u16string text = decoded(bytes);
    const std::string markup = withoutDeclaration(text);
    std::optional<XmlNode> document = platform::parseXml(markup);
    const bool isXml = document.has_value();
    // Real lists close <Entry> with </entry> and write a bare "&".
    if (!isXml)
        document = platform::parseHtml(markup, "UTF-8");
    if (!document)
        return false;

    if (const XmlNode* root = firstElement(*document); root && isNamed(*root, u"ASX")) {
        readPlaylist(out, *root, baseFolderOf(address.view()), readAs);
        return true;
    }
    const std::optional<AsxEntry> entry = isXml ? std::nullopt : readPlainForm(text);
    if (entry)
        out.entries.push_back(*entry);
    return entry.has_value();
}

bool ResolveEntryRef(AsxPlaylist& playlist, size_t& position, std::string_view bytes,
                     const WSTRING& address) {
    ARRAY<AsxEntry>& entries = playlist.entries;
    if (position >= entries.size() || !entries[position].isEntryRef)
        return false;
    AsxPlaylist referenced;
    const bool isRead = ParseAsx(referenced, bytes, address, ReadAs::Reference);
    entries.insert(entries.erase(entries.begin() + ptrdiff_t(position)), referenced.entries.begin(),
                   referenced.entries.end());
    position += referenced.entries.size();
    return isRead;
}

} // namespace qzasxparse
