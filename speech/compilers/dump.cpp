// Dictionary files as text: one record a line, numbers where another file has the names.

#include "speech/compilers/dictionarywriter.h"
#include "speech/compilers/tables.h"
#include "speech/dict/codepage.h"
#include "speech/dict/dictionaryfile.h"
#include "speech/dict/kanacodes.h"
#include "speech/dict/layout.h"
#include "speech/dict/masks.h"
#include "speech/dict/sjis.h"
#include "speech/dict/wordattr.h"

#include <filesystem>
#include <sstream>

namespace speech {
namespace {

/// attr.dic and pos.dic are read by the library that everybody reads them with.
class WordAttributes {
public:
    explicit WordAttributes(const std::string& folder) {
        if (!KjxAdLoad((folder + "/attr.dic").c_str(), &attributes, &attributeBody_, nullptr, 0))
            throw TableError(folder + "/attr.dic: cannot be read");
        KjxPdLoad((folder + "/pos.dic").c_str(), attributes, &parts, &partBody_, nullptr, 0);
    }
    WordAttributes(const WordAttributes&) = delete;
    WordAttributes& operator=(const WordAttributes&) = delete;
    ~WordAttributes() {
        KjxPdUnload(parts, partBody_);
        KjxAdUnload(attributes, attributeBody_);
    }

