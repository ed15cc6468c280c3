#include "speech/compilers/misleadingnouns.h"

#include <algorithm>

namespace speech {
namespace {

/// What costs more was never met in the texts that the costs come from. Nouns beside such verbs are
/// the usual ones: 灯ろう for 灯籠, not 灯る.
constexpr int kSeldomMet = 6955;

struct {
    std::string_view form, ending, reading;
} constexpr kForms[] = {
    {"基本形", "", ""},           {"未然形", "", ""},     {"未然ウ接続", "う", "ウ"},
    {"連用形", "", ""},           {"連用形", "に", "ニ"}, {"連用形", "たい", "タイ"},
    {"連用形", "そう", "ソウ"},   {"連用タ接続", "", ""}, {"連用テ接続", "", ""},
    {"命令ｅ", "", ""},           {"命令ｒｏ", "", ""},   {"ガル接続", "さ", "サ"},
    {"ガル接続", "そう", "ソウ"},
};

} // namespace

MisleadingNouns::MisleadingNouns(const FreeLexicon& lexicon) {
    lexicon.forEachWord([&](const FreeWord& word) {
        if (word.fields.size() <= FreeWord::kReading || word.fields[1] != "自立")
            return;
        const std::string& basicForm = word.fields[FreeWord::kBasicForm];
        for (const auto& [form, ending, reading] : kForms) {
            if (word.fields[FreeWord::kForm] != form)
                continue;
            forms_.emplace(std::string(word.surface).append(ending),
                           Form{word.fields[FreeWord::kReading] + std::string(reading), basicForm});
            int& cost = costs_.try_emplace(basicForm, word.cost).first->second;
            cost = std::min(cost, word.cost);
        }
    });
}

bool MisleadingNouns::contain(const std::string& surface, const std::string& reading) const {
    const auto [first, end] = forms_.equal_range(surface);
    return std::none_of(first, end,
                        [&](const auto& form) { return form.second.reading == reading; }) &&
           std::any_of(first, end, [&](const auto& form) {
               return costs_.at(form.second.basicForm) < kSeldomMet;
           });
}

} // namespace speech
