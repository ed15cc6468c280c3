#pragma once
// Where things stand in the header of a file of accent rules, for its writer and its reader.

#include <cstddef>

namespace tts {

constexpr size_t kVersionAt = 90, kRulesAt = 128, kCodeAt = 132, kListIndexAt = 136, kListsAt = 140,
                 kListsEndAt = 144, kGroupsAt = 148, kFiltersAt = 468, kPhraseIndexAt = 472,
                 kHighestLevelAt = 476;

} // namespace tts
