// The getters of a result: by cursor (KjxEx) and by phrase and morph number.

#include "speech/kjx/context.h"
#include "speech/kjx/graph.h"
#include "speech/kjx/text.h"

#include <cstdio>
#include <cstring>

using namespace kjx;

namespace {

constexpr const char* kNestedText = "<埋め込み文>"; // stands for the sentence in brackets

constexpr const char* kAttributeNames[kAccentAttributeCount] = {
    "前接AT",     "後接AT",     "語幹AT",     "接頭AT",       "接尾AT",       "助数AT",
    "助数音韻AT", "助数濁音AT", "助数和語AT", "敬語接頭おAT", "敬語接頭ごAT", "連濁AT",
    "追加AT1",    "追加AT2",    "追加AT3",    "追加AT4",      "追加AT5"};

int attributeNumber(const char* name) {
    for (int i = 0; name && i < kAccentAttributeCount; ++i)
        if (std::strcmp(kAttributeNames[i], name) == 0)
            return i;
    return -1;
}

int copySurface(const MorphReader& morph, char* buffer, int length) {
    if (!morph.isNested())
        return morph.surface(buffer, length);
    copyText(buffer, length, kNestedText);
    return 1;
}

int sourcePosition(const KJX_TARGET* target, int from, int to, int* start, int* end) {
    if (!target || from < 0 || to > target->length())
        return 0;
    *start = target->positions[size_t(from)].sourceOffset;
    *end = target->positions[size_t(to)].sourceOffset;
    return 1;
}

template <class T>
bool inRange(int index, const std::vector<T>& list) {
    return index >= 0 && size_t(index) < list.size();
}

// ---- cursor --------------------------------------------------------------------------------

KJX_PL_CANDIDATE* currentCandidate(KJX_TARGET* t) {
    return t && inRange(t->candidate, t->candidates) ? &t->candidates[size_t(t->candidate)]
                                                     : nullptr;
}

KJX_PHRASE* currentPhrase(KJX_TARGET* t) {
    auto* candidate = currentCandidate(t);
    return candidate && inRange(t->phrase, candidate->phrases)
               ? &candidate->phrases[size_t(t->phrase)]
               : nullptr;
}

KJX_ML_CANDIDATE* currentSequence(KJX_TARGET* t) {
    const auto* phrase = currentPhrase(t);
    return phrase && t->sequence >= 0 && uint32_t(t->sequence) < phrase->sequenceCount
               ? &t->sequences[phrase->firstSequence + size_t(t->sequence)]
               : nullptr;
}

const KJX_MORPH* currentMorph(KJX_TARGET* t) {
    const auto* sequence = currentSequence(t);
    return sequence && t->morph >= 0 && t->morph < sequence->morphCount
               ? &t->morphs[sequence->firstMorph + size_t(t->morph)]
               : nullptr;
}

/// Asks the current morph, which can be read while the result is pinned.
template <class Ask>
int askMorph(KJX_CONTEXT* ctx, KJX_TARGET* target, int failure, Ask ask) {
    const KJX_MORPH* morph = ctx && ctx->pins ? currentMorph(target) : nullptr;
    return morph ? ask(MorphReader(*ctx, morph->cell)) : failure;
}

// ---- numbers -------------------------------------------------------------------------------

const OutputPhrase* outputPhrase(const KJX_CONTEXT* ctx, int phrase) {
    return ctx && inRange(phrase, ctx->output) ? &ctx->output[size_t(phrase)] : nullptr;
}

/// Asks a morph by number; a phrase without morphs answers for itself.
template <class Ask, class AskPhrase>
int askMorph(KJX_CONTEXT* ctx, int phrase, int morph, int failure, AskPhrase askPhrase, Ask ask) {
    const OutputPhrase* p = outputPhrase(ctx, phrase);
    if (!p)
        return failure;
    if (p->morphs.empty())
        return morph == 0 ? askPhrase(*p) : failure;
    return inRange(morph, p->morphs) ? ask(MorphReader(*ctx, p->morphs[size_t(morph)].cell))
                                     : failure;
}

template <class Ask>
int askText(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length, Ask ask) {
    const auto empty = [&](const OutputPhrase&) {
        copyText(buffer, length, {});
        return 1;
    };
    return askMorph(ctx, phrase, morph, 0, empty, ask);
}

std::string_view phraseText(const KJX_CONTEXT* ctx, const OutputPhrase& phrase) {
    return ctx->target->text.substr(size_t(phrase.start) * 2, size_t(phrase.length) * 2);
}

template <class Range>
int setPosition(const Range* range, int* start, int* end) {
    if (!range)
        return 0;
    *start = range->start;
    *end = range->start + range->length;
    return 1;
}

/// The option texts at the boundaries from `from` up to `to`, joined.
int copyOptions(const KJX_CONTEXT* ctx, int from, int to, char* buffer, int length) {
    std::string text;
    for (int i = from; i < to; ++i)
        if (const Annotation* note = ctx->target->positions[size_t(i)].find(Annotation::Option))
            text += note->text;
    const bool fits = length >= 0 && text.size() <= size_t(length);
    copyText(buffer, length, fits ? text : std::string());
    return fits;
}

} // namespace

