#include "platform/xml/xslt.h"

#include "platform/xml/libxml.h"

#include <cstdarg>
#include <cstdio>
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

std::optional<std::string> StyleSheet::transform(std::string_view source,
                                                 std::string* error) const {
    if (!isLoaded())
        return {};
    const XmlDocument document = readXml(source, error);
    if (!document)
        return {};
    auto* sheet = static_cast<xsltStylesheet*>(sheet_.get());
    const std::unique_ptr<xsltTransformContext, decltype(&xsltFreeTransformContext)> context(
        xsltNewTransformContext(sheet, document.get()), xsltFreeTransformContext);
    std::string messages;
    xsltSetTransformErrorFunc(context.get(), &messages, collect);
    xsltSetCtxtSecurityPrefs(forbidEverything(), context.get());
    const XmlDocument result(
        xsltApplyStylesheetUser(sheet, document.get(), nullptr, nullptr, nullptr, context.get()));
    xmlChar* text = nullptr;
    int length = 0;
    if (!result || context->state != XSLT_STATE_OK ||
        xsltSaveResultToString(&text, &length, result.get(), sheet) != 0) {
        if (error)
            *error = messages;
        return {};
    }
    std::string bytes(reinterpret_cast<const char*>(text), size_t(length));
    xmlFree(text);
    return bytes;
}

} // namespace platform
