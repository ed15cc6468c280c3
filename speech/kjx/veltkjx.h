#pragma once

#include <cstdint>

// What veltkjx offers: Japanese text in code page 932 comes in, phrases and words with readings,
// parts of speech and accents go out.
//
//     KJX_CONTEXT* ctx = KjxCreateCtx("dic/veltkjx.def");
//     KjxLoadDic(ctx, "dic/attr.dic");    // attributes, parts of speech, then the rest
//     KjxAnalyzeFirst(ctx, text, &more);  // one sentence; KjxAnalyzeNext for the next one
//     KjxLock(ctx);                       // results are read between KjxLock and KjxUnlock
//     KJX_TARGET* target = KjxExGetTopTarget(ctx);
//     KjxExSetCurPlCandidate(ctx, target, 0);
//     ...
//     KjxUnlock(ctx);
//
// Unless a line says otherwise a function returns 1 for success and 0 for failure, and `length`
// counts the bytes of text that a buffer takes without the terminator. A context belongs to one
// thread at a time.

struct KJX_CONTEXT;
struct KJX_DIC;
struct KJX_TARGET;

/// How sentences are cut, normalised and analysed. The order of the words is fixed.
struct KJX_MODE {
    int32_t optionTexts = 1;    // text between the embedding marks is cut out and kept aside
    int32_t readingSpecs = 1;   // text between the reading marks gives the reading before it
    int32_t nestedBrackets = 0; // a bracketed stretch becomes a sentence of its own
    int32_t mapDictionary = 0;  // word dictionaries loaded from now on are mapped, not read
    int32_t phraseLevel = 0;    // build and rank phrase candidates; the KjxEx functions need it
    int32_t retryWhenFull = 1;  // analyse again with the strongest pruning when cells run out
    int32_t spanLines = 0;      // a sentence does not end at a line break
    int32_t spanBlanks = 0;     // a sentence does not end at a blank
    int32_t dropLineBreaks = 1; // line breaks are left out of the analysed text
    int32_t dropBlanks = 0;     // so are blanks
    int32_t wholeSentence = 0;  // phrases start at the head of the sentence only
};
static_assert(sizeof(KJX_MODE) == 44);

/// One word of a re-selection. Texts are buffers of the caller.
struct KjxMorphData {
    char* surface = nullptr;
    char* reading = nullptr;
    char* pronunciation = nullptr;
    uint16_t posCode = 0xFFFF;
};

/// One word of a heuristic that KjxAddHeuristics takes; a null text stands for any.
struct KjxHeuristicWord {
    const char* surface = nullptr;
    const char* reading = nullptr;
    const void* unused = nullptr;
    uint32_t posCode = 0;
};

using KjxPrint = void (*)(void* user, const char* text);

/// Options and message buffer for the test tools (the Dbg functions).
struct KjxDebug {
    int32_t options[3] = {};
    int32_t keepCandidates = 0; // KjxClearOut and KjxExClearCandidates leave the result alone
    int32_t moreOptions[4] = {};
    KjxPrint print = nullptr; // null: standard output
    void* user = nullptr;
    int32_t spare[2] = {};
    char message[1024] = {};
};

