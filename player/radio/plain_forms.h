#pragma once

#include "player/radio/asxparse.h"

#include <optional>

namespace qzasxparse {

/// The one entry of a playlist without markup: "ASF" and an address; a "[Reference]" section with
/// an optional "[Description]"; or an address alone, as an ".m3u" holds it. References are taken
/// as they are written.
std::optional<AsxEntry> readPlainForm(std::u16string_view text);

} // namespace qzasxparse
