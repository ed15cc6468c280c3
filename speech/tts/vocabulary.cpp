#include "speech/tts/vocabulary.h"

#include <cstdlib>
#include <unordered_map>
#include <vector>

namespace tts {
namespace {

template <class Names>
int find(const Names& names, std::string_view name, int missing) {
    static const auto numbers = [&] {
        std::unordered_map<std::string_view, int> map;
        for (size_t i = 0; i < names.size(); ++i)
            map.emplace(names[i], int(i));
        return map;
    }();
    const auto known = numbers.find(name);
    return known == numbers.end() ? missing : known->second;
}

Action readAction(std::string_view name) {
    // The last byte closes the bracket. It cannot be searched for: ー ends in the code of '['.
    const auto inside = [&](std::string_view opening) {
        return name.starts_with(opening)
                   ? name.substr(opening.size(), name.size() - opening.size() - 1)
                   : std::string_view();
    };
    if (const auto text = inside("フレーズ["); !text.empty()) {
        const size_t comma = text.find(',');
        return {ActionKind::Phrase, {}, text.substr(0, comma), std::atoi(text.data() + comma + 1)};
    }
    if (const auto formula = inside("単独変化("); !formula.empty())
        return {ActionKind::Change, formula};
    if (const auto formula = inside("融合("); !formula.empty())
        return {ActionKind::Fuse, formula};
    if (name == "複合")
        return {ActionKind::Compound};
    if (name == "結合")
        return {ActionKind::Join};
    return {name == "助数融合" ? ActionKind::FuseCounter : ActionKind::Nothing};
}

} // namespace

const std::array<const char*, 7> kForms = {"未然", "連用", "終止",  "連体",
                                           "仮定", "命令", "無活用"};

int ClassNumberOf(std::string_view accentClass) {
    return find(kClassNames, accentClass, kUnknownClass);
}

int AtPatternNumber(std::string_view name) {
    return find(kPatternNames, name, -1);
}

const Action& actionOf(int number) {
    static const std::vector<Action> actions = [] {
        std::vector<Action> all;
        for (const char* name : kActions)
            all.push_back(readAction(name));
        all.emplace_back(); // for numbers out of range
        return all;
    }();
    return actions[number >= 0 && number < int(kActions.size()) ? number : kActions.size()];
}

} // namespace tts
