#pragma once

#include "speech/kjx/graph.h"

namespace kjx {

/// Finds the phrases of the sentence and joins them to a graph from its head to its end. Where no
/// phrase fits, a phrase without words bridges the gap, and the target lists the stretch as
/// unresolved. False, with an error code, when the cells are full.
bool buildPhraseGraph(KJX_CONTEXT& ctx, KJX_TARGET& target, const AnalysisOptions& options);

} // namespace kjx