    KJX_ATTR_DIC* attributes = nullptr;
    KJX_POS_DIC* parts = nullptr;

private:
    void* attributeBody_ = nullptr;
    void* partBody_ = nullptr;
};

void dumpAttributes(const std::string& folder, std::ostream& out) {
    const WordAttributes files(folder);
    for (int i = 0; i < KjxAdGetAttrNum(files.attributes); ++i) {
        out << fromCodePage932(KjxAdGetAttrName(files.attributes, i)) << ':';
        for (int value = 0; value < KjxAdGetAttrValNum(files.attributes, i); ++value)
            out << ' ' << fromCodePage932(KjxAdGetAttrValSym(files.attributes, i, value));
        out << '\n';
    }
}

void dumpPartsOfSpeech(const std::string& folder, std::ostream& out) {
    const WordAttributes files(folder);
    if (!files.parts)
        throw TableError(folder + "/pos.dic: cannot be read");
    for (int code = 0; code < KjxPdGetEntryNum(files.parts); ++code) {
        char name[512];
        KjxPdGetSym(files.parts, files.attributes, code, name, sizeof name);
        out << code << ' ' << fromCodePage932(name) << " cost " << KjxPdGetCost(files.parts, code)
            << " ends " << KjxPdGetDepK(files.parts, code) << '\n';
    }
}

/// A section that must lie inside the file.
const char* section(DictionaryFile& file, size_t headerByte, uint64_t count, uint64_t size) {
    const char* records = file.records(file.word(headerByte), count, size);
    if (!records)
        throw TableError("the file is damaged");
    return records;
}

void dumpConnections(DictionaryFile& file, std::ostream& out) {
    const uint32_t rows = file.word(layout::matrix::kRowCount),
                   rowBytes = file.word(layout::matrix::kRowBytes),
                   columns = file.word(layout::matrix::kColumnCount);
    const char* matrix = section(file, layout::matrix::kBits, rows, rowBytes);
    for (uint32_t from = 0; from < rows; ++from) {
        out << from << ':';
        for (uint32_t to = 0; to < columns && to / 8 < rowBytes; ++to)
            if (matrix[size_t(from) * rowBytes + to / 8] >> to % 8 & 1)
                out << ' ' << to;
        out << '\n';
    }
}

void dumpRules(DictionaryFile& file, std::ostream& out) {
    const uint32_t stateCount = file.word(layout::grammar::kStateCount),
                   stepCount = file.word(layout::grammar::kStepCount);
    const char* states = section(file, layout::grammar::kStates, stateCount, 8);
    const char* steps = section(file, layout::grammar::kSteps, stepCount, 4);
    const char* entries = section(file, layout::grammar::kEntries,
                                  file.word(layout::grammar::kEntryCount), layout::entry::kSize);
    const char* ends = section(file, layout::grammar::kEnds, stateCount, 1);
    for (uint32_t state = 0; state < stateCount; ++state) {
        out << "state " << state << (ends[state] ? " may end a phrase\n" : "\n");
        const uint32_t first = be32(states + 8 * state), count = be32(states + 8 * state + 4);
        for (uint32_t i = first; i < first + count && i < stepCount; ++i) {
            const uint32_t number = be16(steps + 4 * i + 2);
            if (number >= file.word(layout::grammar::kEntryCount))
                throw TableError("the file is damaged");
            const char* entry = entries + layout::entry::kSize * number;
            out << "  " << be16(steps + 4 * i) << " -> state "
                << be16(entry + layout::entry::kNextState) << " cost "
                << be16(entry + layout::entry::kCost) << '\n';
        }
    }
}

std::string kana(std::string_view codes) {
    std::string text;
    for (size_t at = 0; at < codes.size(); ++at) {
        if (isLeadByte(codes[at]) && at + 1 < codes.size())
            text += codes.substr(at++, 2);
        else
            text += kanaText(uint8_t(codes[at]));
    }
    return text;
}

void dumpWords(DictionaryFile& file, std::ostream& out) {
    const uint32_t count = file.word(layout::words::kCount);
    const char* offsets = section(file, layout::words::kOffsets, count, 3);
    std::string records(
        section(file, layout::words::kRecords, file.word(layout::words::kRecordsSize), 1),
        file.word(layout::words::kRecordsSize));
    std::string surfaces(
        section(file, layout::words::kSurfaces, file.word(layout::words::kSurfacesSize), 1),
        file.word(layout::words::kSurfacesSize));
    if (file.word(layout::words::kIsMasked)) {
        applyMask(records.data(), records.size(), kAnalyserMask);
        applyMask(surfaces.data(), surfaces.size(), kAnalyserMask);
    }
    const auto counted = [](const std::string& area, size_t& at) {
        const size_t size = uint8_t(area.at(at));
        const std::string content = area.substr(at + 1, size);
        at += 1 + size;
        return content;
    };
    for (uint32_t i = 0; i < count; ++i) {
        size_t at = be24(offsets + 3 * size_t(i));
        size_t surfaceAt = be24(&records.at(at));
        const std::string surface = counted(surfaces, surfaceAt);
        const int pos = be16(&records.at(at + layout::word::kPart)),
                  percent = uint8_t(records.at(at + layout::word::kPercent));
        const int present = uint8_t(records.at(at + layout::word::kFields));
        std::string fields[4];
        at += layout::word::kHeadSize;
        for (int field = 0; field < 4; ++field)
            if (present >> field & 1)
                fields[field] = counted(records, at);
        const std::string reading = fields[1].empty() ? surface : kana(fields[1]);
        out << fromCodePage932(surface) << ' ' << fromCodePage932(reading) << ' ' << pos << ' '
            << percent << "% " << (fields[2].empty() ? "-" : fields[2]) << ' '
            << (fields[3].empty() ? "-" : fields[3]) << '\n';
    }
}

void dumpPhraseClasses(DictionaryFile& file, std::ostream& out) {
    const uint32_t u = be16(file.header() + layout::classes::kReceivingCount),
                   k = be16(file.header() + layout::classes::kModifyingCount);
    const char* table = section(file, layout::classes::kTable, uint64_t(u) * k * u * k, 2);
    for (uint32_t last = 0; last < k; ++last) {
        out << last << ':';
        for (uint32_t next = 0; next < u; ++next)
            out << ' ' << be16(table + 2 * ((size_t(last) * u + next) * k));
        out << '\n';
    }
}

} // namespace

std::string dumpDictionary(const std::string& path) {
    std::ostringstream out;
    const std::string folder = std::filesystem::path(path).parent_path().string();
    auto file = DictionaryFile::read(path.c_str());
    const std::string_view type = file ? file->header() : "";
    if (type.starts_with("VELT KJX2 ATTR"))
        dumpAttributes(folder, out);
    else if (type.starts_with("VELT KJX2 POS"))
        dumpPartsOfSpeech(folder, out);
    else if (type.starts_with("VELT KJX2 MTX"))
        dumpConnections(*file, out);
    else if (type.starts_with("VELT KJX2 RULE"))
        dumpRules(*file, out);
    else if (type.starts_with("VELT KJX2 MORPH"))
        dumpWords(*file, out);
    else if (type.starts_with("VELT KJX2 PHRASE CLASS"))
        dumpPhraseClasses(*file, out);
    else
        throw TableError(path + ": no dictionary that can be shown");
    return out.str();
}

} // namespace speech
