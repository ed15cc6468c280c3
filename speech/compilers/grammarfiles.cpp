// mtx.dic: which part of speech may follow which. rule.dic: the same as an automaton whose state is
// the part of speech of the last word, with the costs. pccls.dic: what lies between two phrases.

#include "speech/compilers/dictionaryimage.h"
#include "speech/compilers/dictionarywriter.h"
#include "speech/dict/layout.h"

#include <algorithm>
#include <map>
#include <tuple>

namespace speech {
namespace {

constexpr const char* kPhraseHead = "特別品詞:文節頭";
constexpr const char* kPhraseEnd = "特別品詞:文節末";
constexpr int kCostGrain = 100; // close costs share an entry: there is room for 32767
constexpr size_t kMaxEntries = 0x7FFF;
constexpr int kMaxCost = 0xFFFF;

/// Steps of a grammar, stored once each however many states use them.
class RuleEntries {
public:
    size_t add(int nextState, int cost, int receiving, int modifying) {
        cost = std::min((cost + kCostGrain / 2) / kCostGrain * kCostGrain, kMaxCost);
        const auto [entry, isNew] =
            numbers_.emplace(std::tuple(nextState, cost, receiving, modifying), numbers_.size());
        if (isNew) {
            appendBe(image_, 0xFFFFFFFF, 4); // no texts
            appendBe(image_, 0xFFFFFFFF, 4);
            for (const int value : {nextState, cost, receiving, modifying, 0, 0})
                appendBe(image_, uint32_t(value), 2);
        }
        return entry->second;
    }

    const std::string& image() const { return image_; }
    size_t size() const { return numbers_.size(); }

private:
    std::map<std::tuple<int, int, int, int>, size_t> numbers_;
    std::string image_;
};

} // namespace

void writeConnections(const Grammar& grammar, const Costs& costs, const std::string& path) {
    const size_t count = grammar.parts().size(), rowBytes = (count + 7) / 8;
    const int head = grammar.code(kPhraseHead), end = grammar.code(kPhraseEnd);
    std::string matrix(count * rowBytes, 0);
    for (size_t from = 0; from < count; ++from)
        for (size_t to = 0; to < count; ++to)
            if (int(from) == head ? costs.start(int(to)) >= 0
                : int(to) == end  ? grammar.parts()[from].modifying != 0
                                  : costs.step(int(from), int(to)) >= 0)
                matrix[from * rowBytes + to / 8] |= char(1 << to % 8);

    DictionaryImage image("VELT KJX2 MTX DIC");
    image.addSection(layout::matrix::kBits, matrix);
    image.setWord(layout::matrix::kRowCount, uint32_t(count));
    image.setWord(layout::matrix::kRowBytes, uint32_t(rowBytes));
    image.setWord(layout::matrix::kColumnCount, uint32_t(count));
    image.save(path);
}

void writeRules(const Grammar& grammar, const Costs& costs, const std::string& path) {
    const auto& parts = grammar.parts();
    const auto fragment = std::ranges::find(grammar.receiving(), "付", &DependencyClass::name);
    const int fragmentClass =
        fragment == grammar.receiving().end() ? 1 : int(fragment - grammar.receiving().begin());

    // State 0 begins a phrase; state n + 1 follows a word of part of speech n.
    std::string states, steps, ids, ends(1, 0);
    RuleEntries entries;
    uint32_t stepCount = 0;
    for (int state = 0; state <= int(parts.size()); ++state) {
        const uint32_t first = stepCount;
        for (int to = 0; to < int(parts.size()); ++to) {
            const int cost = state == 0 ? costs.start(to) : costs.step(state - 1, to);
            if (cost < 0)
                continue;
            const int begins =
                parts[size_t(to)].receiving ? parts[size_t(to)].receiving : fragmentClass;
            const size_t entry = entries.add(to + 1, cost, state == 0 ? begins : 0, 0);
            appendBe(steps, uint32_t(to), 2);
            appendBe(steps, uint32_t(entry), 2);
            ++stepCount;
        }
        appendBe(states, first, 4);
        appendBe(states, stepCount - first, 4);
    }
    for (size_t code = 0; code < parts.size(); ++code) {
        appendBe(ids, uint32_t(code), 2);
        ends += char(parts[code].modifying != 0);
    }
    if (entries.size() > kMaxEntries)
        throw TableError(path + ": " + std::to_string(entries.size()) +
                         " grammar steps are too many");

    DictionaryImage image("VELT KJX2 RULE DIC");
    const auto table = [&](size_t at, const std::string& content, size_t count) {
        image.addSection(at, content);
        image.setWord(at + 4, uint32_t(count));
    };
    table(layout::grammar::kStates, states, parts.size() + 1);
    table(layout::grammar::kSteps, steps, stepCount);
    table(layout::grammar::kEntries, entries.image(), entries.size());
    table(layout::grammar::kRuleIds, ids, parts.size());
    table(layout::grammar::kEnds, ends, parts.size() + 1);
    table(layout::grammar::kFirstTexts, "", 0);
    table(layout::grammar::kSecondTexts, "", 0);
    image.save(path);
}

void writePhraseClasses(const Grammar& grammar, const Costs& costs, const std::string& path) {
    const size_t u = grammar.receiving().size(), k = grammar.modifying().size();
    // Only the end of one phrase and the beginning of the next matter: each row is made once.
    std::string table;
    table.reserve(u * k * u * k * 2);
    for (size_t firstU = 0; firstU < u; ++firstU)
        for (size_t firstK = 0; firstK < k; ++firstK)
            for (size_t nextU = 0; nextU < u; ++nextU) {
                const int cost = firstK && nextU ? costs.between(int(firstK), int(nextU)) : 0;
                for (size_t nextK = 0; nextK < k; ++nextK)
                    appendBe(table, uint32_t(std::clamp(cost, 0, kMaxCost)), 2);
            }

    DictionaryImage image("VELT KJX2 PHRASE CLASS DIC");
    image.addSection(layout::classes::kTable, table);
    image.setHalf(layout::classes::kReceivingCount, uint32_t(u));
    image.setHalf(layout::classes::kModifyingCount, uint32_t(k));
    image.save(path);
}

} // namespace speech
