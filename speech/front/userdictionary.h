#pragma once

#include <string>

struct UD_CONTEXT;

namespace speech {

/// The user's words for the native voices. Each object loads them afresh; texts are UTF-8, results
/// those of the speech front.
class UserDictionary {
public:
    /// Replaces a dictionary that the engine cannot make sense of by one with the words that can
    /// still be read, and keeps it as "usr.dic.damaged" unless a larger one is kept already. False
    /// when nothing was mended.
    static bool replaceDamaged(const std::string& folder);

    /// `folder` ends in a separator.
    explicit UserDictionary(const std::string& folder);
    ~UserDictionary();
    UserDictionary(const UserDictionary&) = delete;
    UserDictionary& operator=(const UserDictionary&) = delete;

    int count(int& count) const;
    int word(int index, std::string& word) const;
    int reading(int index, std::string& reading) const;
    int part(int index, std::string& part) const;
    int add(const std::string& word, const std::string& reading, int part);
    int remove(int index);

private:
    int entryAt(int index, int& number) const;
    int save();

    std::string file_;
    UD_CONTEXT* context_; // null when the dictionary cannot be loaded
};

} // namespace speech