extern "C" {

KJX_TARGET* KjxExGetTopTarget(KJX_CONTEXT* ctx) {
    return ctx ? ctx->target.get() : nullptr;
}

int KjxExGetPlCandidateNum(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    return ctx && target ? int(target->candidates.size()) : -1;
}

int KjxExSetCurPlCandidate(KJX_CONTEXT* ctx, KJX_TARGET* target, int index) {
    if (!ctx || !target || !inRange(index, target->candidates))
        return 0;
    target->candidate = index;
    target->phrase = target->sequence = target->morph = -1;
    return 1;
}

int KjxExGetPhraseNum(KJX_CONTEXT*, KJX_TARGET* target) {
    const auto* candidate = currentCandidate(target);
    return candidate ? int(candidate->phrases.size()) : -1;
}

int KjxExGetPlCandidateCost(KJX_CONTEXT*, KJX_TARGET* target) {
    const auto* candidate = currentCandidate(target);
    return candidate ? candidate->cost : -1;
}

int KjxExGetPlCandidateDepCost(KJX_CONTEXT*, KJX_TARGET* target) {
    const auto* candidate = currentCandidate(target);
    return candidate ? candidate->dependencyCost : -1;
}

int KjxExSetCurPhrase(KJX_CONTEXT*, KJX_TARGET* target, int index) {
    const auto* candidate = currentCandidate(target);
    if (!candidate || !inRange(index, candidate->phrases))
        return 0;
    target->phrase = index;
    target->sequence = target->morph = -1;
    return 1;
}

int KjxExSetCurPhraseNext(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    if (!target)
        return 0;
    if (KjxExSetCurPhrase(ctx, target, target->phrase + 1))
        return 1;
    target->sequence = target->morph = -1;
    return 0;
}

int KjxExGetMlCandidateNum(KJX_CONTEXT*, KJX_TARGET* target) {
    const auto* phrase = currentPhrase(target);
    return phrase ? int(phrase->sequenceCount) : -1;
}

int KjxExSetCurMlCandidate(KJX_CONTEXT*, KJX_TARGET* target, int index) {
    const auto* phrase = currentPhrase(target);
    if (!phrase || index < 0 || uint32_t(index) >= phrase->sequenceCount)
        return 0;
    target->sequence = index;
    target->morph = -1;
    return 1;
}

int KjxExGetMorphNum(KJX_CONTEXT*, KJX_TARGET* target) {
    const auto* sequence = currentSequence(target);
    return sequence ? sequence->morphCount : -1;
}

int KjxExSetCurMorph(KJX_CONTEXT*, KJX_TARGET* target, int index) {
    const auto* sequence = currentSequence(target);
    if (!sequence || index < 0 || index >= sequence->morphCount)
        return 0;
    target->morph = index;
    return 1;
}

// It never moved on, and callers step with KjxExSetCurMorph.
int KjxExSetCurMorphNext(KJX_CONTEXT*, KJX_TARGET* target) {
    return currentMorph(target) != nullptr;
}

int KjxExGetHyouki(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length) {
    return askMorph(ctx, target, 0,
                    [&](const MorphReader& m) { return copySurface(m, buffer, length); });
}

int KjxExGetKana(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length) {
    return askMorph(ctx, target, 0,
                    [&](const MorphReader& m) { return m.reading(buffer, length); });
}

int KjxExGetHat(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length) {
    return askMorph(ctx, target, 0,
                    [&](const MorphReader& m) { return m.pronunciation(buffer, length); });
}

int KjxExGetAcc(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length) {
    return askMorph(ctx, target, 0, [&](const MorphReader& m) { return m.accent(buffer, length); });
}

int KjxExGetAccType(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length) {
    return askMorph(ctx, target, 0,
                    [&](const MorphReader& m) { return m.accentClass(buffer, length); });
}

int KjxExGetPosCode(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    return askMorph(ctx, target, 0, [](const MorphReader& m) { return m.posCode(); });
}

int KjxExIsUnknown(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    return askMorph(ctx, target, 0, [](const MorphReader& m) { return m.isUnknown(); });
}

int KjxExIsUnknownWord(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    return askMorph(ctx, target, 0, [](const MorphReader& m) { return m.isUnknownWord(); });
}

int KjxExIsNotRegisteredWord(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    return askMorph(ctx, target, 0, [](const MorphReader& m) { return m.isNotRegistered(); });
}

int KjxExIsNested(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    return askMorph(ctx, target, 0, [](const MorphReader& m) { return m.isNested(); });
}

KJX_TARGET* KjxExGetTarget(KJX_CONTEXT*, KJX_TARGET* target) {
    const KJX_MORPH* morph = currentMorph(target);
    const Annotation* note =
        morph ? target->positions[morph->start].find(Annotation::Nested) : nullptr;
    return note ? note->target.get() : nullptr;
}

int KjxExGetPhraseClassStr(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    return ctx && target;
}

int KjxExGetPhraseHyouki() {
    return 1;
}

int KjxExGetMorphPosition(KJX_CONTEXT* ctx, KJX_TARGET* target, int* start, int* end) {
    *start = *end = 0;
    const KJX_MORPH* morph = ctx && ctx->pins ? currentMorph(target) : nullptr;
    if (!morph)
        return 0;
    *start = morph->start;
    *end = morph->start + ctx->cells.at<KJX_MC_ENTRY>(morph->cell).length;
    return 1;
}

int KjxExGetMorphSrcPosition(KJX_CONTEXT* ctx, KJX_TARGET* target, int* start, int* end) {
    int from, to;
    return KjxExGetMorphPosition(ctx, target, &from, &to) &&
           sourcePosition(target, from, to, start, end);
}

int KjxExClearCandidates(KJX_CONTEXT* ctx) {
    if (!ctx)
        return 0;
    if (ctx->target && !ctx->debug.keepCandidates)
        ctx->target->clearResult();
    return 1;
}

int KjxExGetAT(KJX_CONTEXT* ctx, KJX_TARGET* target, const char* name) {
    const int attribute = attributeNumber(name);
    return attribute < 0 ? -1 : askMorph(ctx, target, -1, [&](const MorphReader& m) {
        return m.accentAttribute(attribute);
    });
}

int KjxGetAT(KJX_CONTEXT* ctx, int phrase, int morph, const char* name) {
    const int attribute = attributeNumber(name);
    return attribute < 0 ? -1
                         : askMorph(
                               ctx, phrase, morph, -1, [](const OutputPhrase&) { return 0; },
                               [&](const MorphReader& m) { return m.accentAttribute(attribute); });
}

// One getter an attribute, in both views.
#define ATTRIBUTE_GETTERS(name, attribute)                                                         \
    int KjxExGet##name(KJX_CONTEXT* ctx, KJX_TARGET* target) {                                     \
        return KjxExGetAT(ctx, target, kAttributeNames[attribute]);                                \
    }                                                                                              \
    int KjxGet##name(KJX_CONTEXT* ctx, int phrase, int morph) {                                    \
        return KjxGetAT(ctx, phrase, morph, kAttributeNames[attribute]);                           \
    }
