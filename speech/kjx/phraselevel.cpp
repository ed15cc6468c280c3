#include "speech/kjx/phraselevel.h"

#include "speech/kjx/bestpaths.h"
#include "speech/kjx/contextrules.h"
#include "speech/kjx/heuristics.h"

#include <algorithm>

namespace kjx {

namespace {

constexpr int kShortPhrase = 500; // a phrase of one character is seldom right

template <class Iterator>
void sortByCost(Iterator begin, Iterator end) {
    std::stable_sort(begin, end, [](const auto& a, const auto& b) { return a.cost < b.cost; });
}

/// Multiplies the costs of elements `from` to `to`, both included, in a list of running totals, and
/// gives the new total of the list.
template <class Element>
int reweigh(Element* elements, size_t count, size_t from, size_t to, int Element::*total,
            int percent) {
    int before = from ? elements[from - 1].*total : 0;
    int change = 0;
    for (size_t i = from; i < count; ++i) {
        const int own = elements[i].*total - before;
        before = elements[i].*total;
        if (i <= to)
            change += int(int64_t(own) * percent / 100) - own;
        elements[i].*total += change;
    }
    return elements[count - 1].*total;
}

class PhraseRanking {
public:
    PhraseRanking(KJX_CONTEXT& ctx, KJX_TARGET& target)
        : ctx_(ctx),
          target_(target),
          rules_(ctx),
          morphPaths_(MorphSteps(ctx.cells), ctx.settings.morphPruning) {}

    void run() {
        auto& candidates = target_.candidates;
        collectCandidates();
        if (const auto* heuristics = ctx_.dics.get<PhraseHeuristics>()) {
            for (KJX_PL_CANDIDATE& candidate : candidates)
                applyHeuristics(*heuristics, candidate);
            sortByCost(candidates.begin(), candidates.end());
        }
        for (KJX_PL_CANDIDATE& candidate : candidates)
            for (const KJX_PHRASE& phrase : candidate.phrases)
                candidate.cost += phrase.length == 1 ? kShortPhrase : 0;
        sortByCost(candidates.begin(), candidates.end());
        for (KJX_PL_CANDIDATE& candidate : candidates)
            addSequences(candidate);
        sortByCost(candidates.begin(), candidates.end());
        if (candidates.size() > 1)
            candidates.resize(1);
        if (const auto* heuristics = ctx_.dics.get<MorphHeuristics>();
            heuristics && !candidates.empty())
            for (const KJX_PHRASE& phrase : candidates[0].phrases)
                applyHeuristics(*heuristics, phrase);
        for (KJX_PL_CANDIDATE& candidate : candidates)
            for (KJX_PHRASE& phrase : candidate.phrases)
                phrase.sequenceCount = std::min(
                    phrase.sequenceCount, uint32_t(std::max(ctx_.settings.maxMorphSequences, 1)));
    }

private:
    // The words of a phrase, ranked for the phrase before it.
    struct Ranked {
        uint16_t cell;
        std::optional<uint16_t> previous;
        uint32_t first, count;
        int change; // of the best cost, by the context rules
    };

    void collectCandidates() {
        BestPaths paths(PhraseSteps(ctx_, target_), ctx_.settings.phrasePruning);
        paths.start(target_.end);
        for (int i = 0; i < ctx_.settings.phrasePaths && paths.next(); ++i) {
            KJX_PL_CANDIDATE& candidate = target_.candidates.emplace_back();
            candidate.cost = paths.cost();
            int cost = 0;
            for (const auto& step : paths.path()) {
                cost += step.cost;
                if (step.cell == kNone)
                    continue;
                const auto& phrase = ctx_.cells.at<KJX_PC_ENTRY>(step.cell);
                candidate.phrases.push_back({step.cell, phrase.phraseClass, phrase.start,
                                             phrase.length, phrase.cost, cost});
            }
        }
    }

