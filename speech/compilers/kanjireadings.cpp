// Chooses the readings that kanjimap has for each kanji, and writes them as source code. A list of
// kanji gives all readings that there are; those stay that read most words of two kanji right.

#include "speech/compilers/freelexicon.h"
#include "speech/compilers/tables.h"
#include "speech/dict/codepage.h"
#include "speech/dict/kanjireader.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <map>
#include <sstream>

namespace {

using namespace speech;

constexpr int kRounds = 4;
constexpr int kFewWords = 3;
constexpr size_t kKanaBytes = 2;

/// All texts in code page 932.
struct Kanji {
    std::vector<std::string> on{""}, kun{""}; // the empty one: without such a reading
    std::string chosenOn, chosenKun, alone;
    std::vector<size_t> words;
    bool fixed = false;
};

struct PairWord {
    uint16_t first, second;
    std::string reading;
};

using KanjiTable = std::map<uint16_t, Kanji>;

uint16_t codeAt(const std::string& text, size_t at) {
    return at + 1 < text.size() ? uint16_t(uint8_t(text[at]) << 8 | uint8_t(text[at + 1])) : 0;
}

std::string hiragana(std::string text) {
    for (size_t at = 0; at + 1 < text.size(); at += kKanaBytes) {
        uint16_t code = codeAt(text, at);
        if (code < 0x8340 || code > 0x8393)
            continue;
        code = uint16_t(code - 0xA1 - (code > 0x837F));
        text[at] = char(code >> 8);
        text[at + 1] = char(code);
    }
    return text;
}

/// "と.る" gives と, とる and とり: verbs join other words as stem or with the last vowel i.
void addKun(const std::string& reading, std::vector<std::string>& kun) {
    static const std::string u = toCodePage932("うくぐすつぬぶむる"),
                             i = toCodePage932("いきぎしちにびみり");
    const size_t dot = reading.find('.');
    std::string whole;
    for (const char c : reading)
        if (c != '.' && c != '-')
            whole += c;
    std::vector<std::string> forms{whole};
    if (dot != std::string::npos) {
        const std::string stem = reading.substr(reading[0] == '-', dot - (reading[0] == '-'));
        const size_t end = u.find(whole.substr(whole.size() - kKanaBytes));
        forms = {stem, whole.substr(0, whole.size() - kKanaBytes)};
        if (end != std::string::npos)
            forms.push_back(forms[1] + i.substr(end, kKanaBytes));
    }
    for (const std::string& form : forms)
        if (!form.empty() && std::ranges::find(kun, form) == kun.end())
            kun.push_back(form);
}

/// Lines of the list: a kanji, codes, katakana for on and hiragana for kun readings, "T1" before
/// those of names, meanings in braces.
KanjiTable readKanjiList(const std::string& path) {
    std::ifstream in(path);
    if (!in)
        throw TableError(path + ": cannot be read");
    KanjiTable table;
    for (std::string line; std::getline(in, line);) {
        if (line.empty() || line[0] == '#')
            continue;
        std::istringstream words(toCodePage932(line));
        std::string kanji, word;
        words >> kanji;
        Kanji& entry = table[codeAt(kanji, 0)];
        while (words >> word && word != "T1" && word[0] != '{') {
            const uint16_t first = codeAt(word, word[0] == '-');
            if (first >= 0x8340 && first <= 0x8396)
                entry.on.push_back(hiragana(word));
            else if (first >= 0x829F && first <= 0x82F1)
                addKun(word, entry.kun);
        }
    }
    return table;
}

std::vector<PairWord> readPairWords(const FreeLexicon& lexicon, KanjiTable& table) {
    std::vector<PairWord> words;
    std::map<std::pair<uint16_t, std::string>, int> endings; // how words of three kanji end
    const std::vector<int> nouns = {lexicon.context("名詞,一般"), lexicon.context("名詞,サ変接続"),
                                    lexicon.context("名詞,形容動詞語幹"),
                                    lexicon.context("名詞,副詞可能")};
    lexicon.forEachWord([&](const FreeWord& word) {
        if (std::ranges::find(nouns, word.context) == nouns.end() ||
            word.fields.size() <= FreeWord::kReading)
            return;
        const std::string surface = toCodePage932(word.surface);
        const std::string reading = hiragana(toCodePage932(word.fields[FreeWord::kReading]));
        const auto last = table.find(codeAt(surface, surface.size() - kKanaBytes));
        if (last == table.end() || !table.contains(codeAt(surface, 0)))
            return;
        if (surface.size() == 2 * kKanaBytes) {
            table[codeAt(surface, 0)].words.push_back(words.size());
            if (codeAt(surface, 0) != last->first)
                last->second.words.push_back(words.size());
            words.push_back({codeAt(surface, 0), last->first, reading});
        } else if (surface.size() == 3 * kKanaBytes) {
            for (const auto& readings : {last->second.on, last->second.kun})
                for (const std::string& end : readings)
                    if (!end.empty() && reading.ends_with(end))
                        ++endings[{last->first, end}];
        }
    });
    // Alone stands what is left of a longer word. A few odd words do not outweigh the first
    // reading.
    for (auto& [code, kanji] : table) {
        if (kanji.on.size() > 1)
            kanji.alone = kanji.on[1];
        const auto votes = [&](const std::string& reading) { return endings[{code, reading}]; };
        for (const auto& readings : {kanji.on, kanji.kun})
            for (const std::string& reading : readings)
                if (votes(reading) > votes(kanji.alone) + kFewWords)
                    kanji.alone = reading;
    }
    return words;
}

bool readsRight(const PairWord& word, const KanjiTable& table) {
    const Kanji &first = table.at(word.first), &second = table.at(word.second);
    UnknownMorph morph;
    readPair({word.first, first.chosenOn.c_str(), first.chosenKun.c_str(), ""},
             {word.second, second.chosenOn.c_str(), second.chosenKun.c_str(), ""}, morph.reading);
    std::vector<UnknownMorph> morphs{std::move(morph)};
    changeSounds(morphs);
    return morphs[0].reading[0] + morphs[0].reading[1] == word.reading;
}

/// Each kanji in turn takes the pair of readings that suits its words best, the others as they are.
void chooseReadings(KanjiTable& table, const std::vector<PairWord>& words) {
    for (auto& [code, kanji] : table)
        if (!kanji.fixed)
            (kanji.on.size() > 1 ? kanji.chosenOn : kanji.chosenKun) =
                kanji.on.size() > 1 ? kanji.on[1] : kanji.kun.back();
    for (int round = 0; round < kRounds; ++round) {
        for (auto& [code, kanji] : table) {
            if (kanji.fixed || kanji.words.empty())
                continue;
            std::pair best{kanji.chosenOn, kanji.chosenKun};
            std::ptrdiff_t most = -1;
            for (const std::string& on : kanji.on)
                for (const std::string& kun : kanji.kun) {
                    if (on.empty() && kun.empty())
                        continue;
                    kanji.chosenOn = on;
                    kanji.chosenKun = kun;
                    const auto right = std::ranges::count_if(
                        kanji.words, [&](size_t i) { return readsRight(words[i], table); });
                    if (right > most) {
                        most = right;
                        best = {on, kun};
                    }
                }
            std::tie(kanji.chosenOn, kanji.chosenKun) = best;
        }
    }
}

void fixExamples(KanjiTable& table) {
    constexpr const char* kExamples[][4] = {
        {"山", "さん", "やま", "さん"}, {"日", "じつ", "にち", "にち"},
        {"人", "じん", "ひと", "じん"}, {"学", "がく", "まな", "がく"},
        {"本", "ほん", "", "ほん"},     {"亜", "あ", "", "あ"}};
    for (const auto& [kanji, on, kun, alone] : kExamples) {
        Kanji& entry = table[codeAt(toCodePage932(kanji), 0)];
        entry.chosenOn = toCodePage932(on);
        entry.chosenKun = toCodePage932(kun);
        entry.alone = toCodePage932(alone);
        entry.fixed = true;
    }
}

void addVariants(const std::string& path, KanjiTable& table) {
    for (const TableRow& row : readTable(path, 1))
        for (const std::string& pair : row.fields) {
            const std::string text = toCodePage932(pair);
            const auto common = table.find(codeAt(text, kKanaBytes));
            if (text.size() != 2 * kKanaBytes || common == table.end())
                row.refuse("two kanji expected: " + pair);
            const Kanji readings = common->second;
            table[codeAt(text, 0)] = readings;
        }
}

std::string sourceCode(const KanjiTable& table) {
    std::string code = "// Made by kanjireadings.\n#include \"speech/dict/kanjireadings.h\"\n\n"
                       "namespace speech {\n\nconst KanjiReadings kKanjiReadings[] = {\n";
    for (const auto& [kanji, entry] : table) {
        const std::string& alone = !entry.alone.empty()      ? entry.alone
                                   : !entry.chosenOn.empty() ? entry.chosenOn
                                                             : entry.chosenKun;
        char number[16];
        std::snprintf(number, sizeof number, "{0x%04X, \"", kanji);
        code += number + fromCodePage932(entry.chosenOn) + "\", \"" +
                fromCodePage932(entry.chosenKun) + "\", \"" + fromCodePage932(alone) + "\"},\n";
    }
    return code + "};\nconst size_t kKanjiReadingCount = " + std::to_string(table.size()) +
           ";\n\n} // namespace speech\n";
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 5) {
        std::fputs("kanjireadings KANJI_LIST FREE_DICTIONARY VARIANTS OUT\n", stderr);
        return 1;
    }
    try {
        KanjiTable table = readKanjiList(argv[1]);
        const std::vector<PairWord> words = readPairWords(FreeLexicon(argv[2]), table);
        fixExamples(table);
        chooseReadings(table, words);
        const auto right =
            std::ranges::count_if(words, [&](const PairWord& w) { return readsRight(w, table); });
        std::printf("%zu words of two kanji, %.1f %% read right\n", words.size(),
                    100.0 * double(right) / double(words.size()));
        addVariants(argv[3], table);
        writeFile(argv[4], sourceCode(table));
    } catch (const std::exception& error) {
        std::fprintf(stderr, "kanjireadings: %s\n", error.what());
        return 1;
    }
    return 0;
}