ATTRIBUTE_GETTERS(PrevAT, kAtPrevious)
ATTRIBUTE_GETTERS(PostAT, kAtNext)
ATTRIBUTE_GETTERS(GokanAT, kAtStem)
ATTRIBUTE_GETTERS(PfxAT, kAtPrefix)
ATTRIBUTE_GETTERS(SfxAT, kAtSuffix)
ATTRIBUTE_GETTERS(JosuuAT, kAtCounter)
ATTRIBUTE_GETTERS(JosuuOninAT, kAtCounterSound)
ATTRIBUTE_GETTERS(JosuuDakuonAT, kAtCounterVoicing)
ATTRIBUTE_GETTERS(JosuuWagoAT, kAtCounterNative)
ATTRIBUTE_GETTERS(Keigo_OAT, kAtHonorificO)
ATTRIBUTE_GETTERS(Keigo_GoAT, kAtHonorificGo)
ATTRIBUTE_GETTERS(RendakuAT, kAtSequentialVoicing)
ATTRIBUTE_GETTERS(TsuikaAT1, kAtMore1)
ATTRIBUTE_GETTERS(TsuikaAT2, kAtMore1 + 1)
ATTRIBUTE_GETTERS(TsuikaAT3, kAtMore1 + 2)
ATTRIBUTE_GETTERS(TsuikaAT4, kAtMore1 + 3)
ATTRIBUTE_GETTERS(TsuikaAT5, kAtMore1 + 4)
#undef ATTRIBUTE_GETTERS

