#include "speech/tts/compilers/rulefile.h"

#include "speech/dict/codepage.h"
#include "speech/dict/masks.h"
#include "speech/tts/rule_header.h"
#include "speech/tts/rules.h"

#include <algorithm>
#include <array>

namespace accentrules {
namespace {

constexpr size_t kPlainBytes = 1024, kFilterSize = 512;
constexpr uint16_t kMore = 0x8000, kPattern = 0x4000;

std::string encoded(const std::string& utf8) {
    int lost = 0;
    auto text = speech::toCodePage932(utf8, &lost);
    if (lost)
        throw SourceError("a character that the code page lacks in " + utf8);
    return text;
}

template <class Names>
int numberOf(const Names& names, const std::string& name) {
    const auto text = encoded(name);
    const auto known =
        std::find_if(names.begin(), names.end(), [&](const char* n) { return text == n; });
    return known == names.end() ? -1 : int(known - names.begin());
}

template <class Names>
int requireNumber(const Names& names, const std::string& name) {
    const int number = numberOf(names, name);
    if (number < 0)
        throw SourceError("unknown name " + name);
    return number;
}

bool isPattern(const std::string& name) {
    return name.find('*') != name.npos;
}

void big(std::string& out, int value) {
    out += {char(value >> 8), char(value)};
}

void little(std::string& out, uint32_t value) {
    for (int i = 0; i < 4; ++i)
        out += char(value >> 8 * i);
}

class RuleCompiler {
public:
    RuleCompiler(const RuleSource& source, Kind kind) : source_(source), kind_(kind) {}

    std::string compile();

private:
    int listNumber(const std::string& name);
    void addClasses(const std::vector<std::string>& classes);
    void addNames(const std::vector<std::string>& names, bool forms);
    uint8_t maskOf(const WordCondition& word) const;
    void addTests(const WordCondition& word);
    void addRule(const SourceRule& rule, bool wordByWord);
    tts::ClassSet ownClasses(const SourceRule& rule, bool& open) const;
    std::string filterOf(const SourceGroup* group) const;
    std::string phraseIndex() const;

