#pragma once
// Conversion between UTF-8 and code page 932. The speech chain knows characters up to lead byte
// 0xEE, so the 388 extension characters that also exist at leads 0xFA to 0xFC (髙, 﨑) get their
// codes there (髙 is 0xEEE0). Everything that hands text to the chain converts here.

#include <string>
#include <string_view>

namespace speech {

/// Characters that the code page lacks become "〓"; `lost` counts them.
std::string toCodePage932(std::string_view utf8, int* lost = nullptr);
std::string fromCodePage932(std::string_view text);

} // namespace speech
