#pragma once
// XML and HTML as plain trees. Nothing is ever fetched: no outside entity, no network.

#include <atomic>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/text/codepage.h"

namespace platform {

struct XmlNode {
    std::u16string name; ///< with its prefix; "#text" for text, "#document" for the whole
    std::u16string text; ///< of a text node
    std::vector<std::pair<std::u16string, std::u16string>> attributes;
    std::vector<XmlNode> children; ///< elements and text; comments and the like are left out
    /// Shared by the elements of a document, as it can be long. Null for none.
    std::shared_ptr<const std::u16string> spaceName;

    /// The namespace of an element, empty for none.
    std::u16string_view space() const { return spaceName ? *spaceName : std::u16string_view(); }
    /// The name without its prefix.
    std::u16string_view localName() const {
        return std::u16string_view(name).substr(name.find(u':') + 1);
    }
};

/// While it lives, all that reads or transforms XML or HTML on this thread fails soon after `flag`
/// is raised.
class XmlCancel {
public:
    explicit XmlCancel(const std::atomic<bool>& flag);
    ~XmlCancel();
    XmlCancel(const XmlCancel&) = delete;
    XmlCancel& operator=(const XmlCancel&) = delete;

private:
    const std::atomic<bool>* outer_;
};

enum class XmlOrigin {
    Network, ///< its length and the number of its nodes are bounded
    OwnFile,
};

/// The document node; none when the text is not well-formed, is nested too deeply, has a tag with
/// hundreds of attributes or grows far beyond its own size through entities and default values.
/// `error` then says why, with line and position. Text of white space alone is no node.
std::optional<XmlNode> parseXml(std::string_view bytes, std::string* error = nullptr,
                                XmlOrigin origin = XmlOrigin::Network);

/// Is told a document from its start to its end.
class XmlVisitor {
public:
    /// With name, namespace and attributes; its children follow.
    virtual void enter(const XmlNode& element) = 0;
    /// All that stands between two tags, unless it is white space alone.
    virtual void text(std::u16string_view text) {}
    virtual void leave() {}

protected:
    ~XmlVisitor() = default;
};

/// Reads a file element by element, in little memory whatever its size. False when it is missing or
/// `parseXml` would refuse it; the visitor has then been told what stands before the fault.
bool visitXmlFile(const std::string& path, XmlVisitor& visitor, std::string* error = nullptr);

/// Takes any page as browsers do: element names in lower case, white space kept. The encoding is
/// found out when none is given. None for a page with absurdly many nodes, or attributes in a tag.
std::optional<XmlNode> parseHtml(std::string_view bytes, const char* encoding = nullptr);

/// Text in the encoding that a document names; none when nobody knows the name. A byte that means
/// nothing in it is read in `other`.
std::optional<std::u16string> fromEncoding(const std::string& name, std::string_view bytes,
                                           CodePage other);

} // namespace platform
