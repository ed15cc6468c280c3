#pragma once
// Reads the accent rules as people write them (resources/speech/accent/README.md).

#include <istream>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

namespace accentrules {

struct SourceError : std::runtime_error {
    using runtime_error::runtime_error;
};

/// What a rule asks of one word. All texts are UTF-8.
struct WordCondition {
    std::vector<std::string> classes; // names, patterns with '*', lists with '@'
    std::vector<std::string> forms, partsOfSpeech, patterns;
    std::string surface, kana, moras, accent;
};

struct SourceRule {
    std::vector<WordCondition> words;
    std::string assignedClass, action;
    bool restart = false;
    int line = 0;
};

struct SourceGroup {
    std::string name;
    bool wordByWord = false;
    std::vector<SourceRule> rules;
};

struct RuleSource {
    std::map<std::string, std::vector<std::string>> lists; // of classes, by name with its '@'
    std::vector<SourceGroup> groups;
};

RuleSource readRuleSource(std::istream& in);

} // namespace accentrules
