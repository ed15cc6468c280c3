#pragma once
// dictlib keeps the user's own words: a store of entries, each edited through one open working
// copy, with the binary file (.dic) and the text listing (.txt). Texts are code page 932. Unless
// stated otherwise a call returns 1 for success and 0 for failure, with the reason in the context.
// A context belongs to one thread at a time; contexts are independent of each other.

#include <cstdint>

/// How every binary dictionary of words begins.
inline constexpr char kUdVersion[] = "User Dictionary 1.01";

extern "C" {

struct UD_CONTEXT;

enum UdSaveMode {
    kUdSaveChecked = 0, // binary, refused when the file changed since it was loaded
    kUdSaveText = 1,
    kUdSaveBinary = 2,
};

// Context, settings and errors. A mode of -1 keeps the default, 1; mode 0 lists every entry in
// full.
UD_CONTEXT* UdCreateCtx(int mode);
int UdFreeCtx(UD_CONTEXT* ctx, int force);
int UdIsModified(const UD_CONTEXT* ctx);
int UdGetMode(const UD_CONTEXT* ctx);
int UdSetMode(UD_CONTEXT* ctx, int mode);
int UdSetCostDefault(UD_CONTEXT* ctx, uint16_t standard, uint16_t high, uint16_t middle,
                     uint16_t low);
int UdGetCostDefault(const UD_CONTEXT* ctx, uint16_t* standard, uint16_t* high, uint16_t* middle,
                     uint16_t* low);
int UdSetHankauMode(UD_CONTEXT* ctx, int mode);
int UdGetHankauMode(const UD_CONTEXT* ctx);
int UdSetMapParameter(UD_CONTEXT* ctx, uint16_t threshold, uint16_t width);
int UdGetMapParameter(const UD_CONTEXT* ctx, uint16_t* threshold, uint16_t* width);
int UdSetDicVersion(UD_CONTEXT* ctx, const char* version);
const char* UdGetErrorMessage(const UD_CONTEXT* ctx);
int UdGetErrorCode(const UD_CONTEXT* ctx, int* code);
int UdCheckFileDate(const UD_CONTEXT* ctx);
int UdGetUserCost(const UD_CONTEXT* ctx, int cost);

// Entries. Numbers stay with their entry; positions change with sorting and deleting.
int UdOpenEntry(UD_CONTEXT* ctx, int number); // -1 opens a new entry; the number opened, or -1
int UdGetOpenEntry(UD_CONTEXT* ctx, int* number);
int UdCloseEntry(UD_CONTEXT* ctx, int number);  // completes, checks and stores the open entry
int UdDeleteEntry(UD_CONTEXT* ctx, int number); // with an entry open: discards the edit
int UdSetHyouki(UD_CONTEXT* ctx, int number, const char* surface);
int UdSetKana(UD_CONTEXT* ctx, int number, const char* reading);
int UdSetCost(UD_CONTEXT* ctx, int number, int cost);
int UdSetPosCode(UD_CONTEXT* ctx, int number, int code);
int UdSetHat(UD_CONTEXT* ctx, int number, const char* symbols);
int UdSetAcc(UD_CONTEXT* ctx, int number, const char* accent);
int UdSetAT(UD_CONTEXT* ctx, int number, const char* flag, int value);
int UdGetHyouki(UD_CONTEXT* ctx, int number, char* buffer, int length);
int UdGetKana(UD_CONTEXT* ctx, int number, char* buffer, int length);
int UdGetHat(UD_CONTEXT* ctx, int number, char* buffer, int length);
int UdGetAcc(UD_CONTEXT* ctx, int number, char* buffer, int length);
int UdGetCost(UD_CONTEXT* ctx, int number);
int UdGetPosCode(UD_CONTEXT* ctx, int number);
int UdGetAT(UD_CONTEXT* ctx, int number, const char* flag); // -1 when missing
int UdGetWordCount(const UD_CONTEXT* ctx);
int UdGetEntNoFromIndex(const UD_CONTEXT* ctx, int position); // -1 out of range

int UdGetPrevAT(UD_CONTEXT* ctx, int number);
int UdGetPostAT(UD_CONTEXT* ctx, int number);
int UdGetGokanAT(UD_CONTEXT* ctx, int number);
int UdGetPfxAT(UD_CONTEXT* ctx, int number);
int UdGetSfxAT(UD_CONTEXT* ctx, int number);
int UdGetJosuuAT(UD_CONTEXT* ctx, int number);
int UdGetJosuuOninAT(UD_CONTEXT* ctx, int number);
int UdGetJosuuDakuonAT(UD_CONTEXT* ctx, int number);
int UdGetJosuuWagoAT(UD_CONTEXT* ctx, int number);
int UdSetPrevAT(UD_CONTEXT* ctx, int number, int value);
int UdSetPostAT(UD_CONTEXT* ctx, int number, int value);
int UdSetGokanAT(UD_CONTEXT* ctx, int number, int value);
int UdSetPfxAT(UD_CONTEXT* ctx, int number, int value);
int UdSetSfxAT(UD_CONTEXT* ctx, int number, int value);
int UdSetJosuuAT(UD_CONTEXT* ctx, int number, int value);
int UdSetJosuuOninAT(UD_CONTEXT* ctx, int number, int value);
int UdSetJosuuDakuonAT(UD_CONTEXT* ctx, int number, int value);
int UdSetJosuuWagoAT(UD_CONTEXT* ctx, int number, int value);

// Files. `path` null saves to the file last loaded or saved.
int UdLoad(UD_CONTEXT* ctx, const char* path, char* version, int versionLength);
int UdLoadDamaged(UD_CONTEXT* ctx, const char* path); // the words of a .dic that are still whole
int UdAdd(UD_CONTEXT* ctx, const char* path);
int UdSave(UD_CONTEXT* ctx, const char* path, int mode);
int UdGetTextReadErrorCount(const UD_CONTEXT* ctx);
const char* UdGetTextReadErrorFileName(const UD_CONTEXT* ctx);

// Accent-attribute flags, which part of speech may carry them, and short names of parts of speech.
int UdLoadFlagText(UD_CONTEXT* ctx, const char* path);
int UdGetFlagCount(const UD_CONTEXT* ctx);
const char* UdGetFlagName(const UD_CONTEXT* ctx, int flag);
int UdGetFlagNo(const UD_CONTEXT* ctx, const char* name);
int UdGetFlagPatternCount(const UD_CONTEXT* ctx, int flag);
int UdGetFlagPatternCode(const UD_CONTEXT* ctx, int flag, int pattern);
const char* UdGetFlagPattern(const UD_CONTEXT* ctx, int flag, int pattern);
const char* UdGetPatternFromCode(const UD_CONTEXT* ctx, int flag, int code);
int UdGetCodeFromPattern(const UD_CONTEXT* ctx, int flag, const char* pattern);
int UdKjxCheckFlag(UD_CONTEXT* ctx, int posCode, const char* flag);
int UdLoadUseFlag(UD_CONTEXT* ctx, const char* path);
int UdReadUserPosDic(UD_CONTEXT* ctx, const char* path);
int UdUdpGetCount(const UD_CONTEXT* ctx);
const char* UdUdpGetUsrposFromLoc(const UD_CONTEXT* ctx, int row);
const char* UdUdpGetPosFromLoc(const UD_CONTEXT* ctx, int row);

// Lookups fill `numbers` with the entries found and `count` with how many. More than `capacity`
// fail with error 42 and count 0.
int UdConsultDicAtStart(UD_CONTEXT* ctx, const char* text, int* numbers, int capacity, int* count);
int UdConsultDicAtPosByDic(UD_CONTEXT* ctx, const char* text, int offset, int* numbers,
                           int capacity, int* count);
int UdSearchEntryByHyouki(UD_CONTEXT* ctx, const char* surface, int* numbers, int capacity,
                          int* count);
int UdSearchEntryByKana(UD_CONTEXT* ctx, const char* reading, int* numbers, int capacity,
                        int* count);
int UdSearchEntryByPos(UD_CONTEXT* ctx, int posCode, int* numbers, int capacity, int* count);
int UdSortByHyouki(UD_CONTEXT* ctx);
int UdSortByKana(UD_CONTEXT* ctx);
int UdSortByPos(UD_CONTEXT* ctx);

// The part-of-speech and attribute dictionaries.
int UdLoadWordAttrDic(UD_CONTEXT* ctx, const char* posPath, const char* attrPath);
const char* UdGetPosStringFromCode(UD_CONTEXT* ctx, int code);
int UdGetPosCodeFromString(UD_CONTEXT* ctx, const char* name);
int UdGetPosEntryCount(const UD_CONTEXT* ctx);
int UdGetWordAttrNo(const UD_CONTEXT* ctx);
int UdGetWordAttrNum(const UD_CONTEXT* ctx, int attribute);
const char* UdGetWordAttrSym(const UD_CONTEXT* ctx, int attribute, int value);
const char* UdKjxMkHat(UD_CONTEXT* ctx, const char* kana);
int UdKjxCheckHat(UD_CONTEXT* ctx, const char* symbols);

// Conversions between pronunciation symbols ("amega"), accent types ("1/2+0/1") and marked
// pronunciations ("a'me/ga"). Results live in the context until the next call of the same kind.
const char* UdGetHatStr(UD_CONTEXT* ctx, const char* marked);
const char* UdGetAccentStr(UD_CONTEXT* ctx, const char* marked);
const char* UdGetHatsuonStr(UD_CONTEXT* ctx, const char* symbols, const char* accent);
const char* UdSbToMb(UD_CONTEXT* ctx, const char** cursor); // full-width form, steps the cursor
int UdIsKanaString(const UD_CONTEXT* ctx, const char* text);
int UdIsZenkakuString(const UD_CONTEXT* ctx, const char* text);

} // extern "C"
