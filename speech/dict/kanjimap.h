#pragma once
// kanjimap gives a reading to a word that no dictionary has: it splits the word into short morphs,
// reads them from built-in tables and applies the sound changes of compounds. Texts are code page
// 932. A result refers to the caller's text, which must outlive it.

extern "C" {

struct UW_RESULT;

UW_RESULT* UwAnalyze(const char* text); // null when a part of the word has no reading
int UwFree(UW_RESULT* result);
int UwGetMorphNum(const UW_RESULT* result);

// The getters return 0 for an index out of range and for text that does not fit with its
// terminator.
int UwGetHyouki(const UW_RESULT* result, int morph, char* buffer, int length);
int UwGetKana(const UW_RESULT* result, int morph, char* buffer, int length);
int UwGetHat(const UW_RESULT* result, int morph, char* buffer, int length);
int UwGetAcc(const UW_RESULT* result, int morph, char* buffer, int length);
int UwGetPosCodeStr(const UW_RESULT* result, int morph, char* buffer, int length);
int UwGetAT(const UW_RESULT* result, int morph, const char* attribute, char* buffer, int length);

} // extern "C"