    void addSequences(KJX_PL_CANDIDATE& candidate) {
        std::optional<uint16_t> previous;
        for (KJX_PHRASE& phrase : candidate.phrases) {
            const Ranked& ranked = rankedSequences(phrase, previous);
            phrase.firstSequence = ranked.first;
            phrase.sequenceCount = ranked.count;
            phrase.cost += ranked.change;
            candidate.cost += ranked.change;
            previous = phrase.phraseClass;
        }
    }

    // The candidates share most of their phrases, so each is ranked once.
    const Ranked& rankedSequences(const KJX_PHRASE& phrase, std::optional<uint16_t> previous) {
        for (const Ranked& known : ranked_)
            if (known.cell == phrase.cell && known.previous == previous)
                return known;
        const auto first = uint32_t(target_.sequences.size());
        collectSequences(phrase);
        auto begin = target_.sequences.begin() + first;
        const auto end = target_.sequences.end();
        Ranked ranked{phrase.cell, previous, first, uint32_t(end - begin), 0};
        if (ranked.count) {
            const int best = begin->cost;
            bool changed = false;
            for (auto s = begin; s != end; ++s)
                s->cost += rules_.judge(target_, &target_.morphs[s->firstMorph], s->morphCount,
                                        previous, changed);
            if (changed)
                sortByCost(begin, end);
            ranked.change = begin->cost - best;
            for (auto s = begin; s != end; ++s)
                s->cost += compoundCost(*s);
            sortByCost(begin, end);
        }
        return ranked_.emplace_back(ranked);
    }

    void collectSequences(const KJX_PHRASE& phrase) {
        morphPaths_.start(ctx_.cells.at<KJX_PC_ENTRY>(phrase.cell).states);
        for (int i = 0; i < ctx_.settings.morphPaths && morphPaths_.next(); ++i) {
            const auto first = uint32_t(target_.morphs.size());
            int start = phrase.start, cost = 0;
            for (const auto& step : morphPaths_.path()) {
                cost += step.cost;
                if (step.cell == kNone)
                    continue;
                target_.morphs.push_back({step.cell, uint16_t(start), cost});
                start += ctx_.cells.at<KJX_MC_ENTRY>(step.cell).length;
            }
            target_.sequences.push_back(
                {first, uint16_t(target_.morphs.size() - first), morphPaths_.cost()});
        }
    }

    // Of two ways to cut a compound, the one with fewer single characters is better.
    int compoundCost(const KJX_ML_CANDIDATE& sequence) const {
        int joined = 0, counting = 0, singles = 0;
        for (int i = 0; i < sequence.morphCount; ++i) {
            const auto& morph =
                ctx_.cells.at<KJX_MC_ENTRY>(target_.morphs[sequence.firstMorph + size_t(i)].cell);
            if (!morph.joinable)
                break;
            ++joined;
            counting += morph.counts;
            singles += morph.counts && morph.length == 1;
        }
        return joined >= 2 && counting >= 2 ? singles : 0;
    }

    void applyHeuristics(const PhraseHeuristics& heuristics, KJX_PL_CANDIDATE& candidate) {
        auto& phrases = candidate.phrases;
        const auto matches = [&](const PhraseHeuristics::Element& element, size_t i, bool first) {
            const KJX_PHRASE& phrase = phrases[i];
            return (first || element.matchesClass(ctx_.grammar.receivingOf(phrase.phraseClass),
                                                  ctx_.grammar.modifyingOf(phrase.phraseClass))) &&
                   element.matchesText(
                       target_.text.substr(size_t(phrase.start) * 2, size_t(phrase.length) * 2));
        };
        for (size_t k = 0; k < phrases.size(); ++k) {
            const unsigned u = ctx_.grammar.receivingOf(phrases[k].phraseClass);
            const unsigned m = ctx_.grammar.modifyingOf(phrases[k].phraseClass);
            for (const auto& [receiving, modifying] :
                 {std::pair{u, m}, std::pair{u, 0u}, std::pair{0u, m}, std::pair{0u, 0u}})
                for (const auto& rule : heuristics.rulesFor(receiving, modifying)) {
                    const size_t more = rule.elements.size() - 1;
                    const bool forward = rule.flag == 0;
                    if (rule.flag > 1 || (forward ? k + more >= phrases.size() : k < more) ||
                        !matches(rule.elements[0], k, true))
                        continue;
                    bool all = true;
                    for (size_t j = 0; all && j < more; ++j)
                        all = matches(rule.elements[j + 1], forward ? k + 1 + j : k - 1 - j, false);
                    if (all)
                        candidate.cost =
                            reweigh(phrases.data(), phrases.size(), forward ? k : k - more,
                                    forward ? k + more : k, &KJX_PHRASE::pathCost, rule.percent);
                }
        }
    }

