// Taking another reading of an analysed sentence: the chosen word or phrase is fixed, everything
// that contradicts it is left out, and the graphs are built again.

#include "speech/kjx/analysis.h"
#include "speech/kjx/morphcell.h"

#include <algorithm>

using namespace kjx;

namespace {

bool overlaps(const Stretch& a, const Stretch& b) {
    return a.start < b.start + b.length && b.start < a.start + a.length;
}

KJX_TARGET* targetOf(KJX_CONTEXT* ctx, int start, int length) {
    KJX_TARGET* target = ctx && ctx->cells.ready() ? ctx->target.get() : nullptr;
    return target && start >= 0 && length > 0 && start <= target->length() - length ? target
                                                                                    : nullptr;
}

/// Cells of the words over a stretch that some path uses.
std::vector<uint16_t> wordsAt(KJX_CONTEXT& ctx, const KJX_TARGET& target, int start, int length) {
    std::vector<uint16_t> words;
    for (uint16_t cell = target.positions[size_t(start)].morphs; cell != kNone;) {
        const auto& morph = ctx.cells.at<KJX_MC_ENTRY>(cell);
        if (morph.length == length && morph.inUse)
            words.push_back(cell);
        cell = morph.next;
    }
    return words;
}

bool equals(const char* wanted, int (MorphReader::*field)(char*, int) const,
            const MorphReader& morph) {
    char text[1024];
    if (!wanted)
        return true;
    (morph.*field)(text, sizeof text - 1);
    return std::string_view(text) == wanted;
}

/// Fixes one more choice. Earlier ones stay as long as they do not stand in its way.
bool choose(KJX_CONTEXT& ctx, KJX_TARGET& target, Choice choice, bool bridgeGaps) {
    const std::vector<Choice> before = target.choices;
    std::erase_if(target.choices,
                  [&](const Choice& other) { return overlaps(other.span, choice.span); });
    target.choices.push_back(choice);
    if (analyzeAgain(ctx, target, bridgeGaps))
        return true;
    target.choices = {choice};
    if (before.size() && analyzeAgain(ctx, target, bridgeGaps))
        return true;
    target.choices = before;
    return false;
}

} // namespace

extern "C" {

int KjxAuGetAllMorphPos(KJX_CONTEXT* ctx, int start, int length) {
    const KJX_TARGET* target = targetOf(ctx, start, length);
    return target ? int(wordsAt(*ctx, *target, start, length).size()) : 0;
}

int KjxAuGetMorphDatabyPosition(KJX_CONTEXT* ctx, int start, int length, int n, KjxMorphData* data,
                                int bufferLength) {
    const KJX_TARGET* target = targetOf(ctx, start, length);
    if (!target || !data)
        return 0;
    const auto words = wordsAt(*ctx, *target, start, length);
    const size_t index = size_t(std::max(n, 1)) - 1;
    if (index >= words.size())
        return 0;
    const MorphReader morph(*ctx, words[index]);
    morph.surface(data->surface, bufferLength);
    morph.reading(data->reading, bufferLength);
    morph.pronunciation(data->pronunciation, bufferLength);
    data->posCode = uint16_t(morph.posCode());
    return 1;
}

int KjxAuReSelect(KJX_CONTEXT* ctx, int start, int length, const char*, const char* reading,
                  const char* pronunciation, int posCode, int wholePhrase) {
    KJX_TARGET* target = targetOf(ctx, start, length);
    if (!target)
        return 0;
    Choice choice{{start, length}, {}};
    if (!wholePhrase) {
        for (const uint16_t cell : wordsAt(*ctx, *target, start, length)) {
            const MorphReader morph(*ctx, cell);
            if ((posCode >= kKjxNoPos || posCode == morph.posCode()) &&
                equals(reading, &MorphReader::reading, morph) &&
                equals(pronunciation, &MorphReader::pronunciation, morph))
                choice.words.push_back(cell);
        }
        if (choice.words.empty())
            return 0;
    }
    return choose(*ctx, *target, std::move(choice), false);
}

int KjxAuReSelectwithUnkown(KJX_CONTEXT* ctx, int start, int length, const KjxMorphData* data,
                            int) {
    KJX_TARGET* target = targetOf(ctx, start, length);
    if (!target || !data)
        return 0;
    const auto cell = uint16_t(ctx->cells.used());
    auto* morph = addClassMorph(*ctx, *target, start, length, ctx->settings.others);
    if (!morph)
        return 0;
    const auto text = [](const char* t) { return t ? t : ""; };
    if (data->posCode != kKjxNoPos)
        morph->posCode = data->posCode;
    morph->cost /= 2;
    morph->notRegistered = 1;
    morph->unknownWord = uint16_t(ctx->unknownWords.size());
    ctx->unknownWords.push_back({text(data->reading), text(data->pronunciation)});
    return choose(*ctx, *target, {{start, length}, {cell}}, true);
}

} // extern "C"
