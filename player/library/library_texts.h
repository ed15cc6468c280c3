#pragma once

#include "base/program.h"

constexpr int kTextFirstFeedCategory = 300600;
constexpr int kTextAfterFeedDate = 300605;
constexpr int kTextDefaultOwnerName = 302200;

inline WSTRING libraryText(int id) {
    return WSTRING::ConstructFromResource(GetLanguageModule(), id);
}
