#include "player/radio/anchorfinder.h"

#include "platform/xml/tree.h"
#include "player/radio/address.h"

namespace qzasxparse {
namespace {

constexpr size_t kMostLinks = 10'000; ///< each can be as long as the page's address

void collectLinks(const platform::XmlNode& node, const WSTRING& pageUrl, STRINGLIST& links) {
    if (node.name == u"a" && links.size() < kMostLinks)
        for (const auto& [name, value] : node.attributes)
            if (name == u"href")
                if (WSTRING link = resolveReference(pageUrl, value); !link.IsEmpty())
                    links.push_back(std::move(link));
    for (const platform::XmlNode& child : node.children)
        collectLinks(child, pageUrl, links);
}

} // namespace

STRINGLIST FindAnchors(std::string_view html, const WSTRING& pageUrl) {
    STRINGLIST links;
    if (const auto page = platform::parseHtml(html))
        collectLinks(*page, pageUrl, links);
    return links;
}

} // namespace qzasxparse
