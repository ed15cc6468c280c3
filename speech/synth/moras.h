#pragma once

#include <string_view>

namespace synth {

/// One consonant and the vowels that follow it. Capital vowels are whispered.
struct MoraRow {
    char consonant;
    std::string_view vowels;
};

/// Every mora that texts and songs are written in, but for the vowels "aa" to "oo", the nasal "xx"
/// and the held consonant "QQ". K, G, N and so on are ky, gy, ny; S is sh, c ch, T ts, J and j are
/// the j of "ja" and "ji", F and f the f of "fa" and "fu", L the ty of "tyu", v the g of a nasal
/// "ga" and V its gy.
inline constexpr MoraRow kMoraRows[] = {
    {'k', "aiueoAIUO"}, {'g', "aiueo"},   {'s', "aiueoIU"}, {'z', "aiueo"}, {'t', "aiueoIU"},
    {'d', "aiueo"},     {'n', "aiueo"},   {'h', "aiueoI"},  {'b', "aiueo"}, {'p', "aiueoIU"},
    {'m', "aiueo"},     {'y', "aueo"},    {'r', "aiueo"},   {'w', "aiueo"}, {'S', "aiueoIU"},
    {'c', "aiueoIU"},   {'T', "aiueoIU"}, {'j', "i"},       {'J', "aueo"},  {'F', "aieo"},
    {'f', "uIU"},       {'v', "aiueo"},   {'K', "aueo"},    {'G', "aueo"},  {'N', "aueo"},
    {'H', "aueo"},      {'B', "auo"},     {'P', "aueo"},    {'M', "aueo"},  {'R', "aueo"},
    {'V', "aueo"},      {'D', "u"},       {'L', "u"},
};

constexpr bool isVowel(char c) {
    return std::string_view("aiueo").find(c) != std::string_view::npos;
}
constexpr bool isWhisperedVowel(char c) {
    return std::string_view("AIUEO").find(c) != std::string_view::npos;
}

/// True for the moras that every voice must have.
constexpr bool isKnownMora(char first, char second) {
    if (first == second)
        return isVowel(first) || first == 'x' || first == 'Q';
    for (const MoraRow& row : kMoraRows)
        if (row.consonant == first)
            return row.vowels.find(second) != std::string_view::npos;
    return false;
}

} // namespace synth
