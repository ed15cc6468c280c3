#include "speech/kjx/heuristics.h"

#include "speech/dict/layout.h"
#include "speech/kjx/context.h"

#include <algorithm>
#include <numeric>

namespace kjx {

namespace layout = speech::layout;

using speech::be16;
using speech::be32;
using speech::DictionaryFile;

namespace {

constexpr uint32_t kRuleSize = 16;
constexpr size_t kElementsPerRule = 5; // room for added rules, and for the bytes of their texts
constexpr size_t kTextPerRule = 40;

// Both files have the same four tables: index, rules, elements, texts.
struct Tables {
    explicit Tables(DictionaryFile& f, uint32_t elementBytes)
        : file(f),
          elementSize(elementBytes),
          indexCount(f.word(layout::heuristics::kIndexCount)),
          ruleCount(f.word(layout::heuristics::kRuleCount)),
          elementCount(f.word(layout::heuristics::kElementCount)),
          index(f.records(f.word(layout::heuristics::kIndex), indexCount, 8)),
          rules(f.records(f.word(layout::heuristics::kRules), ruleCount, kRuleSize)),
          elements(f.records(f.word(layout::heuristics::kElements), elementCount, elementBytes)) {}

    bool complete() const {
        return (!indexCount || index) && (!ruleCount || rules) && (!elementCount || elements);
    }

    /// The elements of rule `i`: one and then `count` that follow each other.
    template <class Read>
    bool readRule(uint32_t i, Read read) {
        const char* rule = rules + size_t(i) * kRuleSize;
        const uint32_t first = be32(rule), second = be32(rule + 4), more = be16(rule + 8);
        elementsRead += 1 + more; // rules share no elements
        if (first >= elementCount || (more && uint64_t(second) + more > elementCount) ||
            elementsRead > elementCount)
            return false;
        if (!read(elements + size_t(first) * elementSize))
            return false;
        for (uint32_t j = 0; j < more; ++j)
            if (!read(elements + size_t(second + j) * elementSize))
                return false;
        return true;
    }

    bool text(uint32_t offset, uint32_t length, std::string& out) const {
        if (!length)
            return true;
        if (length > kMaxDictionaryText)
            return false;
        const char* pool =
            file.records(file.word(layout::heuristics::kTexts), uint64_t(offset) + length, 1);
        if (pool)
            out.assign(pool + offset, length);
        return pool != nullptr;
    }

    bool readIndex(std::vector<RuleRange>& out) const {
        uint64_t total = 0; // a rule begins with one class
        for (uint32_t i = 0; i < indexCount; ++i) {
            const char* record = index + size_t(i) * 8;
            out.push_back({be32(record), be16(record + 4)});
            total += out.back().count;
            if (uint64_t(out.back().first) + out.back().count > ruleCount || total > ruleCount)
                return false;
        }
        return true;
    }

    DictionaryFile& file;
    uint32_t elementSize;
    uint32_t indexCount, ruleCount, elementCount;
    const char *index, *rules, *elements;
    uint64_t elementsRead = 0;
};

} // namespace

std::unique_ptr<KJX_DIC> MorphHeuristics::load(const KJX_CONTEXT& ctx, const char* path) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return nullptr;
    Tables tables(*file, 20);
    auto dic = std::make_unique<MorphHeuristics>();
    std::vector<RuleRange> index;
    if (!tables.complete() || !tables.readIndex(index))
        return nullptr;
    for (const RuleRange& range : index) {
        auto& numbers = dic->byPos_.emplace_back(range.count);
        std::iota(numbers.begin(), numbers.end(), range.first);
    }
    for (uint32_t i = 0; i < tables.ruleCount; ++i) {
        const char* record = tables.rules + size_t(i) * kRuleSize;
        Rule rule{{}, be16(record + 10), uint8_t(record[12])};
        const bool ok = tables.readRule(i, [&](const char* e) {
            Element& element = rule.elements.emplace_back();
            element.posCode = be16(e + 16);
            return tables.text(be32(e), be16(e + 4), element.surface) &&
                   tables.text(be32(e + 8), be16(e + 12), element.reading);
        });
        if (!ok)
            return nullptr;
        dic->rules_.push_back(std::move(rule));
    }
    if (ctx.settings.authoring) {
        dic->maxRules_ = size_t(std::max(ctx.settings.authoringMaxRules, 0));
        if (dic->rules_.size() > dic->maxRules_)
            return nullptr;
    }
    return dic;
}

