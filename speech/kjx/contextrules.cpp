#include "speech/kjx/contextrules.h"

#include "speech/kjx/text.h"

#include <bit>

namespace kjx {

namespace {

constexpr const char* kAny = nullptr;

/// What a rule asks of a word. A part of speech is given by the start of its name; "$" stands for
/// the end of the name.
struct Word {
    const char* surface;
    const char* reading;
    const char* pos;
};
struct AfterPhrase {
    Word word;             // the first one of its phrase
    const char* modifying; // how the phrase before modifies
    int percent;
};
struct LastInPhrase {
    Word word;
    int percent;
};
struct Pair {
    Word judged, neighbour;
    int percent;
};

// In each table the first row that fits counts.
constexpr AfterPhrase kAfterPhrase[] = {
    {{"行", "い", "動詞:特殊語幹::::イク"}, "ヘ", 80},
    {{"行", "い", "動詞:特殊語幹::::イク"}, "ニ", 80},
    {{"行", "い", "動詞:特殊語幹::::イク"}, "カラ", 80},
    {{"行", "おこな", "動詞:五段語幹:一般動詞:::ワ行五段"}, "ヲ", 80},
    {{"栄え", "さかえ", "動詞:一段語幹:一般動詞:::一段"}, "ガ", 80},
    {{"栄え", "さかえ", "動詞:一段動詞:一般動詞:::一段"}, "ガ", 80},
    {{"栄え", "はえ", "動詞:一段語幹:一般動詞:::一段"}, "ニ", 80},
    {{"栄え", "はえ", "動詞:一段動詞:一般動詞:::一段"}, "ニ", 80},
    {{"栄え", "はえ", "動詞:一段語幹:一般動詞:::一段"}, "ガ", 90},
    {{"栄え", "はえ", "動詞:一段動詞:一般動詞:::一段"}, "ガ", 90},
    {{"化け", "ばけ", "動詞:一段語幹:一般動詞:::一段"}, "ガ", 80},
    {{"化け", "ばけ", "動詞:一段動詞:一般動詞:::一段"}, "ガ", 80},
    {{"化け", "ばけ", "動詞:一段語幹:一般動詞:::一段"}, "ニ", 80},
    {{"化け", "ばけ", "動詞:一段動詞:一般動詞:::一段"}, "ニ", 80},
    {{"化け", "ふけ", "動詞:一段語幹:一般動詞:::一段"}, "ガ", 90},
    {{"化け", "ふけ", "動詞:一段動詞:一般動詞:::一段"}, "ガ", 90},
    {{"回", "まわ", "動詞:五段語幹:一般動詞:::ラ行五段"}, "ガ", 80},
    {{"回", "めぐ", "動詞:五段語幹:一般動詞:::ラ行五段"}, "ヲ", 120},
    {{"開", "ひら", "動詞:五段語幹:一般動詞:::カ行五段"}, "ガ", 80},
    {{"開", "ひら", "動詞:五段語幹:一般動詞:::カ行五段"}, "ヲ", 80},
    {{"開け", "あけ", "動詞:一段語幹:一般動詞:::一段"}, "ヲ", 80},
    {{"開け", "あけ", "動詞:一段動詞:一般動詞:::一段"}, "ヲ", 80},
    {{"開け", "ひらけ", "動詞:一段動詞:可能動詞::連用:一段"}, "ヲ", 150},
    {{"開け", "ひらけ", "動詞:一段語幹:一般動詞:::一段"}, "ガ", 80},
    {{"開け", "ひらけ", "動詞:一段動詞:一般動詞:::一段"}, "ガ", 80},
    {{"行", "い", "補助用言:特殊補動語幹::一般::イク"}, "ヘ", 80},
    {{"行", "い", "補助用言:特殊補動語幹::一般::イク"}, "ニ", 80},
    {{"行", "おこな", "動詞:五段語幹:一般動詞:::ワ行五段"}, "ヲ", 80},
    {{"支え", "ささえ", "動詞:一段語幹:一般動詞:::一段"}, "ヲ", 80},
    {{"支え", "ささえ", "動詞:一段動詞:一般動詞:::一段"}, "ヲ", 80},
    {{"支え", "つかえ", "動詞:一段語幹:一般動詞:::一段"}, "ニ", 80},
    {{"支え", "つかえ", "動詞:一段動詞:一般動詞:::一段"}, "ニ", 80},
    {{"止", "や", "動詞:五段語幹:一般動詞:::マ行五段"}, "ガ", 80},
    {{"止め", "とどめ", "動詞:一段語幹:一般動詞:::一段"}, "ヲ", 80},
    {{"止め", "とどめ", "動詞:一段動詞:一般動詞:::一段"}, "ヲ", 80},
    {{"止め", "とめ", "動詞:一段語幹:一般動詞:::一段"}, "ヲ", 80},
    {{"止め", "とめ", "動詞:一段動詞:一般動詞:::一段"}, "ヲ", 80},
    {{"触れ", "さわれ", "動詞:一段語幹:可能動詞:::一段"}, "ヲ", 80},
    {{"触れ", "さわれ", "動詞:一段動詞:可能動詞:::一段"}, "ヲ", 80},
    {{"触れ", "さわれ", "動詞:一段語幹:可能動詞:::一段"}, "ニ", 120},
    {{"触れ", "さわれ", "動詞:一段動詞:可能動詞:::一段"}, "ニ", 120},
    {{"触れ", "ふれ", "動詞:一段語幹:一般動詞:::一段"}, "ニ", 80},
    {{"触れ", "ふれ", "動詞:一段動詞:一般動詞:::一段"}, "ニ", 80},
    {{"入", "はい", "動詞:五段語幹:一般動詞"}, "ガ", 80},
    {{"入", "はい", "動詞:五段語幹:一般動詞"}, "ニ", 80},
    {{"入れ", "いれ", "動詞:一段動詞:一般動詞::連用:一段"}, "ニ", 80},
    {{"入れ", "いれ", "動詞:一段動詞:一般動詞::連用:一段"}, "ヲ", 80},
    {{"通", "かよ", "動詞:五段語幹:一般動詞:::ワ行五段"}, "ニ", 80},
    {{"通", "かよ", "動詞:五段語幹:一般動詞:::ワ行五段"}, "ヘ", 80},
    {{"通", "とお", "動詞:五段語幹:一般動詞:::ラ行五段"}, "ヲ", 80},
    {{"訳", "わけ", "名詞:一般名詞:普通名詞:::"}, "助連用", 80},
    {{"訳", "やく", "動詞:五段語幹:一般動詞:::サ行五段"}, "ヲ", 80},
    {{"い", "い", "動詞:五段語幹:一般動詞:::ワ行五段"}, "ト", 80},
    {{"ただ", "ただ", "動詞:五段語幹:一般動詞:::サ行五段"}, "ヲ", 80},
    {{"ただし", "ただし", "接続詞"}, kAny, 80},
    {{"しな", "しな", "動詞:五段語幹:一般動詞:::ワ行五段"}, "ガ", 80},
    {{"しな", "しな", "動詞:五段語幹:一般動詞:::ワ行五段"}, kAny, 200},
};
constexpr LastInPhrase kLastInPhrase[] = {
    {{"しない", kAny, "名詞:一般名詞:普通名詞::::$"}, 200},
    {{"月９", kAny, "名詞:一般名詞:普通名詞::::$"}, 200},
};
// The neighbour is the next word.
constexpr Pair kBeforeWord[] = {
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:姓"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:名:名"},
     90},
    {{"の", "の", "助詞:終助詞::終助詞の感動::"}, {"と", "と", "助詞:格助詞::格助詞と::"}, 120},
    {{"の", "の", "助詞:終助詞::終助詞の背後事情::"}, {"と", "と", "助詞:格助詞::格助詞と::"}, 120},
    {{"月", kAny, "名詞:一般名詞"}, {kAny, kAny, "名詞:一般名詞:数詞"}, 200},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:姓"},
     {"さん", "さん", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:名"},
     {"さん", "さん", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:姓"},
     {"様", "さま", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:名"},
     {"様", "さま", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:姓"},
     {"氏", "し", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:名"},
     {"氏", "し", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:姓"},
     {"殿", "どの", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:名"},
     {"殿", "どの", "接尾辞:名詞生成接尾辞::固名接続:::"},
     80},
};
// The neighbour is the previous word.
constexpr Pair kAfterWord[] = {
    {{kAny, kAny, "名詞:一般名詞:固有名詞:名:名"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:名:姓"},
     90},
    {{"中", "じゅう", "接尾辞"}, {kAny, kAny, "名詞:サ変化名詞"}, 200},
    {{"中", "じゅう", "接尾辞"}, {kAny, kAny, "名詞:サ変形動化名詞"}, 200},
    {{"さん", "さん", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:姓"},
     90},
    {{"さん", "さん", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:名"},
     90},
    {{"様", "さま", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:姓"},
     90},
    {{"様", "さま", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:名"},
     90},
    {{"氏", "し", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:姓"},
     90},
    {{"氏", "し", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:名"},
     90},
    {{"殿", "どの", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:姓"},
     90},
    {{"殿", "どの", "接尾辞:名詞生成接尾辞::固名接続"},
     {kAny, kAny, "名詞:一般名詞:固有名詞:名"},
     90},
    {{kAny, kAny, "連体詞:連体詞::一般"}, {kAny, kAny, "名詞"}, 200},
    {{kAny, kAny, "連体詞:連体詞::一般"}, {kAny, kAny, "接尾辞"}, 200},
    {{"日付", "ひづけ", "名詞:一般名詞:普通名詞::::"}, {kAny, kAny, "名詞:一般名詞:数詞"}, 200},
};

constexpr int kForbiddenPair = 1000; // percent

template <class Mask, size_t N, class Row, class Select, class Test>
Mask rowsThat(const Row (&table)[N], Select word, Test test, Mask among = Mask(~Mask(0))) {
    static_assert(N <= sizeof(Mask) * 8);
    Mask rows = 0;
    for (; among && std::countr_zero(among) < int(N); among &= Mask(among - 1)) {
        const int i = std::countr_zero(among);
        if (test(word(table[i])))
            rows |= Mask(Mask(1) << i);
    }
    return rows;
}

// The same test on the words of all tables.
template <class Test>
ContextRows rowsThat(Test test, const ContextRows& among) {
    const auto word = [](const auto& row) -> const Word& { return row.word; };
    const auto judged = [](const Pair& row) -> const Word& { return row.judged; };
    const auto neighbour = [](const Pair& row) -> const Word& { return row.neighbour; };
    return {rowsThat(kAfterPhrase, word, test, among.afterPhrase),
            rowsThat(kLastInPhrase, word, test, among.lastInPhrase),
            rowsThat(kBeforeWord, judged, test, among.beforeWord),
            rowsThat(kBeforeWord, neighbour, test, among.asNextWord),
            rowsThat(kAfterWord, judged, test, among.afterWord),
            rowsThat(kAfterWord, neighbour, test, among.asPreviousWord)};
}

bool matchesPos(std::string_view name, std::string_view pattern) {
    return pattern.ends_with('$') ? name == pattern.substr(0, pattern.size() - 1)
                                  : name.starts_with(pattern);
}

} // namespace

ContextRows contextRowsOf(std::string_view posName) {
    constexpr ContextRows kAll{~0ull, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF};
    return rowsThat([&](const Word& w) { return !w.pos || matchesPos(posName, w.pos); }, kAll);
}

uint64_t contextRowsAfter(std::string_view modifyingSymbol) {
    uint64_t rows = 0;
    for (size_t i = 0; i < std::size(kAfterPhrase); ++i)
        if (!kAfterPhrase[i].modifying || kAfterPhrase[i].modifying == modifyingSymbol)
            rows |= uint64_t(1) << i;
    return rows;
}

const ContextRules::Facts& ContextRules::factsOf(const KJX_TARGET& target, const KJX_MORPH& morph) {
    auto& cell = ctx_.cells.at<KJX_MC_ENTRY>(morph.cell);
    if (cell.facts < facts_.size())
        return facts_[cell.facts];

    cell.facts = uint16_t(facts_.size());
    Facts& facts = facts_.emplace_back();
    const MorphReader word(ctx_, morph.cell);
    const std::string_view surface =
        target.text.substr(size_t(morph.start) * 2, size_t(cell.length) * 2);
    std::string reading;
    bool hasReading = false;
    const auto readingText = [&]() -> const std::string& {
        if (!std::exchange(hasReading, true))
            reading = word.readingText();
        return reading;
    };
    facts.rows = rowsThat(
        [&](const Word& w) {
            return (!w.surface || surface == w.surface) &&
                   (!w.reading || readingText() == w.reading);
        },
        ctx_.grammar.contextRows(cell.posCode));
    facts.posCost = ctx_.grammar.pos(cell.posCode).cost;
    facts.percent = cell.cost;
    if (connections_ && !connections_->empty()) {
        const NeighbourWord neighbour{surface, readingText(), cell.posCode};
        facts.ruleBefore = int16_t(connections_->find(ConnectionRules::Before, neighbour));
        facts.ruleAfter = int16_t(connections_->find(ConnectionRules::After, neighbour));
        facts.variants = word.variants();
    }
    return facts;
}

int ContextRules::judge(const KJX_TARGET& target, const KJX_MORPH* morphs, size_t count,
                        std::optional<uint16_t> previousPhrase, bool& changed) {
    int change = 0;
    for (size_t i = 0; i < count; ++i)
        factsOf(target, morphs[i]); // the references below stay valid
    for (size_t i = 0; i < count; ++i) {
        const Facts& word = factsOf(target, morphs[i]);
        int percent = 0;
        bool applied = false;
        const auto weigh = [&](int weight) {
            percent += word.percent * weight / 100 - word.percent;
            applied = true;
        };
        const auto weighRow = [&](auto rows, const auto* table) {
            if (rows)
                weigh(table[std::countr_zero(rows)].percent);
        };
        if (i == 0) {
            weighRow(word.rows.afterPhrase & ctx_.grammar.contextRowsAfter(previousPhrase),
                     kAfterPhrase);
        } else {
            const Facts& previous = factsOf(target, morphs[i - 1]);
            if (previous.ruleBefore >= 0)
                weigh(connections_->weight(previous.ruleBefore, word.variants));
            weighRow(uint16_t(word.rows.afterWord & previous.rows.asPreviousWord), kAfterWord);
            if (!mayFollow(ctx_, morphs[i - 1].cell, morphs[i].cell))
                weigh(kForbiddenPair);
        }
        if (i + 1 == count) {
            weighRow(word.rows.lastInPhrase, kLastInPhrase);
        } else {
            const Facts& next = factsOf(target, morphs[i + 1]);
            if (next.ruleAfter >= 0)
                weigh(connections_->weight(next.ruleAfter, word.variants));
            weighRow(uint16_t(word.rows.beforeWord & next.rows.asNextWord), kBeforeWord);
            if (!mayFollow(ctx_, morphs[i].cell, morphs[i + 1].cell))
                weigh(kForbiddenPair);
        }
        if (applied) {
            change += word.posCost * percent / 100;
            changed = true;
        }
    }
    return change;
}

} // namespace kjx
