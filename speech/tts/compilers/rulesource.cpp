#include "speech/tts/compilers/rulesource.h"

#include <sstream>

namespace accentrules {
namespace {

std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::istringstream in(text);
    for (std::string part; std::getline(in, part, separator);)
        parts.push_back(part);
    return parts;
}

std::vector<std::string> words(const std::string& text) {
    std::vector<std::string> all;
    std::istringstream in(text);
    for (std::string word; in >> word;)
        all.push_back(word);
    return all;
}

/// "接尾AT_パターン１": names with a blank are written with '_'.
std::vector<std::string> patternNames(const std::string& text) {
    auto names = split(text, '|');
    for (auto& name : names)
        if (const size_t blank = name.find('_'); blank != name.npos)
            name[blank] = ' ';
    return names;
}

WordCondition readCondition(const std::string& text) {
    WordCondition word;
    for (const std::string& item : words(text)) {
        const auto value = [&](const char* key) { return item.substr(std::string(key).size()); };
        if (item.starts_with("形="))
            word.forms = split(value("形="), '|');
        else if (item.starts_with("品="))
            word.partsOfSpeech = split(value("品="), '|');
        else if (item.starts_with("型="))
            word.patterns = patternNames(value("型="));
        else if (item.starts_with("字="))
            word.surface = value("字=");
        else if (item.starts_with("音="))
            word.kana = value("音=");
        else if (item.starts_with("m"))
            word.moras = item;
        else if (item.starts_with("ac") || item.starts_with("(ac"))
            word.accent = item;
        else if (item != "*")
            word.classes = split(item, '|');
    }
    return word;
}

SourceRule readRule(const std::string& line, int number) {
    SourceRule rule;
    rule.line = number;
    const size_t arrow = line.find("=>");
    if (arrow == line.npos)
        throw SourceError("no => in the rule");
    for (size_t at = line.find('['); at < arrow; at = line.find('[', at)) {
        const size_t end = line.find(']', at);
        if (end > arrow)
            throw SourceError("a bracket is not closed");
        rule.words.push_back(readCondition(line.substr(at + 1, end - at - 1)));
        at = end;
    }
    const auto result = words(line.substr(arrow + 2));
    if (rule.words.empty() || rule.words.size() > 4 || result.size() < 2)
        throw SourceError("a rule has one to four words, a class and an action");
    rule.assignedClass = result[0];
    rule.action = result[1];
    rule.restart = result.size() > 2 && result[2] == "再";
    return rule;
}

} // namespace

RuleSource readRuleSource(std::istream& in) {
    RuleSource source;
    int number = 0;
    for (std::string line; std::getline(in, line);) {
        ++number;
        line.resize(std::min(line.size(), line.find('#')));
        const auto items = words(line);
        if (items.empty())
            continue;
        try {
            if (items[0] == "==") {
                if (items.size() < 2)
                    throw SourceError("a group needs a name");
                source.groups.push_back({items[1], items.size() > 2 && items[2] == "語順", {}});
            } else if (items[0].starts_with('@')) {
                // A list may go on in further lines of the same name, and hold other lists.
                auto& list = source.lists[items[0]];
                for (size_t i = 2; i < items.size(); ++i)
                    if (!items[i].starts_with('@'))
                        list.push_back(items[i]);
                    else if (const auto other = source.lists.find(items[i]);
                             other != source.lists.end())
                        list.insert(list.end(), other->second.begin(), other->second.end());
                    else
                        throw SourceError("unknown list " + items[i]);
            } else if (source.groups.empty())
                throw SourceError("a rule before the first group");
            else
                source.groups.back().rules.push_back(readRule(line, number));
        } catch (const SourceError& error) {
            throw SourceError("line " + std::to_string(number) + ": " + error.what());
        }
    }
    return source;
}

} // namespace accentrules
