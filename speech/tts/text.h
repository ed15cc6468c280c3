#pragma once
// Small text routines of the engine. All texts are code page 932 bytes.

#include "speech/dict/sjis.h"

#include <string>
#include <string_view>

namespace tts {

/// Two columns of a constant table.
struct TextPair {
    const char* from;
    const char* to;
};

/// Bytes of the character at `at`, never beyond the end of the text; 0 at the end.
size_t characterAt(std::string_view text, size_t at);

/// Where the last character of the text begins.
size_t lastCharacter(std::string_view text);

/// The character `back` places before the end (0 is the last), empty when there is none.
std::string_view characterFromEnd(std::string_view text, size_t back);

/// 0 when the text matches. '*' stands for anything; '?', after the last '*', for one character.
int MatchPattern(std::string_view text, std::string_view pattern);

inline bool matches(std::string_view text, std::string_view pattern) {
    return MatchPattern(text, pattern) == 0;
}

inline bool isHiragana(uint16_t code) {
    return code >= 0x829F && code <= 0x82F1;
}
inline bool isKatakana(uint16_t code) {
    return code >= 0x8340 && code <= 0x8396 && code != 0x837F;
}

/// Lead and trail byte of the character at `at` as one number.
uint16_t codeAt(std::string_view text, size_t at);

void replaceEnd(std::string& text, size_t cut, std::string_view with);

} // namespace tts
