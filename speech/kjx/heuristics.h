#pragma once
// Rules that recognise a run of words (mheuristics.dic) or phrases (pheuristics.dic) and change
// its cost.

#include "speech/kjx/dictionary.h"
#include "speech/kjx/veltkjx.h"

#include <span>

namespace kjx {

struct RuleRange {
    uint32_t first, count;
};

class MorphHeuristics final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::MorphHeuristics;

    struct Element {
        std::string surface, reading; // empty: any
        uint16_t posCode;

        bool matchesText(std::string_view s, std::string_view r) const {
            return (surface.empty() || surface == s) && (reading.empty() || reading == r);
        }
    };
    struct Rule {
        std::vector<Element> elements; // the first is found by part of speech, the others carry it
        int percent;
        uint8_t flag; // only 0 applies
    };

    MorphHeuristics() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    /// Numbers of the rules that begin with a part of speech.
    std::span<const uint32_t> rulesFor(uint16_t posCode) const;
    const Rule& rule(uint32_t number) const { return rules_[number]; }

    /// Adds a rule or scales the equal one. False when the words are too few or the room is used
    /// up.
    bool add(const KjxHeuristicWord* words, int count, int percent);

private:
    std::vector<std::vector<uint32_t>> byPos_;
    std::vector<Rule> rules_;
    size_t maxRules_ = 0; // 0: the rules are fixed
};

class PhraseHeuristics final : public KJX_DIC {
public:
    static constexpr DicType kType = DicType::PhraseHeuristics;

    struct Element {
        uint8_t receiving, modifying; // 0: any
        uint8_t mode;                 // 0 the whole text, 1 its beginning, 2 its end
        std::string text;

        bool matchesText(std::string_view phrase) const;
        bool matchesClass(unsigned u, unsigned k) const {
            return (!receiving || receiving == u) && (!modifying || modifying == k);
        }
    };
    struct Rule {
        std::vector<Element> elements;
        int percent;
        uint8_t flag; // 0: the others follow the first, 1: they precede it
    };

    PhraseHeuristics() : KJX_DIC(kType) {}
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    std::span<const Rule> rulesFor(unsigned receiving, unsigned modifying) const;

private:
    unsigned modifyingCount_ = 0;
    std::vector<RuleRange> index_;
    std::vector<Rule> rules_;
};

} // namespace kjx
