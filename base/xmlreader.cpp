#include "base/filereader.h"
#include "base/xml.h"

#include "platform/text/unicode.h"
#include "platform/xml/tree.h"

namespace {

XMLNODE convert(const platform::XmlNode& source) {
    XMLNODE node{source.name, source.text, {}, {}};
    for (const auto& [name, value] : source.attributes)
        node.attributes.emplace_back(name, value);
    for (const platform::XmlNode& child : source.children)
        node.children.push_back(convert(child));
    return node;
}

bool load(XMLNODE& out, std::string_view bytes, platform::XmlOrigin origin, WSTRING* error) {
    std::string reason;
    const auto tree = platform::parseXml(bytes, &reason, origin);
    out = tree ? convert(*tree) : XMLNODE();
    if (!tree && error)
        error->SetAnsiText(reason.c_str());
    return tree.has_value();
}

} // namespace

WSTRING XMLNODE::GetAttributeText(const char16_t* attribute) const {
    WSTRING value;
    FindAttribute(attribute, &value);
    return value;
}

bool XMLNODE::FindAttribute(const char16_t* attribute, WSTRING* value) const {
    for (const auto& [name, text] : attributes) {
        if (name != attribute)
            continue;
        if (value)
            *value = text;
        return true;
    }
    return false;
}

bool XMLNODE::GetAttributeInt(const char16_t* attribute, int* value) const {
    return GetAttributeText(attribute).ToInt(value);
}

const XMLNODE* XMLNODE::FindChild(const char16_t* child) const {
    for (const XMLNODE& node : children) {
        if (node.name == child)
            return &node;
    }
    return nullptr;
}

WSTRING XMLNODE::GetChildText() const {
    WSTRING text;
    for (const XMLNODE& node : children) {
        if (node.name == u"#text")
            text.Append(node.text);
    }
    return text;
}

bool XMLREADER::LoadFile(const char16_t* path, WSTRING* error) {
    tree_ = {};
    MEMFILE file;
    if (!file.LoadFile(path, error))
        return false;
    std::string bytes(file.GetSize(), '\0');
    file.ReadBytes(bytes.data(), bytes.size());
    return load(tree_, bytes, platform::XmlOrigin::OwnFile, error);
}

bool XMLREADER::LoadData(std::string_view bytes, WSTRING* error) {
    return load(tree_, bytes, platform::XmlOrigin::Network, error);
}
