#pragma once
// What the files of this folder share around libxml2.

#include <libxml/parser.h>
#include <libxml/tree.h>
#include <memory>
#include <string>
#include <string_view>

namespace platform {

struct FreeDocument {
    void operator()(xmlDoc* document) const { xmlFreeDoc(document); }
};
using XmlDocument = std::unique_ptr<xmlDoc, FreeDocument>;

inline const char* asChars(const xmlChar* text) {
    return reinterpret_cast<const char*>(text);
}

struct ParsedAttribute {
    const xmlChar *name, *prefix;
    std::string_view value;
};

/// The parser lists five pointers for each: name, prefix, namespace, start and end of the value.
inline ParsedAttribute attributeAt(const xmlChar** list, int index) {
    const xmlChar** entry = list + 5 * index;
    return {entry[0], entry[1], {asChars(entry[3]), asChars(entry[4])}};
}

/// Null when it is not well-formed, or beyond the bounds for a text from the network. One that is
/// not well-formed in the encoding that it tells itself is tried in `otherEncoding`.
XmlDocument readXml(std::string_view bytes, std::string* error,
                    const std::string& otherEncoding = {});

/// Has to come before any other use of the library.
void startXmlLibrary();

} // namespace platform
