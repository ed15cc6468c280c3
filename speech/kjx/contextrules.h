#pragma once
// Some readings depend on the words and phrases around them: 行 is い after へ, 中 after a verbal
// noun is not じゅう. The rules here change the cost of such readings.

#include "speech/kjx/morphcell.h"

namespace kjx {

class ContextRules {
public:
    explicit ContextRules(KJX_CONTEXT& ctx)
        : ctx_(ctx), connections_(ctx.dics.get<ConnectionRules>()) {}

    /// The change of cost for a sequence of words that fills a phrase. The phrase before it has the
    /// class `previousPhrase`; `changed` becomes true when any rule applied.
    int judge(const KJX_TARGET& target, const KJX_MORPH* morphs, size_t count,
              std::optional<uint16_t> previousPhrase, bool& changed);

private:
    /// What the rules need to know of a word; found out once for each.
    struct Facts {
        ContextRows rows;
        int16_t ruleBefore = -1, ruleAfter = -1; // of connect.dic, with this word as the neighbour
        int32_t posCost = 0, percent = 0;
        VariantRecord variants{};
    };

    const Facts& factsOf(const KJX_TARGET& target, const KJX_MORPH& morph);

    KJX_CONTEXT& ctx_;
    const ConnectionRules* connections_;
    std::vector<Facts> facts_;
};

} // namespace kjx
