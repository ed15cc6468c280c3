#include "player/weblog/blog_tools.h"

#include "base/xml.h"
#include "player/paths/paths.h"

namespace {

BLOG_TOOL readTool(const XMLNODE& content) {
    BLOG_TOOL tool{content.GetAttributeText(u"Name")};
    content.GetAttributeInt(u"Type", &tool.Type);
    if (const XMLNODE* address = content.FindChild(u"DefaultUrl"))
        tool.DefaultUrl = address->GetChildText();
    const WSTRING auth = content.GetAttributeText(u"Auth").ToUpper();
    tool.Auth = auth == u"BASIC" ? kBlogAuthBasic : auth == u"WSSE" ? kBlogAuthWsse : kBlogAuthAuto;
    return tool;
}

} // namespace

std::optional<ARRAY<BLOG_TOOL>> GetBlogToolList() {
    XMLREADER reader;
    if (!reader.LoadFile(PathBlogToolTable()))
        return {};
    ARRAY<BLOG_TOOL> tools;
    const XMLNODE* top = reader.GetTree().FindChild(u"BlogTooltype");
    if (const XMLNODE* entry = top ? top->FindChild(u"Entry") : nullptr)
        for (const XMLNODE& content : entry->children)
            if (content.name == u"Content")
                tools.push_back(readTool(content));
    std::erase_if(tools, [](const BLOG_TOOL& tool) { return tool.Type == BLOG_TOOL().Type; });
    return tools;
}

std::optional<BLOG_TOOL> FindBlogTool(const WSTRING& name) {
    for (const BLOG_TOOL& tool : GetBlogToolList().value_or(ARRAY<BLOG_TOOL>()))
        if (tool.Name == name)
            return tool;
    return {};
}
