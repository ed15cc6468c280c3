// attr.dic: the symbols that names of parts of speech are made of, and the dependency classes.
// pos.dic: the parts of speech themselves.

#include "speech/compilers/dictionaryimage.h"
#include "speech/compilers/dictionarywriter.h"
#include "speech/dict/codepage.h"
#include "speech/dict/layout.h"
#include "speech/dict/masks.h"

#include <algorithm>

namespace speech {
namespace {

constexpr const char* kColumnNames[] = {"品詞大分類", "品詞中分類", "品詞小分類", "単語属性",
                                        "活用形",     "活用型",     "接続"};
constexpr size_t kColumns = std::size(kColumnNames);

struct Attribute {
    std::string name;
    std::vector<std::string> values;

    size_t valueOf(const std::string& symbol) const {
        return size_t(std::ranges::find(values, symbol) - values.begin());
    }
};

/// One attribute a column of the names, in the order in which their values occur.
std::vector<Attribute> columns(const Grammar& grammar) {
    std::vector<Attribute> result;
    for (const char* name : kColumnNames)
        result.push_back({name, {""}});
    for (const PartOfSpeech& part : grammar.parts()) {
        const std::vector<std::string> fields = split(part.name, ':');
        for (size_t i = 0; i < kColumns; ++i)
            if (result[i].valueOf(fields[i]) == result[i].values.size())
                result[i].values.push_back(fields[i]);
    }
    return result;
}

std::vector<std::string> namesOf(const std::vector<DependencyClass>& classes) {
    std::vector<std::string> names;
    for (const DependencyClass& dependency : classes)
        names.push_back(dependency.name);
    return names;
}

/// Appends a text to a pool and its offset there to a table.
void addText(std::string& table, std::string& pool, const std::string& utf8) {
    appendBe(table, uint32_t(pool.size()), 4);
    pool += toCodePage932(utf8);
    pool += '\0';
}

} // namespace

void writeAttributes(const Grammar& grammar, const std::string& path) {
    std::vector<Attribute> attributes = columns(grammar);
    attributes.insert(attributes.begin(),
                      {"POS属性", {std::begin(kColumnNames), std::end(kColumnNames)}});
    attributes.push_back({"文節受け属性", namesOf(grammar.receiving())});
    attributes.push_back({"文節係り属性", namesOf(grammar.modifying())});

    std::string table, values, names, symbols;
    uint32_t valueCount = 0;
    for (const Attribute& attribute : attributes) {
        addText(table, names, attribute.name);
        appendBe(table, 0, 4); // type, of no meaning to anybody
        appendBe(table, valueCount, 4);
        appendBe(table, uint32_t(attribute.values.size()), 4);
        valueCount += uint32_t(attribute.values.size());
        for (const std::string& value : attribute.values)
            addText(values, symbols, value);
    }

    DictionaryImage image("VELT KJX2 ATTR DIC");
    image.addSection(layout::attributes::kTable, table);
    image.setWord(layout::attributes::kCount, uint32_t(attributes.size()));
    image.addSection(layout::attributes::kValues, values);
    image.setWord(layout::attributes::kValueCount, valueCount);
    image.addSection(layout::attributes::kNames, names);
    image.setWord(layout::attributes::kNamesSize, uint32_t(names.size()));
    image.addSection(layout::attributes::kSymbols, symbols);
    image.setWord(layout::attributes::kSymbolsSize, uint32_t(symbols.size()));
    image.setWord(layout::attributes::kIsMasked, 1);
    applyMask(image.body(), image.bodySize(), kWordAttributeMask);
    image.save(path);
}

void writePartsOfSpeech(const Grammar& grammar, const Costs& costs, const std::string& path) {
    const std::vector<Attribute> attributes = columns(grammar);
    std::string entries;
    for (size_t code = 0; code < grammar.parts().size(); ++code) {
        const PartOfSpeech& part = grammar.parts()[code];
        const std::vector<std::string> fields = split(part.name, ':');
        for (size_t i = 0; i < kColumns; ++i)
            appendBe(entries, uint32_t(attributes[i].valueOf(fields[i])), 2);
        appendBe(entries, uint32_t(costs.ofPos(int(code))), 2);
        // The first word of a phrase decides what the phrase before sees, the last word what the
        // next one sees. The grammar says so itself where a word stands elsewhere.
        appendBe(entries, 0, 2);
        appendBe(entries, uint32_t(part.modifying), 2);
        appendBe(entries, uint32_t(code), 2);
    }

    DictionaryImage image("VELT KJX2 POS DIC");
    image.addSection(layout::parts::kEntries, entries);
    image.setWord(layout::parts::kColumnCount, kColumns);
    image.setWord(layout::parts::kCount, uint32_t(grammar.parts().size()));
    image.setWord(layout::parts::kIsMasked, 1);
    applyMask(image.body(), image.bodySize(), kWordAttributeMask);
    image.save(path);
}

} // namespace speech
