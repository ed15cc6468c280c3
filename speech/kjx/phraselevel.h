#pragma once

#include "speech/kjx/context.h"

namespace kjx {

/// Ranks the best ways through the phrase graph, with the words of every phrase, and keeps the
/// first as the target's result.
void rankPhrases(KJX_CONTEXT& ctx, KJX_TARGET& target);

/// The best way through both graphs, without that ranking, for the getters by number.
void buildOutput(KJX_CONTEXT& ctx, const KJX_TARGET& target);

} // namespace kjx
