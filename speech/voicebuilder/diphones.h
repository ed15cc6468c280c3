#pragma once

#include <map>
#include <string>
#include <vector>

namespace voicebuilder {

/// The recorded step from the middle of one sound to the middle of the next.
struct Diphone {
    std::vector<double> samples; // full scale is 32768
    std::vector<int> marks;      // one a pitch period; at even steps where there is no pitch
    size_t boundary;             // index of the mark where the second sound begins
};

/// The diphones of a free Festival voice, at the synthesizer's sample rate.
class DiphoneVoice {
public:
    /// Throws std::runtime_error when the file is missing or is something else, and so do the
    /// others.
    explicit DiphoneVoice(const std::string& groupFile);

    /// Null when the voice does not have it.
    const Diphone* find(const std::string& from, const std::string& to) const;
    /// All names, as "a-k".
    std::vector<std::string> names() const;
    const Diphone* find(const std::string& name) const;

private:
    struct Entry {
        size_t track, sound, boundary; // places in the file, and a mark
    };

    std::string image_;
    std::map<std::string, Entry> entries_;
    mutable std::map<std::string, Diphone> decoded_;
};

} // namespace voicebuilder
