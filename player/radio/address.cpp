#include "player/radio/address.h"

#include "platform/net/http.h"
#include "platform/text/unicode.h"

namespace qzasxparse {
namespace {

constexpr std::u16string_view kAfterScheme = u"://";
/// Each of thousands of references can repeat its base.
constexpr size_t kLongestAddress = 4096;

bool isLetter(char16_t c) {
    return (c | 0x20) >= u'a' && (c | 0x20) <= u'z';
}

/// Empty when there is none.
std::u16string_view schemeOf(std::u16string_view text) {
    const size_t length = size_t(std::ranges::find_if_not(text, isLetter) - text.begin());
    if (length < 2 || !text.substr(length).starts_with(kAfterScheme))
        return {};
    return text.substr(0, length);
}

/// Such as "live/jazz.mp3": it leads nowhere but down, and needs no escaping.
bool isPlainPath(std::u16string_view path) {
    const auto isPlain = [](char16_t c) {
        return isLetter(c) || (c >= u'-' && c <= u'9') || c == u'_';
    };
    return !path.empty() && path[0] != u'/' && path[0] != u'.' && path.find(u"/.") == path.npos &&
           std::ranges::all_of(path, isPlain);
}

} // namespace

std::u16string_view trimmed(std::u16string_view text) {
    constexpr std::u16string_view kBlanks = u" \t\r\n";
    const size_t first = text.find_first_not_of(kBlanks);
    if (first == text.npos)
        return {};
    return text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

bool isUrl(std::u16string_view text) {
    return !schemeOf(text).empty();
}

bool isStreamAddress(std::u16string_view text) {
    constexpr std::u16string_view kSchemes[] = {u"http", u"https", u"mms", u"rtsp"};
    return std::ranges::any_of(kSchemes, [scheme = schemeOf(text)](std::u16string_view each) {
        return platform::equalsNoCase(scheme, each);
    });
}

WSTRING resolveReference(const WSTRING& address, std::u16string_view reference) {
    reference = trimmed(reference);
    const bool standsAlone = reference.empty() || isUrl(reference) || address.IsEmpty();
    if (reference.size() + (standsAlone ? 0 : address.view().size()) > kLongestAddress)
        return {};
    if (standsAlone)
        return reference;
    return platform::toWide(
        platform::combineAddress(platform::toUtf8(address.view()), platform::toUtf8(reference)));
}

WSTRING CombineUrl(const WSTRING& base, std::u16string_view reference) {
    if (base.view().size() + reference.size() > kLongestAddress)
        return resolveReference(base, reference); // only an absolute one is left
    const bool isClosed = base.IsEmpty() || base.view().ends_with(u'/');
    const WSTRING folder = isClosed ? base : base.Concat(u"/");
    // Most references are such, and combining costs as much as reading the whole entry.
    if (isPlainPath(reference) && folder.view().find_first_of(u"?#") == reference.npos)
        return folder.Concat(WSTRING(reference));
    return resolveReference(folder, reference);
}

std::u16string_view hostOf(std::u16string_view address) {
    address.remove_prefix(isUrl(address) ? schemeOf(address).size() + kAfterScheme.size() : 0);
    address = address.substr(0, address.find_first_of(u"/?#"));
    address.remove_prefix(address.rfind(u'@') + 1); // none gives npos
    const size_t colon = address.rfind(u':');
    const bool isPort = colon != address.npos && address.find(u']', colon) == address.npos;
    return isPort ? address.substr(0, colon) : address;
}

WSTRING baseFolderOf(std::u16string_view address) {
    address = address.substr(0, address.find_first_of(u"?#"));
    const size_t host = isUrl(address) ? schemeOf(address).size() + kAfterScheme.size() : 0;
    size_t separator = address.rfind(u'/');
    if (separator == address.npos)
        separator = address.rfind(u'\\');
    return separator < host ? address : address.substr(0, separator);
}

} // namespace qzasxparse