std::span<const uint32_t> MorphHeuristics::rulesFor(uint16_t posCode) const {
    return posCode < byPos_.size() ? std::span<const uint32_t>(byPos_[posCode])
                                   : std::span<const uint32_t>();
}

bool MorphHeuristics::add(const KjxHeuristicWord* words, int count, int percent) {
    if (!words || count < 2 || rules_.size() >= maxRules_)
        return false;
    size_t elements = size_t(count), text = 0;
    for (const Rule& rule : rules_) {
        elements += rule.elements.size();
        for (const Element& e : rule.elements)
            text += e.surface.size() + e.reading.size();
    }
    Rule added{{}, percent, 0};
    for (int i = 0; i < count; ++i) {
        added.elements.push_back({words[i].surface ? words[i].surface : "",
                                  words[i].reading ? words[i].reading : "",
                                  uint16_t(words[i].posCode)});
        text += added.elements.back().surface.size() + added.elements.back().reading.size();
    }
    if (elements >= kElementsPerRule * maxRules_ || text > kTextPerRule * maxRules_)
        return false;

    const auto same = [](const Element& a, const Element& b) {
        return a.posCode == b.posCode && a.surface == b.surface && a.reading == b.reading;
    };
    for (Rule& rule : rules_)
        if (std::equal(rule.elements.begin(), rule.elements.end(), added.elements.begin(),
                       added.elements.end(), same)) {
            rule.percent = int(int64_t(rule.percent) * percent / 100);
            return true;
        }
    const uint16_t first = added.elements[0].posCode;
    if (first >= byPos_.size())
        byPos_.resize(size_t(first) + 1);
    byPos_[first].push_back(uint32_t(rules_.size()));
    rules_.push_back(std::move(added));
    return true;
}

std::unique_ptr<KJX_DIC> PhraseHeuristics::load(const KJX_CONTEXT&, const char* path) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return nullptr;
    Tables tables(*file, 12);
    auto dic = std::make_unique<PhraseHeuristics>();
    dic->modifyingCount_ = uint16_t(file->word(layout::heuristics::kModifyingCount));
    if (!tables.complete() || !tables.readIndex(dic->index_))
        return nullptr;
    for (uint32_t i = 0; i < tables.ruleCount; ++i) {
        const char* record = tables.rules + size_t(i) * kRuleSize;
        Rule rule{{}, be16(record + 10), uint8_t(record[12])};
        const bool ok = tables.readRule(i, [&](const char* e) {
            rule.elements.push_back({uint8_t(e[0]), uint8_t(e[1]), uint8_t(e[2]), {}});
            return tables.text(be32(e + 4), be16(e + 8), rule.elements.back().text);
        });
        if (!ok)
            return nullptr;
        dic->rules_.push_back(std::move(rule));
    }
    return dic;
}

std::span<const PhraseHeuristics::Rule> PhraseHeuristics::rulesFor(unsigned receiving,
                                                                   unsigned modifying) const {
    const size_t at = size_t(modifyingCount_) * receiving + modifying;
    if (at >= index_.size() || (modifying && modifying >= modifyingCount_))
        return {};
    return {rules_.data() + index_[at].first, index_[at].count};
}

bool PhraseHeuristics::Element::matchesText(std::string_view phrase) const {
    switch (mode) {
    case 0:
        return phrase == text;
    case 1:
        return phrase.starts_with(text);
    case 2:
        return phrase.ends_with(text);
    default:
        return false;
    }
}

} // namespace kjx
