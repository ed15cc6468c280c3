#pragma once
#include "speech/compilers/freelexicon.h"

#include <string>
#include <unordered_map>

namespace speech {

/// Nouns of the free dictionary that are spelled like a form of a usual verb or adjective, but read
/// otherwise, and would take its place: 食べに for 食紅, 重そう for 重曹, 書き (がき) as in 葉書き.
class MisleadingNouns {
public:
    explicit MisleadingNouns(const FreeLexicon& lexicon);

    bool contain(const std::string& surface, const std::string& reading) const;

private:
    struct Form {
        std::string reading, basicForm;
    };

    std::unordered_multimap<std::string, Form> forms_; // by surface
    std::unordered_map<std::string, int> costs_;       // of the cheapest form, by basic form
};

} // namespace speech