int KjxGetPhraseNum(KJX_CONTEXT* ctx) {
    return ctx ? int(ctx->output.size()) : 0;
}

int KjxGetMorphNum(KJX_CONTEXT* ctx, int phrase) {
    const OutputPhrase* p = outputPhrase(ctx, phrase);
    return p ? std::max(int(p->morphs.size()), 1) : -1;
}

int KjxGetHyouki(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length) {
    return askMorph(
        ctx, phrase, morph, 0,
        [&](const OutputPhrase& p) {
            copyText(buffer, length, phraseText(ctx, p));
            return 1;
        },
        [&](const MorphReader& m) { return copySurface(m, buffer, length); });
}

int KjxGetKana(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length) {
    return askText(ctx, phrase, morph, buffer, length,
                   [&](const MorphReader& m) { return m.reading(buffer, length); });
}

int KjxGetHat(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length) {
    return askText(ctx, phrase, morph, buffer, length,
                   [&](const MorphReader& m) { return m.pronunciation(buffer, length); });
}

int KjxGetAcc(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length) {
    return askText(ctx, phrase, morph, buffer, length,
                   [&](const MorphReader& m) { return m.accent(buffer, length); });
}

int KjxGetAccType(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length) {
    return askText(ctx, phrase, morph, buffer, length,
                   [&](const MorphReader& m) { return m.accentClass(buffer, length); });
}

int KjxGetPosCode(KJX_CONTEXT* ctx, int phrase, int morph) {
    return askMorph(
        ctx, phrase, morph, kKjxNoPos,
        [&](const OutputPhrase&) { return int(ctx->settings.symbols.pos.code); },
        [](const MorphReader& m) { return m.posCode(); });
}

int KjxIsUnknown(KJX_CONTEXT* ctx, int phrase, int morph) {
    return askMorph(
        ctx, phrase, morph, 0, [](const OutputPhrase&) { return 1; },
        [](const MorphReader& m) { return m.isUnknown(); });
}

int KjxIsUnknownWord(KJX_CONTEXT* ctx, int phrase, int morph) {
    return askMorph(
        ctx, phrase, morph, 0, [](const OutputPhrase&) { return 1; },
        [](const MorphReader& m) { return m.isUnknownWord(); });
}

