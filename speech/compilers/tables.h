#pragma once
// The sources of the dictionaries are plain UTF-8 tables: one record a line, fields separated by
// blanks, "#" for comments.

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace speech {

struct TableError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct TableRow {
    std::string place; // file and line, for messages
    std::vector<std::string> fields;

    [[noreturn]] void refuse(const std::string& reason) const {
        throw TableError(place + ": " + reason);
    }
};

/// Rows with at least `fields` fields; throws for a shorter one or an unreadable file.
std::vector<TableRow> readTable(const std::string& path, size_t fields);

std::vector<std::string> split(std::string_view text, char separator);

/// Throws when the file cannot be written whole.
void writeFile(const std::string& path, const std::string& content);

/// Characters of a UTF-8 text.
int countCharacters(std::string_view text);

} // namespace speech
