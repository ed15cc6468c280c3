// The morphemes of a text, and the analyser's functions on the engine's context.

#include "speech/tts/engine.h"
#include "speech/tts/velt_tts.h"

#include <cstdlib>
#include <cstring>

namespace {

constexpr int kTextBytes = 255;

/// Grows the list by one record and keeps it ended by an empty one.
bool addMorpheme(TtsMorpheme*& list, size_t& count, const char* surface, const char* partOfSpeech,
                 const char* reading, bool unknown, int phrase) {
    auto* grown = static_cast<TtsMorpheme*>(std::realloc(list, (count + 2) * sizeof(TtsMorpheme)));
    if (!grown)
        return false;
    list = grown;
    list[count] = {strdup(surface), strdup(partOfSpeech), strdup(reading), unknown, phrase};
    list[++count] = {};
    const TtsMorpheme& added = list[count - 1];
    return added.surface && added.partOfSpeech && added.reading;
}

/// The morphemes of the sentence that was analysed last; its number of phrases, -1 without memory.
int listSentence(TtsMorpheme*& list, size_t& count, int firstPhrase) {
    KJX_TARGET* target = KjxExGetTopTarget(p_ctx);
    KjxExSetCurPlCandidate(p_ctx, target, 0);
    const int phrases = std::max(0, KjxExGetPhraseNum(p_ctx, target));
    for (int i = 0; i < phrases; ++i) {
        KjxExSetCurPhrase(p_ctx, target, i);
        KjxExSetCurMlCandidate(p_ctx, target, 0);
        const int morphs = KjxExGetMorphNum(p_ctx, target);
        for (int j = 0; j < morphs; ++j) {
            char surface[kTextBytes + 1] = {}, reading[kTextBytes + 1] = {},
                                      partOfSpeech[kTextBytes + 1] = {};
            KjxExSetCurMorph(p_ctx, target, j);
            KjxExGetHyouki(p_ctx, target, surface, kTextBytes);
            KjxExGetKana(p_ctx, target, reading, kTextBytes);
            KjxGetPosSym(p_ctx, KjxExGetPosCode(p_ctx, target), partOfSpeech, sizeof partOfSpeech);
            if (!addMorpheme(list, count, surface, partOfSpeech, reading,
                             KjxExIsUnknownWord(p_ctx, target), firstPhrase + i))
                return -1;
        }
    }
    return phrases;
}

} // namespace

int LS_tts_txt2morp(const char* text, TtsMorpheme** list) {
    const std::lock_guard lock(tts::Engine::instance().mutex);
    const auto fail = [&](int result) {
        LS_tts_morp_free(list);
        return result;
    };
    int more = 0, phrases = 0;
    size_t count = 0;
    *list = static_cast<TtsMorpheme*>(std::calloc(1, sizeof(TtsMorpheme)));
    if (!*list)
        return -3;
    tts::setAnalysisMode();
    for (int analysed = KjxAnalyzeFirst(p_ctx, text, &more);;
         analysed = KjxAnalyzeNext(p_ctx, &more)) {
        if (!analysed)
            return fail(-1);
        KjxLock(p_ctx);
        const int added = listSentence(*list, count, phrases);
        KjxUnlock(p_ctx);
        if (added < 0)
            return fail(-3);
        if (added == 0)
            return -2;
        phrases += added;
        if (!KjxIsContinue(p_ctx))
            return 0;
    }
}

void LS_tts_morp_free(TtsMorpheme** list) {
    for (TtsMorpheme* m = *list; m && m->surface; ++m) {
        std::free(m->surface);
        std::free(m->partOfSpeech);
        std::free(m->reading);
    }
    std::free(*list);
    *list = nullptr;
}

namespace {

template <class Result, class... Parameters, class... Arguments>
Result onEngine(Result (*function)(KJX_CONTEXT*, Parameters...), Arguments... arguments) {
    const std::lock_guard lock(tts::Engine::instance().mutex);
    return function(p_ctx, arguments...);
}

} // namespace

int KjxGetPosSym_qvt(int posCode, char* buffer, int length) {
    return onEngine(KjxGetPosSym, posCode, buffer, length);
}

int KjxGetPosCodeFromSym_qvt(const char* name) {
    return onEngine(KjxGetPosCodeFromSym, name);
}

KJX_DIC* KjxGetDicNo_qvt(const char* name) {
    return onEngine(KjxGetDicNo, name);
}

int KjxUdAddEntry_qvt(KJX_DIC* dic, const char* surface, const char* reading, int posCode) {
    return onEngine(KjxUdAddEntry, dic, surface, reading, posCode);
}

int KjxUdAddEntryEx_qvt(KJX_DIC* dic, const char* surface, const char* reading, int posCode,
                        const char* pronunciation, const char* accent) {
    return onEngine(KjxUdAddEntryEx, dic, surface, reading, posCode, pronunciation, accent);
}

int KjxUdSave_qvt(KJX_DIC* dic, const char* path) {
    return onEngine(KjxUdSave, dic, path);
}

int KjxUdDeleteEntry_qvt(KJX_DIC* dic, int entry) {
    return onEngine(KjxUdDeleteEntry, dic, entry);
}
