#pragma once

#include <vector>

/// One channel of sound, nominally from -1 to 1.
using FLOAT_BUFFER = std::vector<float>;
