#pragma once

#include <optional>
#include <string>
#include <vector>

namespace speech {

enum class Language { Japanese = 1041, English = 1033 };

/// Words that the installed voices read otherwise than they would: a small file of the user's. It
/// is read for each use, since other objects and programs may add to it.
class WordList {
public:
    struct Word {
        std::string text, reading;
        Language language;
        int part; // 0 to 4
    };

    explicit WordList(std::string path) : path_(std::move(path)) {}

    std::vector<Word> of(Language language) const;
    /// False when the file cannot be written; the list is as before then.
    bool add(const Word& word) const;
    /// By the position among the words of the language.
    bool remove(Language language, int index) const;

    /// The text with each word replaced by its reading. English words only where they stand alone.
    std::string replaceIn(std::string text, Language language) const;

private:
    /// None when there is a file that cannot be read just now.
    std::optional<std::vector<Word>> load() const;
    bool save(const std::vector<Word>& words) const;

    std::string path_;
};

} // namespace speech
