#pragma once
// What lists and pages from the net name.

#include "base/wstring.h"

#include <string_view>

namespace qzasxparse {

/// Without blanks, tabs and line breaks at either end.
std::u16string_view trimmed(std::u16string_view text);

/// Begins with a scheme of two or more letters and "://".
bool isUrl(std::u16string_view text);
/// http, https, mms or rtsp: all that a server may have this program open.
bool isStreamAddress(std::u16string_view text);

/// What `reference` means on the document at `address`. An absolute one comes back as it is; empty
/// when it means nothing, or is of absurd length.
WSTRING resolveReference(const WSTRING& address, std::u16string_view reference);
/// The same with `base` taken as a folder, whether or not it ends in "/".
WSTRING CombineUrl(const WSTRING& base, std::u16string_view reference);
/// Without login and port.
std::u16string_view hostOf(std::u16string_view address);
/// The folder of a document, without query and last separator.
WSTRING baseFolderOf(std::u16string_view address);

} // namespace qzasxparse
