#pragma once
// Growable arrays. They own what they hold, so shrinking and clearing destroy it.

#include "base/wstring.h"

#include <cstdint>
#include <vector>

template <class T>
using ARRAY = std::vector<T>;
template <class T>
using OWNED_ARRAY = ARRAY<T>;
/// A copy is independent: no caller counts on two holders seeing one list.
template <class T>
using SHAREDARRAY = ARRAY<T>;

using VALUEARRAY = ARRAY<int32_t>;
using FIXARRAY = VALUEARRAY;
using SHAREDVALUEARRAY = VALUEARRAY;
using INT_LIST = VALUEARRAY;
using STRINGLIST = ARRAY<WSTRING>;
