#include "speech/compilers/variants.h"

#include "speech/compilers/dictionaryimage.h"
#include "speech/dict/codepage.h"
#include "speech/dict/kanacodes.h"
#include "speech/dict/layout.h"

#include <algorithm>
#include <charconv>

namespace speech {
namespace {

/// Their order is part of the file formats, and so is that of the readings, which count from 2.
constexpr struct {
    std::string_view character;
    const char* readings[4];
} kCharacters[] = {
    {"不", {"ふ", "ぶ"}},
    {"無", {"む", "ぶ"}},
    {"御", {"ご", "お", "おん"}},
    {"下", {"した", "しも"}},
    {"家", {"か", "け"}},
    {"印", {"いん", "じるし"}},
    {"所", {"しょ", "じょ", "どころ", "ところ"}},
    {"中", {"じゅう", "ちゅう"}},
    {"大", {"だい", "おお"}},
    {"付", {"つき", "づき", "づけ"}},
    {"供", {"ごと", "ども"}},
    {"人", {"じん", "にん"}},
    {"色", {"いろ", "しょく"}},
};
constexpr int kFirstReading = 2;
constexpr uint32_t kAnyPartOfSpeech = 0xFFFF;
constexpr uint32_t kUnchanged = 100; // percent

std::string kanaCodes(const std::string& reading) {
    std::string codes;
    encodeKana(toCodePage932(reading), codes);
    return codes;
}

uint32_t percent(const TableRow& row, size_t field) {
    const std::string& text = row.fields[field];
    uint32_t value = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), value).ptr !=
        text.data() + text.size())
        row.refuse(text + " is no percentage");
    return value;
}

} // namespace

ReadingVariant readingVariant(std::string_view surface, const std::string& reading) {
    for (size_t place = 0; place < std::size(kCharacters); ++place) {
        if (kCharacters[place].character != surface)
            continue;
        const std::string codes = kanaCodes(reading);
        for (size_t i = 0; i < std::size(kCharacters[place].readings); ++i)
            if (const char* known = kCharacters[place].readings[i];
                known && kanaCodes(known) == codes)
                return {int(place), int(i) + kFirstReading};
    }
    return {};
}

void writeConnectionRules(const std::string& source, const Grammar& grammar,
                          const std::string& path) {
    std::string rules, conditions, surfaces, readings;
    readings += "*";
    readings += '\0';
    uint32_t count = 0;
    for (const TableRow& row : readTable(source, 7)) {
        const auto& f = row.fields;
        if (f[0] != "前" && f[0] != "後")
            row.refuse("前 or 後 expected");
        const int code = f[2] == "*" ? int(kAnyPartOfSpeech) : grammar.code(f[2]);
        if (code < 0)
            row.refuse("no part of speech " + f[2]);
        const ReadingVariant variant = readingVariant(f[3], f[4]);
        if (variant.place < 0)
            row.refuse(f[3] + " has no variant " + f[4]);
        for (const uint32_t value :
             {uint32_t(f[0] == "後"), uint32_t(variant.place), uint32_t(variant.value),
              percent(row, 5), percent(row, 6), kUnchanged})
            appendBe(rules, value, 2);
        appendBe(rules, count++, 4);
        appendBe(conditions, uint32_t(surfaces.size()), 4);
        appendBe(conditions, 0, 4);
        appendBe(conditions, uint32_t(code), 2);
        appendBe(conditions, 0, 2);
        surfaces += toCodePage932(f[1]);
        surfaces += '\0';
    }

    DictionaryImage image("VELT KJX2 CONNECT DIC");
    image.addSection(layout::connections::kRules, rules);
    image.setWord(layout::connections::kRuleCount, count);
    image.addSection(layout::connections::kConditions, conditions);
    image.setWord(layout::connections::kConditionCount, count);
    image.addSection(layout::connections::kSurfaces, surfaces);
    image.addSection(layout::connections::kReadings, readings);
    image.save(path);
}

} // namespace speech
