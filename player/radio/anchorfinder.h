#pragma once

#include "base/array.h"

#include <string_view>

namespace qzasxparse {

/// The targets of a page's anchors, absolute and in the page's order, also those that occur twice.
/// Nothing is fetched or run.
STRINGLIST FindAnchors(std::string_view html, const WSTRING& pageUrl);

} // namespace qzasxparse
