// veltkjx.def, the analyser's settings, and the tables that start out empty.

#include "speech/compilers/smallfiles.h"
#include "speech/compilers/dictionaryimage.h"
#include "speech/dict/codepage.h"
#include "speech/dict/masks.h"

namespace speech {

void writeSettings(const std::string& source, const std::string& path) {
    std::string text;
    for (const TableRow& row : readTable(source, 2))
        text += toCodePage932(row.fields[0] + ' ' + row.fields[1]) + "\r\n";
    applyMask(text.data(), text.size(), kAnalyserMask);
    writeFile(path, text);
}

void writeEmptyExpansions(const std::string& path) {
    DictionaryImage image("VELT KJX2 EXPAND DIC");
    image.addSection(128, "");
    image.addSection(136, "");
    image.save(path);
}

void writeEmptyConnectionRules(const std::string& path) {
    DictionaryImage image("VELT KJX2 CONNECT DIC");
    for (const size_t table : {128, 136, 144, 148})
        image.addSection(table, "");
    image.save(path);
}

} // namespace speech
