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

/// Null when it is not well-formed.
XmlDocument readXml(std::string_view bytes, std::string* error);

/// Has to come before any other use of the library.
void startXmlLibrary();

} // namespace platform
