#include "speech/tts/rules.h"

#include <algorithm>
#include <cstdlib>

namespace tts {
namespace {

bool matchesAny(std::string_view text, const std::vector<std::string>& patterns) {
    return std::any_of(patterns.begin(), patterns.end(), [&](auto& p) { return matches(text, p); });
}

/// The part of speech that rules compare: its class, of a particle the particle itself.
std::string_view comparedPartOfSpeech(std::string_view posText) {
    const size_t first = posText.find(';');
    if (first == posText.npos || posText.empty())
        return {};
    const auto major = posText.substr(1, first - 1);
    if (major != "助詞")
        return major;
    const auto word = posText.substr(posText.find(';', first + 1) + 1);
    return word.substr(0, word.find(')'));
}

/// 自立: a word that can begin a phrase.
bool isIndependent(const TTS_WORD& word, std::string_view partOfSpeech) {
    static const std::vector<std::string> dependent = {"*助詞*", "*助動*", "*語尾*", "*接尾*",
                                                       "*接頭*"};
    static const std::vector<std::string> marks = {"ACスペース", "AC読点", "AC句点", "AC接続記号",
                                                   "AC罫線",     "AC文頭", "AC文末", "AC*括弧"};
    static const std::vector<std::string> always = {"AC形容動詞", "AC時詞",  "AC文節*", "AC形容*",
                                                    "AC形動*",    "AC五段*", "AC一段*", "ACサ変*",
                                                    "AC特別*",    "*名詞-*", "*名詞"};
    return (!matchesAny(partOfSpeech, dependent) && !matchesAny(word.accentClass, marks)) ||
           matchesAny(word.accentClass, always);
}

bool holdsPartOfSpeech(const TTS_WORD& word, std::string_view name) {
    if (name.starts_with('('))
        return matches(word.posText, name);
    const auto compared = comparedPartOfSpeech(word.posText);
    if (matches(compared, name))
        return true;
    if (name == "自立")
        return isIndependent(word, compared);
    return name == "付属" && (matches(compared, "*助詞*") || matches(compared, "*助動*"));
}

} // namespace

bool holdsMoras(std::string_view condition, int moras) {
    if (condition.size() < 4)
        return false;
    if (condition[3] == 'M')
        return moras >= 6 && moras <= 8;
    if (condition[3] == 'L')
        return moras >= 9;
    const auto comparison = condition.substr(0, 3);
    const int n = std::atoi(std::string(condition.substr(3)).c_str());
    return (comparison == "m==" && moras == n) || (comparison == "m!=" && moras != n) ||
           (comparison == "m>=" && moras >= n) || (comparison == "m<=" && moras <= n);
}

bool holdsAccent(int condition, int ac, int mora) {
    const bool middle = ac != 0 && ac != 1 && ac != mora;
    const bool conditions[] = {
        ac != 0,
        ac != 1,
        ac != 2,
        ac != 3,
        ac != 4,
        ac == 0,
        ac == 1,
        ac == 2,
        ac == 3,
        ac == 4,
        ac <= 1,
        ac <= 2,
        ac >= 2,
        ac >= 3,
        ac == 1 && ac != mora,
        ac == 2 && ac != mora,
        ac == 3 && ac != mora,
        ac == 4 && ac != mora,
        ac >= 2 && ac != mora,
        ac >= 3 && ac != mora,
        ac != mora,
        ac == mora,
        ac <= mora,
        ac > mora,
        ac <= mora && ac != 0,
        ac == 1,
        middle,
        ac != 1 && ac == mora,
        ac != 1,
        !middle,
        ac == 1 || ac != mora,
        ac < mora / 3,
        mora / 3 <= ac && ac < mora / 3 * 2,
        ac >= 2 * mora / 3,
    };
    static_assert(std::size(conditions) == kAccentConditions.size());
    return condition >= 0 && condition < int(std::size(conditions)) && conditions[condition];
}

bool WordTest::holdsClass(const TTS_WORD& word) const {
    if (!testsClass)
        return true;
    return word.classNumber < kUnknownClass ? classes[word.classNumber]
                                            : matchesAny(word.accentClass, classPatterns);
}

bool WordTest::holds(const TTS_WORD& word) const {
    if (!holdsClass(word) || (!forms.empty() && !matchesAny(word.form, forms)) ||
        (!surface.empty() && !matches(word.surface, surface)) ||
        (!kana.empty() && !matches(word.kana, kana)))
        return false;
    if (!partsOfSpeech.empty() &&
        std::none_of(partsOfSpeech.begin(), partsOfSpeech.end(),
                     [&](auto& name) { return holdsPartOfSpeech(word, name); }))
        return false;
    if (!atPatterns.empty() &&
        std::find_first_of(atPatterns.begin(), atPatterns.end(), word.atPatterns.begin(),
                           word.atPatterns.end()) == atPatterns.end())
        return false;
    return (moras.empty() || holdsMoras(moras, word.moraCount)) &&
           (accentCondition < 0 || holdsAccent(accentCondition, word.lastAccent(), word.moraCount));
}

bool Rule::MatchRule(const WordChain& words, int index) const {
    if (!own().holdsClass(words[index])) // most rules end here
        return false;
    int at = tests.size() > 1 ? words[index].prev : index;
    for (const WordTest& test : tests) {
        if (at < 0 || !test.holds(words[at]))
            return false;
        at = words[at].next;
    }
    return true;
}

bool RuleFile::Group::isOpenTo(const TTS_WORD& word) const {
    return word.classNumber < kUnknownClass ? classes[word.classNumber]
                                            : matchesAny(word.accentClass, classPatterns);
}

const Rule* RuleFile::phraseRule(const WordChain& words, int index) const {
    const int number = words[index].classNumber;
    if (number >= int(phraseIndex_.size()))
        return nullptr;
    for (int level = kFirstPhraseLevel; level <= highestLevel_; ++level) {
        const int first = phraseIndex_[number][level];
        for (int i = first; i >= 0 && i < int(rules_.size()); ++i) {
            const Rule& rule = rules_[i];
            if (rule.MatchRule(words, index))
                return &rule;
            // Below the highest level the rules of a class stand together.
            if (level < highestLevel_ && !rule.own().holdsClass(words[index]))
                break;
        }
    }
    return nullptr;
}

} // namespace tts
