// veltkjx.def, the analyser's settings, and the tables that start out empty.

#include "speech/compilers/smallfiles.h"
#include "speech/compilers/dictionaryimage.h"
#include "speech/dict/codepage.h"
#include "speech/dict/layout.h"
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
    image.addSection(layout::expansions::kRows, "");
    image.addSection(layout::expansions::kCodes, "");
    image.save(path);
}

void writeEmptyConnectionRules(const std::string& path) {
    DictionaryImage image("VELT KJX2 CONNECT DIC");
    for (const size_t table : {layout::connections::kRules, layout::connections::kConditions,
                               layout::connections::kSurfaces, layout::connections::kReadings})
        image.addSection(table, "");
    image.save(path);
}

} // namespace speech
