#include "speech/compilers/tables.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace speech {

std::vector<TableRow> readTable(const std::string& path, size_t fields) {
    std::ifstream in(path);
    if (!in)
        throw TableError(path + ": cannot be read");
    std::vector<TableRow> rows;
    std::string line;
    for (int number = 1; std::getline(in, line); ++number) {
        if (line.starts_with('#'))
            continue;
        TableRow row{path + ':' + std::to_string(number), {}};
        std::istringstream words(line);
        for (std::string word; words >> word;)
            row.fields.push_back(word);
        if (row.fields.empty())
            continue;
        if (row.fields.size() < fields)
            row.refuse(std::to_string(fields) + " fields expected");
        rows.push_back(std::move(row));
    }
    return rows;
}

std::vector<std::string> split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (size_t at = 0;;) {
        const size_t end = text.find(separator, at);
        parts.emplace_back(text.substr(at, end - at));
        if (end == std::string_view::npos)
            return parts;
        at = end + 1;
    }
}

void writeFile(const std::string& path, const std::string& content) {
    std::ofstream out(path, std::ios::binary | std::ios::trunc);
    if (!out.write(content.data(), std::streamsize(content.size())).flush())
        throw TableError(path + ": cannot be written");
}

int countCharacters(std::string_view text) {
    return int(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}

} // namespace speech