    void applyHeuristics(const MorphHeuristics& heuristics, const KJX_PHRASE& phrase) {
        const auto begin = target_.sequences.begin() + phrase.firstSequence;
        const auto end = begin + phrase.sequenceCount;
        for (auto s = begin; s != end; ++s) {
            KJX_MORPH* morphs = &target_.morphs[s->firstMorph];
            const auto matches = [&](const MorphHeuristics::Element& element, size_t i,
                                     bool first) {
                const auto& morph = ctx_.cells.at<KJX_MC_ENTRY>(morphs[i].cell);
                return (first || element.posCode == morph.posCode) &&
                       element.matchesText(target_.text.substr(size_t(morphs[i].start) * 2,
                                                               size_t(morph.length) * 2),
                                           MorphReader(ctx_, morphs[i].cell).readingText());
            };
            for (size_t k = 0; k < s->morphCount; ++k)
                for (const uint32_t number :
                     heuristics.rulesFor(ctx_.cells.at<KJX_MC_ENTRY>(morphs[k].cell).posCode)) {
                    const auto& rule = heuristics.rule(number);
                    const size_t count = rule.elements.size();
                    bool all = rule.flag == 0 && k + count <= s->morphCount;
                    for (size_t j = 0; all && j < count; ++j)
                        all = matches(rule.elements[j], k + j, j == 0);
                    if (all)
                        s->cost = reweigh(morphs, s->morphCount, k, k + count - 1, &KJX_MORPH::cost,
                                          rule.percent);
                }
        }
        sortByCost(begin, end);
    }

    KJX_CONTEXT& ctx_;
    KJX_TARGET& target_;
    ContextRules rules_;
    BestPaths<MorphSteps> morphPaths_;
    std::vector<Ranked> ranked_;
};

} // namespace

void rankPhrases(KJX_CONTEXT& ctx, KJX_TARGET& target) {
    target.candidates.clear();
    target.sequences.clear();
    target.morphs.clear();
    target.candidate = target.phrase = target.sequence = target.morph = -1;
    for (const Position& position : target.positions) // they may have been ranked before
        for (uint16_t cell = position.morphs; cell != kNone;) {
            auto& word = ctx.cells.at<KJX_MC_ENTRY>(cell);
            word.facts = kNone;
            cell = word.next;
        }
    if (target.end != kNone)
        PhraseRanking(ctx, target).run();
}

void buildOutput(KJX_CONTEXT& ctx, const KJX_TARGET& target) {
    ctx.output.clear();
    followBestPath(PhraseSteps(ctx, target), target.end, [&](uint16_t cell) {
        const auto& phrase = ctx.cells.at<KJX_PC_ENTRY>(cell);
        OutputPhrase& out =
            ctx.output.emplace_back(OutputPhrase{cell, phrase.start, phrase.length, {}});
        int end = phrase.start + phrase.length;
        followBestPath(MorphSteps(ctx.cells), phrase.states, [&](uint16_t word) {
            const int length = ctx.cells.at<KJX_MC_ENTRY>(word).length;
            end -= length;
            out.morphs.push_back({word, end, length});
        });
        std::reverse(out.morphs.begin(), out.morphs.end());
    });
    std::reverse(ctx.output.begin(), ctx.output.end());
}

} // namespace kjx
