#include "speech/compilers/counters.h"

#include "speech/compilers/tables.h"

#include <charconv>
#include <map>

namespace speech {
namespace {

int number(const TableRow& row, size_t field) {
    const std::string& text = row.fields[field];
    int value = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), value).ptr !=
        text.data() + text.size())
        row.refuse(text + " is no number");
    return value;
}

} // namespace

void addCounterAccents(const std::string& path, const Grammar& grammar, std::vector<Word>& words) {
    const int counter = grammar.code("接尾辞:名詞生成助数詞::数接続:::");
    std::map<std::string, std::pair<int, int>> accents;
    for (const TableRow& row : readTable(path, 3))
        accents[row.fields[0]] = {number(row, 1), number(row, 2)};
    for (Word& word : words) {
        if (word.pos != counter)
            continue;
        if (const auto known = accents.find(word.surface); known != accents.end())
            std::tie(word.counter, word.nativeNumbers) = known->second;
    }
}

} // namespace speech
