#pragma once
// The free dictionary that words, readings, accents and connection costs come from: a compiled
// lexicon (a double array over the surfaces, tokens, feature texts), the names of its word classes
// and the cost of each pair of them.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace speech {

/// A word of the free dictionary, all UTF-8. Fields of its feature text by position.
struct FreeWord {
    enum Field { kForm = 5, kBasicForm, kReading, kPronunciation, kAccent, kJoining };

    std::string_view surface;
    int context;
    int cost;
    std::vector<std::string> fields;
};

class FreeLexicon {
public:
    /// Reads the folder of the dictionary. Throws TableError for anything but the known format.
    explicit FreeLexicon(const std::string& folder);

    /// Without a lexicon every word class costs the same; for small dictionaries of tests.
    FreeLexicon() = default;

    /// The number of a word class by its name, whose trailing ",*" may be left out; 0 without a
    /// lexicon, -1 for a name that it does not know.
    int context(std::string_view name) const;
    /// All word classes whose name starts with the text.
    std::vector<int> contextsLike(std::string_view start) const;

    /// What it costs that a word of class `right` follows one of class `left`.
    int connection(int left, int right) const {
        return contexts_.empty() ? 0 : costs_[size_t(right) * contexts_.size() + size_t(left)];
    }

    void forEachWord(const std::function<void(const FreeWord&)>& visit) const;

private:
    std::vector<std::string> contexts_;
    std::unordered_map<std::string, int> numbers_;
    std::vector<int16_t> costs_;
    std::string lexicon_; // the whole file
    std::string_view nodes_, tokens_, features_;
};

} // namespace speech