int KjxIsNotRegisteredWord(KJX_CONTEXT* ctx, int phrase, int morph) {
    return askMorph(
        ctx, phrase, morph, 0, [](const OutputPhrase&) { return 1; },
        [](const MorphReader& m) { return m.isNotRegistered(); });
}

int KjxGetPhraseHyouki(KJX_CONTEXT* ctx, int phrase, char* buffer, int length) {
    // The surfaces of the morphs are the text of the phrase. Once one does not fit, none after it
    // is written.
    const OutputPhrase* p = outputPhrase(ctx, phrase);
    size_t size = 0;
    if (p) {
        for (const OutputMorph& morph : p->morphs) {
            if (length < 0 || size + size_t(morph.length) * 2 > size_t(length))
                break;
            size += size_t(morph.length) * 2;
        }
        if (p->morphs.empty())
            size = size_t(p->length) * 2;
    }
    copyText(buffer, length, p ? phraseText(ctx, *p).substr(0, size) : std::string_view());
    return 1;
}

int KjxGetPhraseClassStr(KJX_CONTEXT* ctx, int phrase, char* buffer) {
    const OutputPhrase* p = outputPhrase(ctx, phrase);
    if (!p)
        return 0;
    const uint16_t phraseClass = ctx->cells.at<KJX_PC_ENTRY>(p->cell).phraseClass;
    std::sprintf(buffer, "[%s,%s]", ctx->grammar.receivingSymbol(phraseClass),
                 ctx->grammar.modifyingSymbol(phraseClass));
    return 1;
}

int KjxGetTotalCost(KJX_CONTEXT* ctx) {
    return ctx && ctx->target && ctx->target->end != kNone
               ? ctx->cells.at<KjxPgState>(ctx->target->end).best
               : 0;
}

int KjxGetPhrasePosition(KJX_CONTEXT* ctx, int phrase, int* start, int* end) {
    return setPosition(outputPhrase(ctx, phrase), start, end);
}

int KjxGetMorphPosition(KJX_CONTEXT* ctx, int phrase, int morph, int* start, int* end) {
    const OutputPhrase* p = outputPhrase(ctx, phrase);
    if (!p || p->morphs.empty())
        return setPosition(p, start, end);
    return setPosition(inRange(morph, p->morphs) ? &p->morphs[size_t(morph)] : nullptr, start, end);
}

int KjxGetPhraseSrcPosition(KJX_CONTEXT* ctx, int phrase, int* start, int* end) {
    int from, to;
    return KjxGetPhrasePosition(ctx, phrase, &from, &to) &&
           sourcePosition(ctx->target.get(), from, to, start, end);
}

int KjxGetMorphSrcPosition(KJX_CONTEXT* ctx, int phrase, int morph, int* start, int* end) {
    int from, to;
    return KjxGetMorphPosition(ctx, phrase, morph, &from, &to) &&
           sourcePosition(ctx->target.get(), from, to, start, end);
}

int KjxGetPhraseOption(KJX_CONTEXT* ctx, int phrase, char* buffer, int length) {
    int from, to;
    return KjxGetPhrasePosition(ctx, phrase, &from, &to) &&
           copyOptions(ctx, from, to, buffer, length);
}

int KjxGetMorphOption(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length) {
    int from, to;
    return KjxGetMorphPosition(ctx, phrase, morph, &from, &to) &&
           copyOptions(ctx, from, to, buffer, length);
}

int KjxGetTailOption(KJX_CONTEXT* ctx, char* buffer, int length) {
    if (!ctx || !ctx->target)
        return 0;
    const int end = ctx->target->length();
    return copyOptions(ctx, end, end + 1, buffer, length);
}

int KjxClearOut(KJX_CONTEXT* ctx) {
    KjxExClearCandidates(ctx);
    if (ctx)
        ctx->output.clear();
    return 1;
}

int KjxSetOutNo() {
    return 1;
}

int KjxGetOutNum() {
    return 1;
}

} // extern "C"
