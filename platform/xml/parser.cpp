#include "platform/xml/parser.h"

#include <algorithm>
#include <libxml/SAX2.h>
#include <libxml/entities.h>

namespace platform {
namespace {

constexpr int kOptions =
    XML_PARSE_NONET | XML_PARSE_NOENT | XML_PARSE_NOCDATA | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
constexpr size_t kGrowthOfAnyDocument = 1 << 20;
constexpr size_t kMostGrowth = 8 << 20; ///< of a document that has limits
constexpr int kDeepestEntity = 40;      ///< the parser's own limit

xmlParserInput* refuseEntity(const char*, const char*, xmlParserCtxt*) {
    return nullptr;
}

xmlParserCtxt* newContext() {
    startXmlLibrary();
    return xmlNewParserCtxt();
}

std::string describe(const xmlError* error) {
    std::string reason = error && error->message ? error->message : "no document";
    reason.erase(reason.find_last_not_of("\r\n") + 1);
    return reason + " line " + std::to_string(error ? error->line : 0) + ", position " +
           std::to_string(error ? error->int2 : 0);
}

} // namespace

void startXmlLibrary() {
    static const bool started = [] {
        xmlInitParser();
        xmlSetExternalEntityLoader(refuseEntity);
        xmlThrDefRegisterNodeDefault(nullptr); // from now on it looks for handlers: see `XmlBounds`
        // Pages that say Shift_JIS use the characters that Windows has added to it.
        for (const char* name : {"SHIFT_JIS", "SHIFT-JIS", "X-SJIS", "SJIS", "WINDOWS-31J"})
            xmlAddEncodingAlias("CP932", name);
        // And so do those that say EUC-JP.
        for (const char* name : {"EUC-JP", "EUCJP", "X-EUC-JP", "CP51932"})
            xmlAddEncodingAlias("EUC-JP-MS", name);
        return true;
    }();
    (void)started;
}

XmlDocument readXml(std::string_view bytes, std::string* error, const std::string& otherEncoding) {
    XmlParser parser(bytes.size(), XmlBounds::kDocument);
    XmlDocument document = parser.readMemory(bytes, error);
    if (document || parser.wasStopped() || otherEncoding.empty())
        return document;
    return XmlParser(bytes.size(), XmlBounds::kDocument)
        .readMemory(bytes, error, otherEncoding.c_str());
}

XmlParser::XmlParser(size_t documentSize, XmlBounds::Limits limits)
    : context_(newContext(), xmlFreeParserCtxt),
      bounds_(limits),
      start_(xmlSAX2StartElementNs),
      allowedGrowth_(kGrowthOfAnyDocument + 2 * documentSize) {
    if (!context_)
        throw std::bad_alloc();
    if (limits.textBytes != XmlBounds::kOwnFile.textBytes)
        allowedGrowth_ = std::min(allowedGrowth_, kMostGrowth);
    context_->_private = this;
    context_->sax->startElementNs = startElement;
    context_->sax->getEntity = [](void* context, const xmlChar* name) {
        return useEntity(context, xmlSAX2GetEntity(context, name));
    };
    context_->sax->getParameterEntity = [](void* context, const xmlChar* name) {
        return useEntity(context, xmlSAX2GetParameterEntity(context, name));
    };
}

void XmlParser::redirect(void* user, startElementNsSAX2Func start, endElementNsSAX2Func end,
                         charactersSAXFunc text) {
    user_ = user;
    start_ = start;
    xmlSAXHandler& handlers = *context_->sax;
    handlers.endElementNs = end;
    handlers.characters = handlers.ignorableWhitespace = text;
    handlers.comment = nullptr;
    handlers.processingInstruction = nullptr;
    handlers.reference = nullptr;
}

XmlDocument XmlParser::readMemory(std::string_view bytes, std::string* error,
                                  const char* encoding) {
    return finish(xmlCtxtReadIO(context_.get(), XmlBounds::readPiece, nullptr,
                                bounds_.feed(context_.get(), bytes), nullptr, encoding,
                                kOptions | (encoding ? XML_PARSE_IGNORE_ENC : 0)),
                  error);
}

XmlDocument XmlParser::readFile(int descriptor, std::string* error) {
    return finish(xmlCtxtReadFd(context_.get(), descriptor, nullptr, nullptr, kOptions), error);
}

XmlDocument XmlParser::finish(xmlDoc* read, std::string* error) {
    XmlDocument document(read);
    if (!bounds_.allows(context_.get()))
        document.reset();
    if (!document && error)
        *error = wasStopped() ? bounds_.fault() : describe(xmlCtxtGetLastError(context_.get()));
    return document;
}

// The text of an entity is read in a context of its own, which inherits `_private`.
XmlParser& XmlParser::of(void* context) {
    return *static_cast<XmlParser*>(static_cast<xmlParserCtxt*>(context)->_private);
}

bool XmlParser::grow(void* context, size_t bytes) {
    auto* parser = static_cast<xmlParserCtxt*>(context);
    growth_ += bytes;
    if (growth_ > (parser->inSubset ? XmlBounds::kLongestDeclarations : allowedGrowth_))
        bounds_.refuse("the document grows far beyond its own size");
    if (bounds_.allows(parser))
        return true;
    parser->wellFormed = 0;
    xmlStopParser(parser);
    return false;
}

size_t XmlParser::expandedSize(const xmlEntity* entity, int depth) {
    if (!entity || !entity->content || depth > kDeepestEntity)
        return 0;
    if (const auto [known, isNew] = expandedSizes_.try_emplace(entity, 0); !isNew)
        return known->second;
    const std::string_view text = asChars(entity->content);
    size_t size = text.size();
    for (size_t at = text.find('&'); at != text.npos; at = text.find('&', at + 1)) {
        const std::string name(text.substr(at + 1, text.find_first_of(";&", at + 1) - at - 1));
        const auto* inner = xmlGetDocEntity(entity->doc, BAD_CAST name.c_str());
        size = std::min(size + expandedSize(inner, depth + 1), allowedGrowth_ + 1);
    }
    return expandedSizes_[entity] = size;
}

xmlEntity* XmlParser::useEntity(void* context, xmlEntity* entity) {
    XmlParser& parser = of(context);
    // While entities are being declared, those that this one names may be still to come.
    if (static_cast<xmlParserCtxt*>(context)->inSubset)
        return parser.grow(context, entity ? size_t(entity->length) : 0) ? entity : nullptr;
    return parser.grow(context, parser.expandedSize(entity)) ? entity : nullptr;
}

void XmlParser::startElement(void* context, const xmlChar* name, const xmlChar* prefix,
                             const xmlChar* space, int spaceCount, const xmlChar** spaces,
                             int attributeCount, int defaultCount, const xmlChar** attributes) {
    size_t added = 0; // namespaces can be default values too
    for (int i = 0; i < spaceCount; ++i)
        added += size_t(xmlStrlen(spaces[2 * i]) + xmlStrlen(spaces[2 * i + 1]));
    for (int i = attributeCount - defaultCount; i < attributeCount; ++i)
        added += size_t(xmlStrlen(attributeAt(attributes, i).name)) +
                 attributeAt(attributes, i).value.size();
    XmlParser& parser = of(context);
    parser.bounds_.addNodes(size_t(spaceCount));
    if (parser.grow(context, added))
        parser.start_(context, name, prefix, space, spaceCount, spaces, attributeCount,
                      defaultCount, attributes);
}

} // namespace platform
