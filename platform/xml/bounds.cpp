#include "platform/xml/bounds.h"

#include "platform/xml/tree.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr size_t kPieceBytes = 4096;
/// The length of a start tag, as its values cost no more than text and can hold whole pictures.
constexpr int kMostAttributes = 256;

thread_local XmlBounds* currentBounds = nullptr;
thread_local const std::atomic<bool>* currentCancel = nullptr;

/// The parser's list of the attributes of one tag doubles when it is full, and never shrinks.
bool hasMetLongTag(const xmlParserCtxt& parser) {
    const int placesOfOne = parser.html ? 2 : 5;
    const int spacesInForce = parser.nsNr / 2;
    return parser.maxatts > 2 * placesOfOne * kMostAttributes || spacesInForce > kMostAttributes;
}

/// The libraries would go on, and hand out what they could make.
bool hasLackedMemory(const xmlParserCtxt* parser) {
    const xmlError* last = xmlGetLastError();
    return (parser && parser->errNo == XML_ERR_NO_MEMORY) ||
           (last && last->code == XML_ERR_NO_MEMORY);
}

size_t decodedBytes(const xmlParserCtxt& parser) {
    const xmlParserInput* input = parser.input;
    return input ? input->consumed + size_t(input->end - input->base) : 0;
}

} // namespace

XmlCancel::XmlCancel(const std::atomic<bool>& flag) : outer_(std::exchange(currentCancel, &flag)) {}

XmlCancel::~XmlCancel() {
    currentCancel = outer_;
}

XmlBounds::XmlBounds(Limits limits, std::function<void()> stop)
    : limits_(limits),
      stop_(std::move(stop)),
      outer_(std::exchange(currentBounds, this)),
      // Each thread has its own, but `xmlRegisterNodeDefault` sets that of the first one.
      outerHandler_(std::exchange(xmlRegisterNodeDefaultValue, onNode)) {
    xmlResetLastError();
}

XmlBounds::~XmlBounds() {
    xmlRegisterNodeDefaultValue = outerHandler_;
    currentBounds = outer_;
}

void XmlBounds::onNode(xmlNode*) {
    XmlBounds& bounds = *currentBounds;
    ++bounds.nodes_;
    if (bounds.stop_ && !bounds.allows())
        bounds.stop_();
}

void* XmlBounds::feed(xmlParserCtxt* parser, std::string_view bytes) {
    parser_ = parser;
    rest_ = bytes;
    return this;
}

int XmlBounds::readPiece(void* context, char* buffer, int size) {
    XmlBounds& bounds = *static_cast<XmlBounds*>(context);
    const xmlParserCtxt& parser = *bounds.parser_;
    // After a fault in XML the parser would go on to the end, only to find more of them.
    if (!bounds.allows(&parser) || (!parser.html && !parser.wellFormed))
        return 0;
    const size_t count = bounds.rest_.copy(buffer, std::min(size_t(size), kPieceBytes));
    bounds.rest_.remove_prefix(count);
    if (parser.inSubset)
        bounds.declarationBytes_ += count;
    return int(count);
}

bool XmlBounds::allows(const xmlParserCtxt* parser) {
    if (currentCancel && *currentCancel)
        refuse("cancelled");
    else if (nodes_ > limits_.nodes)
        refuse("the document has too many nodes");
    else if (declarationBytes_ > kLongestDeclarations)
        refuse("the document type is too long");
    else if (parser && hasMetLongTag(*parser))
        refuse("a tag has too many attributes");
    else if (parser && decodedBytes(*parser) > limits_.textBytes)
        refuse("the document is too long");
    else if (hasLackedMemory(parser))
        refuse("a text is too long, or memory has run out");
    return !fault_;
}

} // namespace platform
