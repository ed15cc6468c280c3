#pragma once

#include "platform/text/datetime.h"

#include <optional>
#include <string_view>

namespace qzfeed {

/// A time as feeds write it, in UTC: ISO 8601 ("2024-03-09T17:05:00+09:00") or RFC 822
/// ("Sat, 09 Mar 2024 17:05:00 +0900"). Without a zone it is UTC already. None for anything else.
std::optional<platform::FileTime> parseFeedDate(std::string_view text);

} // namespace qzfeed
