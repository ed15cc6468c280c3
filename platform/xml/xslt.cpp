#include "platform/xml/xslt.h"

#include "platform/xml/bounds.h"
#include "platform/xml/libxml.h"

#include <cstdarg>
#include <cstdio>
#include <libxslt/imports.h>
#include <libxslt/security.h>
#include <libxslt/transform.h>
#include <libxslt/xsltInternals.h>
#include <libxslt/xsltutils.h>

namespace platform {
namespace {

xsltSecurityPrefs* forbidEverything() {
    static xsltSecurityPrefs* const preferences = [] {
        xsltSecurityPrefs* all = xsltNewSecurityPrefs();
        for (const auto option :
             {XSLT_SECPREF_READ_FILE, XSLT_SECPREF_WRITE_FILE, XSLT_SECPREF_CREATE_DIRECTORY,
              XSLT_SECPREF_READ_NETWORK, XSLT_SECPREF_WRITE_NETWORK})
            xsltSetSecurityPrefs(all, option, xsltSecurityForbid);
        return all;
    }();
    return preferences;
}

/// Messages come in pieces.
void collect(void* context, const char* format, ...) {
    char text[512];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    if (context)
        static_cast<std::string*>(context)->append(text);
}

/// Null when it fails.
XmlDocument apply(xsltStylesheet* sheet, XmlDocument source, std::string& messages) {
    const std::unique_ptr<xsltTransformContext, decltype(&xsltFreeTransformContext)> context(
        xsltNewTransformContext(sheet, source.get()), xsltFreeTransformContext);
    if (!context)
        return {};
    xsltSetTransformErrorFunc(context.get(), &messages, collect);
    xsltSetCtxtSecurityPrefs(forbidEverything(), context.get());
    const XmlBounds bounds(XmlBounds::kDocument, [&] { context->state = XSLT_STATE_STOPPED; });
    XmlDocument result(
        xsltApplyStylesheetUser(sheet, source.get(), nullptr, nullptr, nullptr, context.get()));
    if (bounds.fault())
        messages = bounds.fault();
    if (bounds.fault() || context->state != XSLT_STATE_OK)
        result.reset();
    return result;
}

/// Piece by piece, as escaping can make a text five times as long.
std::optional<std::string> write(xsltStylesheet* sheet, xmlDoc* result, std::string& messages) {
    struct Output {
        XmlBounds bounds{XmlBounds::kDocument};
        std::string bytes;
    } output;
    output.bytes.reserve(XmlBounds::kLongestText); // costs only as far as it is filled
    const auto take = [](void* context, const char* piece, int size) {
        auto& [bounds, bytes] = *static_cast<Output*>(context);
        if (bytes.size() + size_t(size) > XmlBounds::kLongestText)
            bounds.refuse("the result is too long");
        if (bounds.allows())
            bytes.append(piece, size_t(size));
        return size; // a failure would be printed
    };
    const xmlChar* encoding = nullptr;
    XSLT_GET_IMPORT_PTR(encoding, sheet, encoding)
    xmlOutputBuffer* buffer = xmlOutputBufferCreateIO(
        take, nullptr, &output, encoding ? xmlFindCharEncodingHandler(asChars(encoding)) : nullptr);
    const bool isWritten = xsltSaveResultTo(buffer, result, sheet) >= 0;
    const bool isClosed = xmlOutputBufferClose(buffer) >= 0;
    if (output.bounds.fault())
        messages = output.bounds.fault();
    if (!isWritten || !isClosed || output.bounds.fault())
        return {};
    return std::move(output.bytes);
}

} // namespace

bool StyleSheet::load(std::string_view bytes, std::string* error) {
    sheet_.reset();
    XmlDocument document = readXml(bytes, error);
    if (!document)
        return false;
    static const bool isSilent = (xsltSetGenericErrorFunc(nullptr, collect), true);
    (void)isSilent;
    xmlSetGenericErrorFunc(nullptr, collect); // each thread has its own
    xsltStylesheet* sheet = xsltParseStylesheetDoc(document.get());
    if (!sheet) {
        if (error)
            *error = "no style sheet";
        return false;
    }
    (void)document.release(); // belongs to the sheet now
    sheet_ = std::shared_ptr<void>(
        sheet, [](void* old) { xsltFreeStylesheet(static_cast<xsltStylesheet*>(old)); });
    if (sheet->errors == 0)
        return true;
    sheet_.reset();
    if (error)
        *error = "the style sheet has errors";
    return false;
}

std::optional<std::string> StyleSheet::transform(std::string_view source, std::string* error,
                                                 const std::string& otherEncoding) const {
    if (!isLoaded())
        return {};
    XmlDocument document = readXml(source, error, otherEncoding);
    if (!document)
        return {};
    auto* sheet = static_cast<xsltStylesheet*>(sheet_.get());
    std::string messages;
    const XmlDocument result = apply(sheet, std::move(document), messages);
    std::optional<std::string> bytes = result ? write(sheet, result.get(), messages) : std::nullopt;
    if (!bytes && error)
        *error = messages;
    return bytes;
}

} // namespace platform
