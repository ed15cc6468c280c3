#pragma once
// What is heard of a text, as compared with the reference list.

#include <string>
#include <vector>

namespace reference {

/// Moras of a text and those behind which the pitch falls. Whispered vowels, the nasal g and an
/// accent that nobody hears at the end of a phrase make no difference.
struct Heard {
    std::vector<std::string> moras;
    std::vector<size_t> falls;

    bool operator==(const Heard&) const = default;
};

Heard hearSymbols(const std::string& symbols);

/// The notation of reference.txt, in code page 932: katakana, ' behind the accent, a blank between
/// phrases.
Heard hearNotation(const std::string& notation);

/// The notation of what was heard, in mora symbols.
std::string describe(const Heard& heard);

struct Line {
    std::string text;                  // UTF-8
    std::vector<std::string> expected; // one or more usual ways to speak it
    bool unseen = false;               // never looked at while rules and dictionaries are tuned
};

std::vector<Line> readList(const std::string& path);

enum class Match { None, Reading, All };

/// How much of what was heard is as one of the usual ways.
Match compare(const Heard& heard, const Line& line);

} // namespace reference
