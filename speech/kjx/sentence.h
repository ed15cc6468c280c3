#pragma once

#include "speech/kjx/context.h"

namespace kjx {

/// Bytes of the first sentence of `text`. A text without an end of sentence is cut at the best
/// place within the longest sentence of the configuration.
size_t cutSentence(const KJX_CONTEXT& ctx, std::string_view text);

} // namespace kjx
