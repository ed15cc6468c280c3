#include "platform/xml/tree.h"

#include "platform/text/unicode.h"
#include "platform/xml/libxml.h"

#include <algorithm>
#include <cctype>
#include <climits>
#include <libxml/HTMLparser.h>

namespace platform {
namespace {

constexpr int kMaxDepth = 256; ///< the XML parser's own limit, for pages too

xmlParserInput* refuseEntity(const char*, const char*, xmlParserCtxt*) {
    return nullptr;
}

const char* asChars(const xmlChar* text) {
    return reinterpret_cast<const char*>(text);
}

std::u16string fullName(const xmlNs* space, const xmlChar* name) {
    std::string text = space && space->prefix ? asChars(space->prefix) + std::string(":") : "";
    return toWide(text + asChars(name));
}

bool isBlank(const xmlChar* text) {
    return std::string_view(asChars(text)).find_first_not_of(" \t\r\n") == std::string_view::npos;
}

enum class Blanks { Drop, Keep };

void copyChildren(const xmlNode* parent, XmlNode& out, Blanks blanks, int depth) {
    for (const xmlNode* node = parent->children; node; node = node->next) {
        if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) {
            if (node->content && (blanks == Blanks::Keep || !isBlank(node->content)))
                out.children.push_back({u"#text", toWide(asChars(node->content))});
        } else if (node->type == XML_ELEMENT_NODE && depth < kMaxDepth) {
            XmlNode& element = out.children.emplace_back();
            element.name = fullName(node->ns, node->name);
            for (const xmlAttr* a = node->properties; a; a = a->next) {
                xmlChar* value = xmlNodeListGetString(node->doc, a->children, 1);
                element.attributes.emplace_back(fullName(a->ns, a->name),
                                                value ? toWide(asChars(value)) : u"");
                xmlFree(value);
            }
            copyChildren(node, element, blanks, depth + 1);
        }
    }
}

XmlNode copyTree(const xmlDoc* document, Blanks blanks) {
    XmlNode root;
    root.name = u"#document";
    if (document)
        copyChildren(reinterpret_cast<const xmlNode*>(document), root, blanks, 0);
    return root;
}

std::string describe(const xmlError* error) {
    std::string reason = error && error->message ? error->message : "no document";
    reason.erase(reason.find_last_not_of("\r\n") + 1);
    return reason + " line " + std::to_string(error ? error->line : 0) + ", position " +
           std::to_string(error ? error->int2 : 0);
}

bool namesItsEncoding(std::string_view page) {
    constexpr std::string_view kMark = "charset=";
    const auto equal = [](char a, char b) { return std::tolower(uint8_t(a)) == b; };
    return std::search(page.begin(), page.end(), kMark.begin(), kMark.end(), equal) != page.end();
}

} // namespace

void startXmlLibrary() {
    static const bool started = [] {
        xmlInitParser();
        xmlSetExternalEntityLoader(refuseEntity);
        // Pages that say Shift_JIS use the characters that Windows has added to it.
        for (const char* name : {"SHIFT_JIS", "SHIFT-JIS", "X-SJIS", "SJIS", "WINDOWS-31J"})
            xmlAddEncodingAlias("CP932", name);
        return true;
    }();
    (void)started;
}

XmlDocument readXml(std::string_view bytes, std::string* error) {
    startXmlLibrary();
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(),
                                                                              xmlFreeParserCtxt);
    XmlDocument document;
    if (bytes.size() <= INT_MAX)
        document.reset(xmlCtxtReadMemory(parser.get(), bytes.data(), int(bytes.size()), nullptr,
                                         nullptr,
                                         XML_PARSE_NONET | XML_PARSE_NOENT | XML_PARSE_NOCDATA |
                                             XML_PARSE_NOERROR | XML_PARSE_NOWARNING));
    if (!document && error)
        *error = describe(xmlCtxtGetLastError(parser.get()));
    return document;
}

std::optional<XmlNode> parseXml(std::string_view bytes, std::string* error) {
    const XmlDocument document = readXml(bytes, error);
    if (!document)
        return {};
    return copyTree(document.get(), Blanks::Drop);
}

XmlNode parseHtml(std::string_view bytes, const char* encoding) {
    startXmlLibrary();
    if (!encoding && isValidUtf8(bytes))
        encoding = "UTF-8";
    else if (!encoding && !namesItsEncoding(bytes))
        encoding = "CP932";
    const XmlDocument document(htmlReadMemory(
        bytes.data(), int(std::min<size_t>(bytes.size(), INT_MAX)), nullptr, encoding,
        HTML_PARSE_RECOVER | HTML_PARSE_NONET | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING));
    return copyTree(document.get(), Blanks::Keep);
}

} // namespace platform