extern "C" {

// ---- start-up and context ------------------------------------------------------------------

int KjxInit();
int KjxUninit();
/// Null when the configuration file cannot be read.
KJX_CONTEXT* KjxCreateCtx(const char* configPath);
/// A context of its own that shares the loaded dictionaries.
KJX_CONTEXT* KjxCopyCtx(KJX_CONTEXT* ctx);
int KjxFreeCtx(KJX_CONTEXT* ctx);
int KjxGetMode(KJX_CONTEXT* ctx, KJX_MODE* mode);
int KjxSetMode(KJX_CONTEXT* ctx, const KJX_MODE* mode);

int KjxGetErrCode(KJX_CONTEXT* ctx);
const char* KjxGetErrMsg(KJX_CONTEXT* ctx);
const char* KjxGetDbgMsg(KJX_CONTEXT* ctx);

// ---- dictionaries --------------------------------------------------------------------------

/// Any dictionary file; the type stands in its header. Null when it is missing or damaged.
KJX_DIC* KjxLoadDic(KJX_CONTEXT* ctx, const char* path);
/// All dictionaries of a folder by their fixed names; 0 when one of the five required is missing.
int KjxLoadDicDir(KJX_CONTEXT* ctx, const char* folder);
/// A dictionary that KjxLoadDicDir loaded, by its file name.
KJX_DIC* KjxGetDicNo(KJX_CONTEXT* ctx, const char* name);
int KjxUnloadDic(KJX_CONTEXT* ctx, KJX_DIC* dic);

int KjxGetAttrNum(KJX_CONTEXT* ctx);
int KjxGetAttrNo(KJX_CONTEXT* ctx, const char* name); // -1: no such attribute
const char* KjxGetAttrName(KJX_CONTEXT* ctx, int attribute);
int KjxGetAttrType(KJX_CONTEXT* ctx, int attribute);
int KjxGetAttrValNum(KJX_CONTEXT* ctx, int attribute);
const char* KjxGetAttrValSym(KJX_CONTEXT* ctx, int attribute, int value);
int KjxGetAttrValVal(KJX_CONTEXT* ctx, int attribute, const char* symbol); // -1: no such value

/// The name of a part of speech; here `length` is the size of the buffer.
int KjxGetPosSym(KJX_CONTEXT* ctx, int posCode, char* buffer, int length);
int KjxGetPosCodeFromSym(KJX_CONTEXT* ctx, const char* name); // 65535: no such name
int KjxGetWordAttrVal(KJX_CONTEXT* ctx, int posCode, int column);
const char* KjxGetWordAttrSym(KJX_CONTEXT* ctx, int posCode, int column);
int KjxGetEntryNum(KJX_CONTEXT* ctx);

// ---- analysis ------------------------------------------------------------------------------

/// The whole text as one sentence.
int KjxAnalyze(KJX_CONTEXT* ctx, const char* text);
/// The first sentence of a text; `more` becomes 1 when text is left.
int KjxAnalyzeFirst(KJX_CONTEXT* ctx, const char* text, int* more);
/// The next sentence; 0 with error code 0 when the text is used up.
int KjxAnalyzeNext(KJX_CONTEXT* ctx, int* more);
int KjxIsContinue(KJX_CONTEXT* ctx);

/// Pins the result while it is read; pins nest.
int KjxLock(KJX_CONTEXT* ctx);
int KjxUnlock(KJX_CONTEXT* ctx);

// ---- the result by cursor: phrase sequences > phrases > morph sequences > morphs -----------

KJX_TARGET* KjxExGetTopTarget(KJX_CONTEXT* ctx);
int KjxExGetPlCandidateNum(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExSetCurPlCandidate(KJX_CONTEXT* ctx, KJX_TARGET* target, int index);
int KjxExGetPhraseNum(KJX_CONTEXT* ctx, KJX_TARGET* target); // -1: no current candidate
int KjxExGetPlCandidateCost(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetPlCandidateDepCost(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExSetCurPhrase(KJX_CONTEXT* ctx, KJX_TARGET* target, int index);
int KjxExSetCurPhraseNext(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetMlCandidateNum(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExSetCurMlCandidate(KJX_CONTEXT* ctx, KJX_TARGET* target, int index);
int KjxExGetMorphNum(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExSetCurMorph(KJX_CONTEXT* ctx, KJX_TARGET* target, int index);
int KjxExSetCurMorphNext(KJX_CONTEXT* ctx, KJX_TARGET* target);

// Fields of the current morph.
int KjxExGetHyouki(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length);
int KjxExGetKana(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length);
int KjxExGetHat(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length);
int KjxExGetAcc(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length);
int KjxExGetAccType(KJX_CONTEXT* ctx, KJX_TARGET* target, char* buffer, int length);
int KjxExGetPosCode(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetAT(KJX_CONTEXT* ctx, KJX_TARGET* target, const char* name); // -1: no value
int KjxExGetPrevAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetPostAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetGokanAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetPfxAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetSfxAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetJosuuAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetJosuuOninAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetJosuuDakuonAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetJosuuWagoAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetKeigo_OAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetKeigo_GoAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetRendakuAT(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetTsuikaAT1(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetTsuikaAT2(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetTsuikaAT3(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetTsuikaAT4(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetTsuikaAT5(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExIsUnknown(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExIsUnknownWord(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExIsNotRegisteredWord(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExIsNested(KJX_CONTEXT* ctx, KJX_TARGET* target);
KJX_TARGET* KjxExGetTarget(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetPhraseClassStr(KJX_CONTEXT* ctx, KJX_TARGET* target);
int KjxExGetPhraseHyouki();
/// In characters of the analysed sentence.
int KjxExGetMorphPosition(KJX_CONTEXT* ctx, KJX_TARGET* target, int* start, int* end);
/// In bytes of the text given to the analysis.
int KjxExGetMorphSrcPosition(KJX_CONTEXT* ctx, KJX_TARGET* target, int* start, int* end);
int KjxExClearCandidates(KJX_CONTEXT* ctx);

// ---- the best result by phrase and morph number --------------------------------------------

int KjxGetPhraseNum(KJX_CONTEXT* ctx);
int KjxGetMorphNum(KJX_CONTEXT* ctx, int phrase); // -1: no such phrase
int KjxGetHyouki(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length);
int KjxGetKana(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length);
int KjxGetHat(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length);
int KjxGetAcc(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length);
int KjxGetAccType(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length);
int KjxGetPosCode(KJX_CONTEXT* ctx, int phrase, int morph); // 65535: no such morph
int KjxGetAT(KJX_CONTEXT* ctx, int phrase, int morph, const char* name);
int KjxGetPrevAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetPostAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetGokanAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetPfxAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetSfxAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetJosuuAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetJosuuOninAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetJosuuDakuonAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetJosuuWagoAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetKeigo_OAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetKeigo_GoAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetRendakuAT(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetTsuikaAT1(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetTsuikaAT2(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetTsuikaAT3(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetTsuikaAT4(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetTsuikaAT5(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxIsUnknown(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxIsUnknownWord(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxIsNotRegisteredWord(KJX_CONTEXT* ctx, int phrase, int morph);
int KjxGetPhraseHyouki(KJX_CONTEXT* ctx, int phrase, char* buffer, int length);
/// "[receiving,modifying]"; the buffer holds two value symbols and four bytes more.
int KjxGetPhraseClassStr(KJX_CONTEXT* ctx, int phrase, char* buffer);
int KjxGetTotalCost(KJX_CONTEXT* ctx);
int KjxGetPhrasePosition(KJX_CONTEXT* ctx, int phrase, int* start, int* end);
int KjxGetMorphPosition(KJX_CONTEXT* ctx, int phrase, int morph, int* start, int* end);
int KjxGetPhraseSrcPosition(KJX_CONTEXT* ctx, int phrase, int* start, int* end);
int KjxGetMorphSrcPosition(KJX_CONTEXT* ctx, int phrase, int morph, int* start, int* end);
int KjxGetPhraseOption(KJX_CONTEXT* ctx, int phrase, char* buffer, int length);
int KjxGetMorphOption(KJX_CONTEXT* ctx, int phrase, int morph, char* buffer, int length);
int KjxGetTailOption(KJX_CONTEXT* ctx, char* buffer, int length);
int KjxClearOut(KJX_CONTEXT* ctx);
int KjxSetOutNo();
int KjxGetOutNum();

// ---- taking another reading of an analysed sentence ----------------------------------------

int KjxAuGetAllMorphPos(KJX_CONTEXT* ctx, int start, int length);
int KjxAuGetMorphDatabyPosition(KJX_CONTEXT* ctx, int start, int length, int n, KjxMorphData* data,
                                int bufferLength);
int KjxAuReSelect(KJX_CONTEXT* ctx, int start, int length, const char* surface, const char* reading,
                  const char* pronunciation, int posCode, int wholePhrase);
int KjxAuReSelectwithUnkown(KJX_CONTEXT* ctx, int start, int length, const KjxMorphData* data,
                            int unused);

// ---- dictionary search ---------------------------------------------------------------------

/// Words that equal the text (mode 0) or begin with it (mode 1) and whose part of speech matches
/// the pattern (* and ?). Returns their number, -1 on failure; the results are numbered
/// consecutively, the first one is 0.
int KjxSearchDic(KJX_CONTEXT* ctx, const char* text, const char* posPattern, int capacity,
                 int mode);
int KjxSearchGetHyouki(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int KjxSearchGetKana(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int KjxSearchGetHat(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int KjxSearchGetAcc(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int KjxSearchGetAccType(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int KjxSearchGetPosCode(KJX_CONTEXT* ctx, int entry); // 65535: no such result
const char* KjxSearchGetDicClassName(KJX_CONTEXT* ctx, int entry);
const char* KjxSearchGetDicFileName(KJX_CONTEXT* ctx, int entry);
int KjxClearSearchOut(KJX_CONTEXT* ctx);

// ---- user dictionary, heuristics, pronunciation symbols ------------------------------------

// A null dictionary means the first user dictionary of the context.
int KjxUdAddEntry(KJX_CONTEXT* ctx, KJX_DIC* dic, const char* surface, const char* reading,
                  int posCode); // the number of the new entry, -1 on failure
int KjxUdAddEntryEx(KJX_CONTEXT* ctx, KJX_DIC* dic, const char* surface, const char* reading,
                    int posCode, const char* pronunciation, const char* accent);
int KjxUdDeleteEntry(KJX_CONTEXT* ctx, KJX_DIC* dic, int entry);
/// A null path: the file that the dictionary was loaded from.
int KjxUdSave(KJX_CONTEXT* ctx, KJX_DIC* dic, const char* path);
int KjxReloadUsrDic();
int KjxUdAddEntForSAPI();

int KjxAddHeuristics(KJX_CONTEXT* ctx, const KjxHeuristicWord* words, int count, int percent);

int KjxMakeHat(const char* kana, char* buffer, int length);
int KjxCkHat(const char* symbols);

// ---- for test tools ------------------------------------------------------------------------

int DbgSetDbgOption(KJX_CONTEXT* ctx, const KjxDebug* options);
int DbgGetDbgOption(KJX_CONTEXT* ctx, KjxDebug* options);
int DbgLockBlk(KJX_CONTEXT* ctx);
int DbgUnlockBlk(KJX_CONTEXT* ctx);
const void* DbgGetMcEntBlk(KJX_CONTEXT* ctx);
const void* DbgGetMgStateBlk(KJX_CONTEXT* ctx);
const void* DbgGetMgTransBlk(KJX_CONTEXT* ctx);
const void* DbgGetMgActiveBlk(KJX_CONTEXT* ctx);
const void* DbgGetPcEntBlk(KJX_CONTEXT* ctx);
const void* DbgGetPgStateBlk(KJX_CONTEXT* ctx);
const void* DbgGetPgTransBlk(KJX_CONTEXT* ctx);
int DbgGetCellEntNum(KJX_CONTEXT* ctx);
int DbgGetCellMaxUsedNum(KJX_CONTEXT* ctx);
int DbgGetCellMaxNo(KJX_CONTEXT* ctx);
KJX_TARGET* DbgGetTarget(KJX_CONTEXT* ctx);
KJX_TARGET* DbgGetPsTarget(KJX_TARGET* target, int position);
const char* DbgGetPsKana(KJX_TARGET* target, int position);
const char* DbgGetPsOption(KJX_TARGET* target, int position);
int DbgGetPsMcEntNo(KJX_TARGET* target, int position);
int DbgGetPsPcEntNo(KJX_TARGET* target, int position);
int DbgGetMcEntHyouki(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int DbgIsUnknownMcEnt(KJX_CONTEXT* ctx, int entry);
int DbgGetMcEntStr(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int DbgGetMcEntFullStr(KJX_CONTEXT* ctx, int entry, char* buffer, int length);
int DbgPdGetEntryNum(KJX_CONTEXT* ctx);
int DbgPdGetCost(KJX_CONTEXT* ctx, int posCode);
int DbgPdGetDepU(KJX_CONTEXT* ctx, int posCode);
int DbgPdGetDepK(KJX_CONTEXT* ctx, int posCode);
int DbgGetDepUFromPcClass(KJX_CONTEXT* ctx, int phraseClass);
int DbgGetDepKFromPcClass(KJX_CONTEXT* ctx, int phraseClass);
int DbgXdIsConnect(KJX_CONTEXT* ctx, int left, int right);
int DbgRdGetRuleId(KJX_CONTEXT* ctx, int posCode);
int DbgRdGetRuleEntryIdByRuleId(KJX_CONTEXT* ctx, int state, int ruleId, int* first, int* count);
int DbgRdGetRuleEntryId(KJX_CONTEXT* ctx, int state, int posCode, int* first, int* count);
int DbgRdGetRuleEntry(KJX_CONTEXT* ctx, int entry, uint16_t* nextState, uint16_t* cost,
                      uint8_t* receiving, uint8_t* modifying, const char** first,
                      const char** second);
int DbgRdGetPosNum(KJX_CONTEXT* ctx);
int DbgRdGetEntryNum(KJX_CONTEXT* ctx);
int DbgRdGetStateNum(KJX_CONTEXT* ctx);
int DbgRdIsPhraseEnd(KJX_CONTEXT* ctx, int state);
char* DbgCreatePlCandidateTreeStr(KJX_CONTEXT* ctx, KJX_TARGET* target, int index);
int DbgFreePlCandidateTreeStr(KJX_CONTEXT* ctx, char* text);
int DbgDumpMorphs(KJX_CONTEXT* ctx);
int DbgDumpMorphsByTarget(KJX_CONTEXT* ctx, KJX_TARGET* target, int depth);

} // extern "C"
