#include "speech/tts/accent_class.h"

#include <algorithm>
#include <initializer_list>
#include <unordered_map>

namespace tts {
namespace {

bool isOneOf(std::string_view text, std::initializer_list<std::string_view> list) {
    return std::find(list.begin(), list.end(), text) != list.end();
}

bool endsFused(std::string_view field) {
    return field.size() > 4 && field.ends_with("融合");
}

/// Parts of speech whose class depends on more than their second field. Empty: not one of them.
std::string classByFurtherFields(std::string_view kind, std::string_view name) {
    const auto detail = posField(name, 4), conjugation = posField(name, 6);
    if (kind == "一般名詞") {
        const auto noun = posField(name, 3);
        return isOneOf(noun, {"普通名詞", "固有名詞", "代名詞", "数詞", "時詞", "形式名詞",
                              "並列詞", "代数詞"})
                   ? "AC" + std::string(noun)
                   : "ACデフォルト";
    }
    if (kind == "サ変形動化名詞")
        return isOneOf(detail, {"英単語", "カタカナ語"}) ? "AC" + std::string(detail)
                                                         : "ACサ変形動化名詞";
    if (isOneOf(kind, {"特殊語幹", "特殊動詞"}))
        return isOneOf(conjugation, {"クレル", "ウル"}) ? "AC一段語幹" : "AC五段語幹";
    if (kind == "五段補動語幹") {
        if (conjugation == "クレル")
            return "AC一段補動語幹";
        return endsFused(detail) ? "AC五段融合補動語幹" : "AC五段補動語幹";
    }
    if (isOneOf(kind, {"特殊補動語幹", "一段補動語幹", "特殊補助動詞", "一段補助動詞"})) {
        if (isOneOf(conjugation, {"イク", "ユク", "アル"}))
            return "AC五段補動語幹";
        return endsFused(detail) ? "AC一段融合補動語幹" : "AC一段補動語幹";
    }
    if (kind == "接尾辞活用あり語幹")
        return "AC接尾辞活用あり語幹" + std::string(conjugation);
    if (isOneOf(kind, {"一段助動語幹", "一段助動詞", "五段助動語幹", "形容助動語幹",
                       "形動活用助動詞", "合成形動助動語幹", "特別活用助動詞", "語形不変化助動詞"}))
        return "AC助動詞" + std::string(detail.substr(std::min<size_t>(6, detail.size())));
    return {};
}

std::string classOfTheRest(std::string_view name) {
    const auto major = posField(name, 1), kind = posField(name, 2), sub = posField(name, 3);
    for (const std::string_view mark : {"句点", "読点", "接続記号", "左括弧", "右括弧"})
        if (kind == mark || sub == mark)
            return "AC" + std::string(mark);
    if (kind == "正負" || sub == "四則記号")
        return "AC正負";
    if (isOneOf(kind, {"算術符号", "数値記号"}))
        return "AC算術符号";
    if (isOneOf(kind, {"アルファベット", "ギリシャ文字", "ひらがな", "カタカナ", "ロシア文字",
                       "罫線", "文頭", "文末"}))
        return "AC" + std::string(kind);
    if (isOneOf(kind, {"その他の記号", "その他"}))
        return "ACその他の記号";
    if (isOneOf(kind, {"格助詞", "接続助詞", "係助詞", "副助詞", "終助詞", "間投助詞", "並立助詞",
                       "準体助詞", "融合助詞"}))
        return "AC" + std::string(posField(name, 4));
    if (isOneOf(major, {"数値記号", "付属語連鎖"}))
        return "AC" + std::string(major);
    return kind == "空白" || sub == "空白" ? "ACスペース" : "ACデフォルト";
}

/// True when the mora that would carry the accent is ー, ん or っ, which cannot.
bool SpecialMoraBeforeEnd(std::string_view text, size_t length) {
    int at = int(length) - 6;
    for (int pair = int(length) - 2; pair >= std::max(at, 0); pair -= 2)
        if (IsSmallKana(codeAt(text, pair)))
            at -= 2;
    if (at < 0)
        return false;
    return isOneOf(text.substr(at, 2), {"ー", "ん", "っ", "ン", "ッ"});
}

} // namespace

std::string_view posField(std::string_view name, int number) {
    for (; number > 1; --number) {
        const size_t colon = name.find(':'); // no trail byte is a colon
        if (colon == name.npos)
            return {};
        name.remove_prefix(colon + 1);
    }
    return name.substr(0, name.find(':'));
}

std::string MapPosToAccentClass(std::string_view name) {
    if (name.empty())
        return "ACサ変化名詞";
    static const auto classes = [] {
        std::unordered_map<std::string_view, const char*> map;
        for (const TextPair& row : kClassOfPartOfSpeech)
            map.emplace(row.from, row.to);
        return map;
    }();
    const auto kind = posField(name, 2);
    if (const auto known = classes.find(kind); known != classes.end())
        return known->second;
    auto result = classByFurtherFields(kind, name);
    return result.empty() ? classOfTheRest(name) : result;
}

bool IsSmallKana(uint16_t c) {
    static constexpr uint16_t small[] = {0x829F, 0x82A1, 0x82A3, 0x82A5, 0x82A7, 0x82E1,
                                         0x82E3, 0x82E5, 0x8340, 0x8342, 0x8344, 0x8346,
                                         0x8348, 0x8383, 0x8385, 0x8387};
    return std::find(std::begin(small), std::end(small), c) != std::end(small);
}

int KanaMoraCount(std::string_view kana) {
    int count = 0;
    for (size_t at = 0; at < kana.size(); at += characterAt(kana, at))
        count += characterAt(kana, at) == 2 && !IsSmallKana(codeAt(kana, at));
    return count;
}

std::string LoanwordAccent(std::string_view reading, std::string_view stem, bool useStem) {
    const int moras = KanaMoraCount(reading);
    const int deciding = useStem ? KanaMoraCount(stem) : moras;
    const bool longEnd = stem.ends_with("ー");
    int nucleus = 1;
    if (deciding == 4)
        nucleus = SpecialMoraBeforeEnd(stem, stem.size()) || longEnd ? 1 : 2;
    else if (deciding >= 5) {
        nucleus = deciding - (longEnd ? 3 : 2);
        nucleus -= SpecialMoraBeforeEnd(stem, stem.size() - (longEnd ? 2 : 0));
    }
    return std::to_string(nucleus) + "/" + std::to_string(moras);
}

} // namespace tts
