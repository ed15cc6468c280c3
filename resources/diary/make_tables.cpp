// Turns the plain tables of this folder into the files that the diary reads:
//
//     make_diary_tables SOURCES SCRIBBLES SYSTEM
//
// The program passes over a row that it does not understand, in silence. So every slip ends the
// build here.

#include "player/diary/diary_keys.h"

#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>
#include <set>
#include <sstream>
#include <vector>

namespace {

namespace fs = std::filesystem;
using Words = std::vector<std::string>;

// A used row sinks below 0, and rises to its full chance within ten days of its rest's end.
constexpr int kFullWeight = 100, kRecovery = 10;

struct Line {
    std::string place; ///< "rows.txt:12"
    std::string text;
    Words words;

    void demand(bool isSound, const std::string& complaint) const {
        if (!isSound)
            throw std::runtime_error(place + ": " + complaint);
    }
    /// "-" gives an empty column.
    std::string key(size_t at, DiaryKeys keys) const {
        const std::string& word = words[at];
        demand(word == "-" || DiaryKeyLookup(std::u16string(word.begin(), word.end()), keys),
               "unknown key " + word);
        return word == "-" ? "" : word;
    }
    std::string number(size_t at) const {
        const std::string& word = words[at];
        demand(word == "-" ||
                   (word.size() < 9 && word.find_first_not_of("0123456789") == word.npos),
               word + " is no number");
        return word == "-" ? "0" : word;
    }
    std::string newNumber(std::set<int>& taken) const {
        demand(taken.insert(std::stoi(number(0))).second, "the number " + words[0] + " is doubled");
        return number(0);
    }
};

/// Without comments and empty lines.
std::vector<Line> readLines(const fs::path& path) {
    std::ifstream file(path);
    if (!file)
        throw std::runtime_error(path.string() + " is missing");
    std::vector<Line> lines;
    std::string text;
    for (int number = 1; std::getline(file, text); ++number) {
        std::istringstream stream(text);
        const Words words{std::istream_iterator<std::string>(stream), {}};
        if (!words.empty() && !text.starts_with('#'))
            lines.push_back({path.string() + ":" + std::to_string(number), text, words});
    }
    return lines;
}

class Table {
public:
    void add(const Words& columns) {
        for (const std::string& column : columns) {
            text_ += '"';
            for (const char c : column)
                text_.append(c == '"' ? 2 : 1, c);
            text_ += &column == &columns.back() ? "\"\r\n" : "\",";
        }
    }
    void save(const fs::path& path) const {
        std::string bytes = text_;
        std::ranges::transform(bytes, bytes.begin(), scrambleDiaryByte);
        fs::create_directories(path.parent_path());
        if (!(std::ofstream(path, std::ios::binary) << bytes).flush())
            throw std::runtime_error(path.string() + " cannot be written");
    }

private:
    std::string text_;
};

struct Group {
    Line row;
    bool hasSentences = false;
};
using Groups = std::map<std::string, Group>;

enum RowColumn : size_t { kNumber, kGroup, kRule, kCode, P1, P2, kPercent, kRest, kRowColumns };

Table makeCodes(const fs::path& source, Groups& groups) {
    Table table;
    std::set<int> numbers;
    for (const Line& line : readLines(source)) {
        line.demand(line.words.size() == kRowColumns, "a row has eight columns");
        line.demand(groups.emplace(line.words[kGroup], Group{line}).second, "the group is doubled");
        const int rest = std::stoi(line.number(kRest));
        table.add({line.newNumber(numbers), line.words[kRule], line.number(kPercent),
                   line.words[kGroup], std::to_string(kFullWeight),
                   std::to_string(rest == 0 ? 0 : kFullWeight + (rest - 1) * kRecovery),
                   std::to_string(kRecovery), line.number(P1), line.number(P2),
                   line.key(kCode, kDiaryCodes), line.key(kRule, kDiarySentenceRules)});
    }
    return table;
}

/// Owners are named by "[A1]" alone: the other tags stay in the text for one without a birthday.
void checkSentence(const Line& line, const std::string& text, const std::string& rule) {
    line.demand(!text.empty() && text.find_first_of("<&|") == text.npos, "empty, or with < & |");
    std::set<std::string> tags = {"[P1]", "[P2]", "[KOVA_NAME]", "[TODAY]", "[YEAR]", "[YEARS]"};
    if (rule.starts_with("OWNER") || rule == "START_DAY")
        tags.insert("[A1]");
    for (size_t at = text.find('['); at != text.npos; at = text.find('[', at + 1)) {
        const std::string tag = text.substr(at, text.find(']', at) - at + 1);
        line.demand(tags.contains(tag), "the tag " + tag + " is not filled here");
    }
}

void makeSentences(const fs::path& source, Groups& groups, Table& japanese, Table& english) {
    constexpr std::string_view kBar = " | ";
    std::set<int> numbers;
    Group* group = nullptr;
    Words marks; // the next one first
    for (const Line& line : readLines(source)) {
        if (line.text.starts_with('[')) {
            const auto found = groups.find(line.words[0].substr(1, line.words[0].size() - 2));
            line.demand(found != groups.end(), "no row has this group");
            line.demand(line.words.size() > 1, "the group has no scribbles");
            group = &found->second;
            marks.clear();
            for (size_t i = 1; i < line.words.size(); ++i)
                marks.push_back(line.key(i, kDiaryMarks));
            continue;
        }
        const size_t start = line.words[0].size() + 1, bar = line.text.find(kBar, start);
        line.demand(group && bar != line.text.npos, "neither a group nor one of its sentences");
        const std::string number = line.newNumber(numbers);
        const Words& row = group->row.words;
        const auto add = [&](Table& table, const std::string& text) {
            checkSentence(line, text, row[kRule]);
            table.add({number, row[kRule], row[kGroup], "S", "", marks.front(), "-1", text});
        };
        add(japanese, line.text.substr(start, bar - start));
        add(english, line.text.substr(bar + kBar.size()));
        std::ranges::rotate(marks, marks.begin() + 1);
        group->hasSentences = true;
    }
    for (const auto& [name, each] : groups)
        each.row.demand(each.hasSentences, name + " has no sentences");
}

Table makeImages(const fs::path& source) {
    Table table;
    for (const Line& line : readLines(source)) {
        line.demand(line.words.size() == 3, "a row has three columns");
        table.add({line.key(0, kDiaryImageRules), line.key(1, kDiaryImageRules), line.number(2)});
    }
    return table;
}

/// Every scribble belongs to the "TYPE_" before it. Its picture is put in place too.
Table makeScribbles(const fs::path& drawn, const fs::path& shipped) {
    Table table;
    fs::create_directories(shipped);
    std::string type;
    for (const std::u16string_view mark : kDiaryMarks) {
        const std::string key(mark.begin(), mark.end()), file = key + ".psd";
        if (key.starts_with("TYPE_")) {
            type = key;
            continue;
        }
        fs::copy_file(drawn / file, shipped / file, fs::copy_options::overwrite_existing);
        table.add({type, key, ""});
    }
    return table;
}

} // namespace

int main(int argc, char** argv) try {
    if (argc != 4)
        throw std::runtime_error("usage: make_diary_tables SOURCES SCRIBBLES SYSTEM");
    const fs::path sources = argv[1], system = argv[3];
    Groups groups;
    Table japanese, english;
    const Table codes = makeCodes(sources / "rows.txt", groups);
    makeSentences(sources / "sentences.txt", groups, japanese, english);
    makeImages(sources / "pictures.txt").save(system / "DiaryImage.csv");
    makeScribbles(argv[2], system / "scribble").save(system / "DiaryScribble.csv");
    japanese.save(system / "Japan/DiarySentence.csv");
    english.save(system / "DiarySentence.csv");
    codes.save(system / "DiaryCode.csv");
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
