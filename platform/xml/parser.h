#pragma once

#include "platform/xml/bounds.h"
#include "platform/xml/libxml.h"

#include <unordered_map>

namespace platform {

/// One run of libxml2's parser, which is stopped when the document grows far beyond its own size
/// or passes a bound.
class XmlParser {
public:
    XmlParser(size_t documentSize, XmlBounds::Limits limits);

    /// Null when the document is refused; `error` then says why. An `encoding` counts before the
    /// document's own.
    XmlDocument readMemory(std::string_view bytes, std::string* error,
                           const char* encoding = nullptr);
    XmlDocument readFile(int descriptor, std::string* error);
    bool wasStopped() const { return bounds_.fault() != nullptr; }

    /// To take elements and text instead of the tree, which then stays empty. The handlers find
    /// `user` again with `userOf`.
    void redirect(void* user, startElementNsSAX2Func start, endElementNsSAX2Func end,
                  charactersSAXFunc text);
    static void* userOf(void* context) { return of(context).user_; }

private:
    static XmlParser& of(void* context);
    static xmlEntity* useEntity(void* context, xmlEntity* entity);
    static void startElement(void* context, const xmlChar* name, const xmlChar* prefix,
                             const xmlChar* space, int spaceCount, const xmlChar** spaces,
                             int attributeCount, int defaultCount, const xmlChar** attributes);
    size_t expandedSize(const xmlEntity* entity, int depth = 0);
    bool grow(void* context, size_t bytes);
    XmlDocument finish(xmlDoc* document, std::string* error);

    std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> context_;
    XmlBounds bounds_;
    startElementNsSAX2Func start_;
    void* user_ = nullptr;
    size_t allowedGrowth_, growth_ = 0;
    std::unordered_map<const xmlEntity*, size_t> expandedSizes_;
};

} // namespace platform
