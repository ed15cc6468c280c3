#pragma once
// wordattr reads the two dictionaries that describe parts of speech: attr.dic (named attributes and
// their value symbols) and pos.dic (one entry a part-of-speech code), and turns kana into
// pronunciation symbols. Texts are code page 932. The library keeps no state: every call gets the
// handles that a loader returned, which may be read by any number of threads.

#include <cstdint>

extern "C" {

struct KJX_ATTR_REC {
    uint32_t name; // offset in the name pool
    uint32_t type;
    uint32_t firstValue;
    uint32_t valueCount;
};

struct KJX_ATTR_DIC {
    KJX_ATTR_REC* attributes;
    int32_t attributeCount;
    uint32_t* values; // offsets in the symbol pool
    int32_t valueCount;
    const char* names;
    int32_t nameWord; // carried from the file, read by nobody
    const char* symbols;
    int32_t symbolWord; // carried from the file, read by nobody
    int32_t masked;
};

struct KJX_POS_ENTRY {
    uint16_t* values; // one value index a column
    uint16_t cost;
    uint16_t receiving; // 受け dependency class
    uint16_t modifying; // 係り dependency class
    uint16_t ruleId;
};

struct KJX_POS_DIC {
    KJX_POS_ENTRY* entries;
    int32_t* columns;   // attribute number of each column
    int32_t columnWord; // carried from the file, read by nobody
    int32_t entryCount;
    int32_t columnCount;
    int32_t masked;
};

/// The code of "no part of speech".
enum { kKjxNoPos = 0xFFFF };

/// 1 with handle, body and the text at the head of the file; 0 with nothing handed out. `header`
/// gets at most `headerLength` bytes, terminated only when the text is shorter.
int KjxAdLoad(const char* path, KJX_ATTR_DIC** dic, void** body, char* header, int headerLength);
int KjxAdUnload(KJX_ATTR_DIC* dic, void* body);
int KjxAdGetAttrNum(const KJX_ATTR_DIC* dic);
const char* KjxAdGetAttrName(const KJX_ATTR_DIC* dic, int attribute);
int KjxAdGetAttrNo(const KJX_ATTR_DIC* dic, const char* name);
int KjxAdGetAttrType(const KJX_ATTR_DIC* dic, int attribute);
int KjxAdGetAttrValNum(const KJX_ATTR_DIC* dic, int attribute);
const char* KjxAdGetAttrValSym(const KJX_ATTR_DIC* dic, int attribute, int value);
int KjxAdGetAttrValVal(const KJX_ATTR_DIC* dic, int attribute, const char* symbol);

/// `attributes` is the dictionary that the names of the parts of speech come from; unload it last.
int KjxPdLoad(const char* path, const KJX_ATTR_DIC* attributes, KJX_POS_DIC** dic, void** body,
              char* header, int headerLength);
int KjxPdUnload(KJX_POS_DIC* dic, void* body);
int KjxPdGetEntryNum(const KJX_POS_DIC* dic);
int KjxPdGetWordAttrVal(const KJX_POS_DIC* dic, int code, int column);
const char* KjxPdGetWordAttrSym(const KJX_POS_DIC* dic, const KJX_ATTR_DIC* attributes, int code,
                                int column);
int KjxPdGetCost(const KJX_POS_DIC* dic, int code);
int KjxPdGetRuleId(const KJX_POS_DIC* dic, int code);
int KjxPdGetDepU(const KJX_POS_DIC* dic, int code);
int KjxPdGetDepK(const KJX_POS_DIC* dic, int code);
/// The name is the symbols of all columns joined by ":", as "名詞:一般名詞:普通名詞::::".
int KjxPdGetSym(const KJX_POS_DIC* dic, const KJX_ATTR_DIC* attributes, int code, char* buffer,
                int length);
/// kKjxNoPos when no entry has the name. Trailing empty fields may be left out.
int KjxPdGetPosCodeFromSym(const KJX_POS_DIC* dic, const KJX_ATTR_DIC* attributes,
                           const char* name);

/// Pronunciation symbols of a reading in kana; always 1.
int KjxMkHat(const char* kana, char* symbols, int length);
int KjxCheckHat(const char* symbols);

} // extern "C"
