#pragma once

#include <functional>
#include <libxml/parser.h>
#include <string_view>

namespace platform {

/// Watches what libxml2 does on this thread while it lives. A tree costs hundreds of times its
/// text, and the time for a tag grows with the square of its attributes. So a parser gets the text
/// in small pieces, and no further one once it is beyond a bound or cancelled. What it has made is
/// counted, not what the bytes look like: neither an encoding nor an entity hides anything.
class XmlBounds {
public:
    struct Limits {
        size_t nodes;
        size_t textBytes; ///< in UTF-8
    };
    static constexpr size_t kLongestText = 36 << 20;
    static constexpr Limits kDocument{500'000, kLongestText}, kPage{100'000, kLongestText},
        kOwnFile{SIZE_MAX, SIZE_MAX};
    /// Of the document type, and of what entities add to it.
    static constexpr size_t kLongestDeclarations = 64 << 10;

    /// `stop` is for work that has no pieces; it is called at each node that is one too many.
    explicit XmlBounds(Limits limits, std::function<void()> stop = {});
    ~XmlBounds();
    XmlBounds(const XmlBounds&) = delete;
    XmlBounds& operator=(const XmlBounds&) = delete;

    /// Returns the context for `readPiece`.
    void* feed(xmlParserCtxt* parser, std::string_view bytes);
    static int readPiece(void* context, char* buffer, int size);

    /// For what costs as much as a node, but is none to libxml2.
    void addNodes(size_t count) { nodes_ += count; }
    void refuse(const char* why) { fault_ = fault_ ? fault_ : why; }
    /// False from the first fault on.
    bool allows(const xmlParserCtxt* parser = nullptr);
    /// Null while there is none.
    const char* fault() const { return fault_; }

private:
    static void onNode(xmlNode*);

    const Limits limits_;
    const std::function<void()> stop_;
    XmlBounds* const outer_;
    const xmlRegisterNodeFunc outerHandler_;
    xmlParserCtxt* parser_ = nullptr;
    std::string_view rest_;
    size_t nodes_ = 0, declarationBytes_ = 0;
    const char* fault_ = nullptr;
};

} // namespace platform
