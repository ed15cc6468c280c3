#include "speech/compilers/costs.h"

#include <algorithm>
#include <climits>

namespace speech {
namespace {

constexpr int kUnlikely = 1500;     // connections that cost more are left out of the grammar
constexpr int kFragmentCost = 3000; // a phrase that begins with a particle or an ending
constexpr int kSuffixCost = 6000;   // ... or with a suffix, which leaves a noun that fits
constexpr int kMarkCost = 6000;     // no way around punctuation, so all pay it
constexpr int kMaxDebt = 16000;
constexpr int kMaxRounds = 50;
constexpr int kMaxPercent = 255;
constexpr int kMaxLead = 30; // percent
constexpr int kLeastPosCost = 1000;
constexpr int kUsualBase = 6000;   // of a particle or ending without words of its own
constexpr int kMostPosCost = 3500; // so that a user's word at 100 % beats frequent ones

/// Endings are needed however dear they are.
bool isLikely(const PartOfSpeech& to, int cost) {
    return cost <= kUnlikely || to.ending == PartOfSpeech::Ending::Is;
}

/// The value below which all but a few lie: single odd words do not decide the scale.
int nearlyHighest(std::vector<int>& values) {
    const auto place = values.begin() + std::ptrdiff_t(values.size() * 98 / 100);
    std::nth_element(values.begin(), place, values.end());
    return *place;
}

} // namespace

Costs::Costs(const Grammar& grammar, const FreeLexicon& lexicon, const std::vector<Word>& words)
    : grammar_(grammar), lexicon_(lexicon) {
    const size_t count = grammar.parts().size();
    posCosts_.assign(count, kLeastPosCost);
    bases_.assign(count, 0);
    deviations_.assign(count, 0);
    debts_.assign(count, 0);
    classDebts_.assign(grammar.modifying().size(), 0);
    for (size_t pos = 0; pos < count; ++pos) {
        const PartOfSpeech& part = grammar.parts()[pos];
        if (isDependent(part))
            bases_[pos] = kUsualBase;
        if (part.receiving)
            deviations_[pos] =
                deviation(part.before, grammar.receiving()[size_t(part.receiving)].context);
    }
    scaleWords(words, true);
    findDebts();
    for (size_t k = 1; k < grammar.modifying().size(); ++k)
        for (size_t u = 1; u < grammar.receiving().size(); ++u)
            phraseShift_ = std::max(phraseShift_, -between(int(k), int(u)));
    scaleWords(words, false);
}

/// How much dearer a word class is than another one, on average over what may stand before it.
int Costs::deviation(int context, int other) const {
    const auto& classes = grammar_.modifying();
    int sum = 0;
    for (size_t k = 1; k < classes.size(); ++k)
        sum += lexicon_.connection(classes[k].context, context) -
               lexicon_.connection(classes[k].context, other);
    return sum / std::max(int(classes.size()) - 1, 1);
}

int Costs::connection(const PartOfSpeech& from, const PartOfSpeech& to) const {
    if (to.ending == PartOfSpeech::Ending::Is)
        return deviation(to.before, from.before);
    int least = INT_MAX;
    for (const int behind : from.behind)
        least = std::min(least, lexicon_.connection(behind, to.before) +
                                    (behind == from.before ? 0 : deviation(behind, from.before)));
    return least;
}

bool Costs::mayFollow(const PartOfSpeech& from, const PartOfSpeech& to) const {
    using Ending = PartOfSpeech::Ending;
    if (to.ending == Ending::Is)
        return (from.ending == Ending::Needed || from.ending == Ending::Possible) &&
               from.group == to.group;
    if (from.mark && !to.mark)
        return false;
    if (to.suffix && !from.takesSuffix)
        return false;
    return from.ending != Ending::Needed && isDependent(to) &&
           (from.receiving || isDependent(from));
}

bool Costs::isDependent(const PartOfSpeech& part) const {
    return !part.receiving && !part.special;
}

/// Connections may cost less than nothing. What later words of a phrase give back is paid in
/// advance by the word before them, so that every step costs something and every way costs the same
/// as ever.
void Costs::findDebts() {
    const auto& parts = grammar_.parts();
    struct Link {
        size_t from, to;
        int cost;
    };
    std::vector<Link> links;
    for (size_t from = 0; from < parts.size(); ++from)
        for (size_t to = 0; to < parts.size(); ++to)
            if (mayFollow(parts[from], parts[to]))
                if (const int cost = connection(parts[from], parts[to]); isLikely(parts[to], cost))
                    links.push_back({from, to, cost + bases_[to]});

    bool changed = true;
    for (int round = 0; changed && round < kMaxRounds; ++round) {
        changed = false;
        for (const Link& link : links) {
            // What ends a phrase owes as much as the others of its class: the next phrase pays it.
            const int modifying = parts[link.from].modifying;
            int& debt = modifying ? classDebts_[size_t(modifying)] : debts_[link.from];
            const int needed = std::min(debtOf(int(link.to)) - link.cost, kMaxDebt);
            if (needed > debt) {
                debt = needed;
                changed = true;
            }
        }
    }
}

int Costs::debtOf(int pos) const {
    const int modifying = grammar_.parts()[size_t(pos)].modifying;
    return modifying ? classDebts_[size_t(modifying)] : debts_[size_t(pos)];
}

int Costs::paidByWord(const Word& word) const {
    const PartOfSpeech& part = grammar_.parts()[size_t(word.pos)];
    return isDependent(part)
               ? word.cost + (part.mark ? kMarkCost : 0)
               : word.cost + deviations_[size_t(word.pos)] - debtOf(word.pos) - phraseShift_;
}

void Costs::scaleWords(const std::vector<Word>& words, bool dependent) {
    std::vector<std::vector<int>> costs(posCosts_.size());
    for (const Word& word : words)
        costs[size_t(word.pos)].push_back(paidByWord(word));
    for (size_t pos = 0; pos < costs.size(); ++pos) {
        if (costs[pos].empty() || isDependent(grammar_.parts()[pos]) != dependent)
            continue;
        if (dependent)
            bases_[pos] = *std::ranges::min_element(costs[pos]) - kLeastPosCost;
        const int high = nearlyHighest(costs[pos]) - bases_[pos];
        posCosts_[pos] = std::clamp(high * 100 / kMaxPercent, kLeastPosCost, kMostPosCost);
    }
    // Parts of speech for unknown and users' words alone cost what their word class does elsewhere.
    const auto& parts = grammar_.parts();
    for (size_t pos = 0; pos < parts.size(); ++pos)
        for (size_t like = 0; costs[pos].empty() && like < pos; ++like)
            if (parts[like].before == parts[pos].before && !costs[like].empty())
                posCosts_[pos] = posCosts_[like];
}

int Costs::start(int pos) const {
    const PartOfSpeech& part = grammar_.parts()[size_t(pos)];
    if (part.receiving)
        return 0;
    if (!isDependent(part) || part.ending == PartOfSpeech::Ending::Is)
        return -1;
    const int fragment = part.suffix ? kSuffixCost : kFragmentCost;
    return std::max(bases_[size_t(pos)] - debtOf(pos) - phraseShift_ + fragment, 0);
}

int Costs::step(int from, int to) const {
    const PartOfSpeech &before = grammar_.parts()[size_t(from)],
                       &after = grammar_.parts()[size_t(to)];
    if (!mayFollow(before, after))
        return -1;
    const int cost = connection(before, after);
    return !isLikely(after, cost)
               ? -1
               : std::max(cost + bases_[size_t(to)] + debtOf(from) - debtOf(to), 0);
}

int Costs::between(int modifying, int receiving) const {
    return lexicon_.connection(grammar_.modifying()[size_t(modifying)].context,
                               grammar_.receiving()[size_t(receiving)].context) +
           classDebts_[size_t(modifying)] + phraseShift_;
}

int Costs::percentOf(const Word& word) const {
    const int cost = paidByWord(word) - bases_[size_t(word.pos)];
    const int posCost = posCosts_[size_t(word.pos)];
    // Most long words reach the ceiling, where their usual reading would tie with the rare ones.
    const int lead = std::min((word.lead * 100 + posCost - 1) / posCost, kMaxLead);
    return std::clamp((cost * 100 + posCost / 2) / posCost, 1, kMaxPercent - lead);
}

} // namespace speech
