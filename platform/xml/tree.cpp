#include "platform/xml/tree.h"

#include "platform/text/unicode.h"
#include "platform/xml/parser.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstdio>
#include <iconv.h>
#include <libxml/HTMLparser.h>
#include <sys/stat.h>

namespace platform {
namespace {

constexpr int kMaxDepth = 256; ///< the XML parser's own limit, for pages too

std::u16string fullName(const xmlChar* prefix, const xmlChar* name) {
    return prefix ? toWide(asChars(prefix)) + u':' + toWide(asChars(name)) : toWide(asChars(name));
}

std::u16string fullName(const xmlNs* space, const xmlChar* name) {
    return fullName(space ? space->prefix : nullptr, name);
}

bool isBlank(std::string_view text) {
    return text.find_first_not_of(" \t\r\n") == text.npos;
}

/// The namespaces of one document, by the place where the parser keeps their names.
class Spaces {
public:
    std::shared_ptr<const std::u16string> operator[](const xmlChar* name) {
        auto& known = known_[name];
        if (!known && name)
            known = std::make_shared<std::u16string>(toWide(asChars(name)));
        return known;
    }

private:
    std::unordered_map<const xmlChar*, std::shared_ptr<const std::u16string>> known_;
};

enum class Blanks { Drop, Keep };

void copyChildren(const xmlNode* parent, XmlNode& out, Blanks blanks, Spaces& spaces, int depth) {
    const auto isText = [blanks](const xmlNode* node) {
        return (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) &&
               node->content && (blanks == Blanks::Keep || !isBlank(asChars(node->content)));
    };
    size_t count = 0; // a list that grows by itself takes up to three times the room
    for (const xmlNode* node = parent->children; node; node = node->next)
        count += isText(node) || node->type == XML_ELEMENT_NODE;
    out.children.reserve(count);

    for (const xmlNode* node = parent->children; node; node = node->next) {
        if (isText(node)) {
            out.children.push_back({u"#text", toWide(asChars(node->content))});
        } else if (node->type == XML_ELEMENT_NODE && depth < kMaxDepth) {
            XmlNode& element = out.children.emplace_back();
            element.name = fullName(node->ns, node->name);
            element.spaceName = spaces[node->ns ? node->ns->href : nullptr];
            for (const xmlAttr* a = node->properties; a; a = a->next) {
                xmlChar* value = xmlNodeListGetString(node->doc, a->children, 1);
                element.attributes.emplace_back(fullName(a->ns, a->name),
                                                value ? toWide(asChars(value)) : u"");
                xmlFree(value);
            }
            copyChildren(node, element, blanks, spaces, depth + 1);
        }
    }
}

XmlNode copyTree(const xmlDoc* document, Blanks blanks) {
    XmlNode root;
    root.name = u"#document";
    Spaces spaces;
    if (document)
        copyChildren(reinterpret_cast<const xmlNode*>(document), root, blanks, spaces, 0);
    return root;
}

/// Passes on to a visitor what the parser finds.
struct Visit {
    XmlVisitor& visitor;
    XmlNode element;
    std::string text; ///< arrives in pieces
    Spaces spaces;

    static Visit& of(void* context) { return *static_cast<Visit*>(XmlParser::userOf(context)); }

    void endText() {
        if (!isBlank(text))
            visitor.text(toWide(text));
        text.clear();
    }

    static void onStart(void* context, const xmlChar* name, const xmlChar* prefix,
                        const xmlChar* space, int, const xmlChar**, int count, int defaultCount,
                        const xmlChar** attributes) {
        Visit& visit = of(context);
        visit.endText();
        visit.element.name = fullName(prefix, name);
        visit.element.spaceName = visit.spaces[space];
        visit.element.attributes.clear();
        for (int i = 0; i < count - defaultCount; ++i) {
            const ParsedAttribute each = attributeAt(attributes, i);
            visit.element.attributes.emplace_back(fullName(each.prefix, each.name),
                                                  toWide(each.value));
        }
        visit.visitor.enter(visit.element);
    }