    const RuleSource& source_;
    Kind kind_;
    std::string rules_, code_, listIndex_, lists_;
    std::vector<std::string> listNames_;
};

int RuleCompiler::listNumber(const std::string& name) {
    const auto known = std::find(listNames_.begin(), listNames_.end(), name);
    if (known != listNames_.end())
        return int(known - listNames_.begin());
    const auto list = source_.lists.find(name);
    if (list == source_.lists.end())
        throw SourceError("unknown list " + name);
    listIndex_ += {char(lists_.size()), char(lists_.size() >> 8)};
    for (const std::string& item : list->second) {
        if (!isPattern(item)) {
            big(lists_, requireNumber(tts::kClassNames, item));
            continue;
        }
        for (size_t i = 0; i < tts::kClassNames.size(); ++i)
            if (tts::matches(tts::kClassNames[i], encoded(item)))
                big(lists_, int(i));
    }
    big(lists_, 0xFFFF);
    listNames_.push_back(name);
    return int(listNames_.size()) - 1;
}

void RuleCompiler::addClasses(const std::vector<std::string>& classes) {
    for (size_t i = 0; i < classes.size(); ++i) {
        const int more = i + 1 < classes.size() ? kMore : 0;
        if (classes[i].starts_with('@')) {
            big(code_, more | kPattern | 'G');
            big(code_, listNumber(classes[i]));
        } else if (isPattern(classes[i])) {
            code_ += char((more | kPattern) >> 8);
            code_ += encoded(classes[i]) + '\0';
        } else
            big(code_, more | requireNumber(tts::kClassNames, classes[i]));
    }
}

void RuleCompiler::addNames(const std::vector<std::string>& names, bool forms) {
    for (size_t i = 0; i < names.size(); ++i) {
        const int more = i + 1 < names.size() ? kMore : 0;
        const int number =
            forms ? numberOf(tts::kForms, names[i]) : numberOf(tts::kPartOfSpeechNames, names[i]);
        if (number >= 0)
            big(code_, more | number);
        else if (!isPattern(names[i]))
            throw SourceError("unknown name " + names[i]);
        else {
            code_ += char((more | kPattern) >> 8);
            if (!forms)
                code_ += '\0';
            code_ += encoded(names[i]) + '\0';
        }
    }
}

uint8_t RuleCompiler::maskOf(const WordCondition& word) const {
    return uint8_t(0x10 * !word.classes.empty() | 0x08 * !word.forms.empty() |
                   0x80 * !word.surface.empty() | 0x40 * !word.kana.empty() |
                   0x20 * !word.partsOfSpeech.empty() | 0x04 * !word.patterns.empty() |
                   0x02 * !word.moras.empty() | 0x01 * !word.accent.empty());
}

void RuleCompiler::addTests(const WordCondition& word) {
    addClasses(word.classes);
    addNames(word.forms, true);
    if (!word.surface.empty())
        code_ += encoded(word.surface) + '\0';
    if (!word.kana.empty())
        code_ += encoded(word.kana) + '\0';
    addNames(word.partsOfSpeech, false);
    for (size_t i = 0; i < word.patterns.size(); ++i)
        big(code_, (i + 1 < word.patterns.size() ? kMore : 0) |
                       requireNumber(tts::kPatternNames, word.patterns[i]));
    if (!word.moras.empty())
        code_ += word.moras + '\0';
    if (!word.accent.empty())
        code_ += char(requireNumber(tts::kAccentConditions, word.accent));
}

void RuleCompiler::addRule(const SourceRule& rule, bool wordByWord) {
    const size_t width = rule.words.size() - 1;
    little(rules_, uint32_t(code_.size()) | uint32_t(width) << 30);
    for (size_t i = 0; i < std::min<size_t>(width + 1, 3); ++i)
        code_ += char(maskOf(rule.words[i]));
    if (width == 3 && maskOf(rule.words[3]))
        throw SourceError("the fourth word has no conditions");
    code_ += char(0x80 * rule.restart | 0x40 * wordByWord);
    for (const WordCondition& word : rule.words)
        addTests(word);
    big(code_, requireNumber(tts::kAssignableClasses, rule.assignedClass));
    big(code_, requireNumber(tts::kActions, rule.action));
}

/// Classes of the word that the rule is about. `open` is set when that is any class.
tts::ClassSet RuleCompiler::ownClasses(const SourceRule& rule, bool& open) const {
    tts::ClassSet set;
    auto classes = rule.words[rule.words.size() > 1].classes;
    open |= classes.empty();
    for (size_t i = 0; i < classes.size(); ++i) {
        if (classes[i].starts_with('@')) {
            const auto& list = source_.lists.at(classes[i]);
            classes.insert(classes.end(), list.begin(), list.end());
            continue;
        }
        const auto pattern = encoded(classes[i]);
        for (size_t c = 0; c < tts::kClassNames.size(); ++c)
            if (tts::matches(tts::kClassNames[c], pattern))
                set.set(c);
    }
    return set;
}

std::string RuleCompiler::filterOf(const SourceGroup* group) const {
    tts::ClassSet classes;
    bool open = false;
    if (group)
        for (const SourceRule& rule : group->rules)
            classes |= ownClasses(rule, open);
    std::string filter;
    if (open || classes.count() * 2 + 2 > kFilterSize)
        filter = std::string("@*") + '\0';
    else
        for (size_t c = 0; c < classes.size(); ++c)
            if (classes[c])
                big(filter, int(c));
    big(filter, 0xFFFF);
    filter.resize(kFilterSize);
    return filter;
}

/// All phrase rules have one level: per class the first one that can apply.
std::string RuleCompiler::phraseIndex() const {
    std::vector<int> first(tts::kClassNames.size(), -1);
    int number = 0;
    for (const SourceGroup& group : source_.groups)
        for (const SourceRule& rule : group.rules) {
            bool open = false;
            const auto classes = ownClasses(rule, open);
            for (size_t c = 0; c < first.size(); ++c)
                if (first[c] < 0 && (open || classes[c]))
                    first[c] = number;
            ++number;
        }
    std::string index;
    for (const int rule : first)
        for (int level = 0; level < tts::kPhraseLevels; ++level)
            little(index, uint32_t(level == tts::kFirstPhraseLevel ? rule : -1));
    return index;
}

std::string RuleCompiler::compile() {
    std::vector<uint32_t> groups;
    for (const SourceGroup& group : source_.groups) {
        groups.push_back(uint32_t(rules_.size() / 4));
        for (const SourceRule& rule : group.rules)
            try {
                addRule(rule, group.wordByWord);
            } catch (const SourceError& error) {
                throw SourceError("line " + std::to_string(rule.line) + ": " + error.what());
            }
    }
    if (kind_ == Kind::WordRules && groups.size() > tts::kRuleGroups)
        throw SourceError("too many groups");
    groups.resize(tts::kRuleGroups, uint32_t(rules_.size() / 4)); // behind the last rule: not used

    std::string file(kPlainBytes, '\0');
    const auto put = [&](size_t at, uint32_t value) {
        std::string bytes;
        little(bytes, value);
        file.replace(at, 4, bytes);
    };
    const auto area = [&](size_t at, const std::string& bytes) {
        put(at, uint32_t(file.size()));
        file += bytes;
    };
    file.replace(tts::kVersionAt, 3, "2.2");
    area(tts::kRulesAt, rules_);
    area(tts::kCodeAt, code_);
    area(tts::kListIndexAt, listIndex_);
    area(tts::kListsAt, lists_);
    put(tts::kListsEndAt, uint32_t(file.size()));
    if (kind_ == Kind::WordRules) {
        for (int g = 0; g < tts::kRuleGroups; ++g)
            put(tts::kGroupsAt + 4 * g, groups[g]);
        std::string filters = filterOf(nullptr); // row 0 belongs to no group
        for (const SourceGroup& group : source_.groups)
            filters += filterOf(&group);
        area(tts::kFiltersAt, filters);
    } else {
        area(tts::kPhraseIndexAt, phraseIndex());
        file[tts::kHighestLevelAt] = char(tts::kFirstPhraseLevel);
    }
    for (size_t i = kPlainBytes; i < file.size(); ++i)
        file[i] = char(file[i] ^ speech::kRuleMask);
    return file;
}

} // namespace

std::string compileRules(const RuleSource& source, Kind kind) {
    return RuleCompiler(source, kind).compile();
}

} // namespace accentrules
