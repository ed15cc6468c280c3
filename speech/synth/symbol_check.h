#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace synth {

struct SymbolFault {
    int16_t code = 0;    // what the synthesizer would return; 0 when all is well
    std::string where;   // the block that it refuses, cut to a readable length
    std::string unknown; // moras that no voice has, separated by blanks; they are silent, no fault

    explicit operator bool() const { return code != 0; }
};

/// Reads a symbol string as the synthesizer does, without a voice. Tests of everything that writes
/// such strings run it over their results.
SymbolFault checkSymbolString(std::string_view text);

} // namespace synth