    static void onEnd(void* context, const xmlChar*, const xmlChar*, const xmlChar*) {
        of(context).endText();
        of(context).visitor.leave();
    }

    static void onText(void* context, const xmlChar* piece, int length) {
        of(context).text.append(asChars(piece), size_t(length));
    }
};

bool namesItsEncoding(std::string_view page) {
    constexpr std::string_view kMark = "charset=";
    const auto equal = [](char a, char b) { return std::tolower(uint8_t(a)) == b; };
    return std::search(page.begin(), page.end(), kMark.begin(), kMark.end(), equal) != page.end();
}

} // namespace

std::optional<XmlNode> parseXml(std::string_view bytes, std::string* error, XmlOrigin origin) {
    const auto limits = origin == XmlOrigin::Network ? XmlBounds::kDocument : XmlBounds::kOwnFile;
    const XmlDocument document = XmlParser(bytes.size(), limits).readMemory(bytes, error);
    if (!document)
        return {};
    return copyTree(document.get(), Blanks::Drop);
}

bool visitXmlFile(const std::string& path, XmlVisitor& visitor, std::string* error) {
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "rbe"), std::fclose);
    struct stat status;
    if (!file || fstat(fileno(file.get()), &status) != 0 || !S_ISREG(status.st_mode)) {
        if (error)
            *error = "no such file";
        return false;
    }
    Visit visit{visitor};
    XmlParser parser(size_t(status.st_size), XmlBounds::kOwnFile);
    parser.redirect(&visit, Visit::onStart, Visit::onEnd, Visit::onText);
    return parser.readFile(fileno(file.get()), error) != nullptr;
}

std::optional<XmlNode> parseHtml(std::string_view bytes, const char* encoding) {
    startXmlLibrary();
    if (!encoding && isValidUtf8(bytes))
        encoding = "UTF-8";
    else if (!encoding && !namesItsEncoding(bytes))
        encoding = "CP932";
    const std::unique_ptr<htmlParserCtxt, decltype(&htmlFreeParserCtxt)> parser(htmlNewParserCtxt(),
                                                                                htmlFreeParserCtxt);
    if (!parser)
        return {};
    XmlBounds bounds(XmlBounds::kPage);
    const XmlDocument document(htmlCtxtReadIO(parser.get(), XmlBounds::readPiece, nullptr,
                                              bounds.feed(parser.get(), bytes), nullptr, encoding,
                                              HTML_PARSE_RECOVER | HTML_PARSE_NONET |
                                                  HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING));
    if (!bounds.allows(parser.get()))
        return {};
    return copyTree(document.get(), Blanks::Keep);
}

std::optional<std::u16string> fromEncoding(const std::string& name, std::string_view bytes,
                                           CodePage other) {
    startXmlLibrary();
    const char* alias = xmlGetEncodingAlias(name.c_str());
    const iconv_t converter = iconv_open("UTF-16LE", alias ? alias : name.c_str());
    if (converter == iconv_t(-1))
        return {};
    const std::unique_ptr<void, decltype(&iconv_close)> closer(converter, iconv_close);
    std::u16string text;
    char* in = const_cast<char*>(bytes.data());
    for (size_t inLeft = bytes.size(); inLeft > 0;) {
        char16_t piece[1024];
        char* out = reinterpret_cast<char*>(piece);
        size_t outLeft = sizeof piece;
        const bool isStuck = iconv(converter, &in, &inLeft, &out, &outLeft) == size_t(-1);
        text.append(piece, (sizeof piece - outLeft) / sizeof *piece);
        if (isStuck && errno != E2BIG && inLeft > 0) {
            text += fromCodePage(other, {in, 1});
            ++in;
            --inLeft;
        }
    }
    return text;
}

} // namespace platform
