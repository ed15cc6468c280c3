#pragma once

#include <string>
#include <vector>

namespace speech {

/// Dictionaries and voices lie in "VELTTTS" below the current folder, or else below the program's.
/// The user's own dictionary has to be writable and yet lie among the shipped ones, so the user's
/// folder has links to those.
class EngineFolder {
public:
    EngineFolder();

    /// Absolute, with a separator at its end; empty when it cannot be made.
    const std::string& dictionaries() const { return dictionaries_; }
    /// Paths of all voice files, by name.
    std::vector<std::string> voices() const;

private:
    std::string folder_, dictionaries_;
};

} // namespace speech
