#include "player/radio/anchorfinder.h"

#include "platform/xml/tree.h"
#include "player/radio/address.h"

namespace qzasxparse {
namespace {

void collectLinks(const platform::XmlNode& node, const WSTRING& pageUrl, STRINGLIST& links) {
    if (node.name == u"a")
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
    collectLinks(platform::parseHtml(html), pageUrl, links);
    return links;
}

} // namespace qzasxparse
