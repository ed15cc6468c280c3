#include "speech/front/userdictionary.h"

#include "speech/dict/dictlib.h"
#include "speech/front/japanese.h"
#include "speech/front/lumextts.h"

#include <algorithm>
#include <cstring>

namespace speech {

namespace {

constexpr int kNativeParts = 24;
constexpr int kBufferSize = 256;
constexpr int kNoPosCode = 0xFFFF;
constexpr const char* kUnknownPart = "----";

} // namespace

UserDictionary::UserDictionary(const std::string& folder)
    : file_(folder + "usr.dic"), context_(UdCreateCtx(0)) {
    char version[kBufferSize] = {};
    if (context_ && UdLoad(context_, file_.c_str(), version, sizeof version) &&
        UdLoadWordAttrDic(context_, (folder + "pos.dic").c_str(), (folder + "attr.dic").c_str()))
        return;
    if (context_)
        UdFreeCtx(context_, 1);
    context_ = nullptr;
}

UserDictionary::~UserDictionary() {
    if (context_)
        UdFreeCtx(context_, 1);
}

int UserDictionary::entryAt(int index, int& number) const {
    if (!context_)
        return LUMEXTTS_DICTIONARY;
    if (index < 0 || index >= UdGetWordCount(context_))
        return LUMEXTTS_NO_ENTRY;
    number = UdGetEntNoFromIndex(context_, index);
    return number == -1 ? LUMEXTTS_NO_ENTRY : LUMEXTTS_OK;
}

int UserDictionary::count(int& count) const {
    if (!context_)
        return LUMEXTTS_DICTIONARY;
    count = UdGetWordCount(context_);
    return LUMEXTTS_OK;
}

int UserDictionary::word(int index, std::string& word) const {
    int number;
    if (const int result = entryAt(index, number))
        return result;
    char buffer[kBufferSize] = {};
    UdGetHyouki(context_, number, buffer, sizeof buffer);
    word = fromJapanese(buffer);
    return LUMEXTTS_OK;
}

int UserDictionary::reading(int index, std::string& reading) const {
    int number;
    if (const int result = entryAt(index, number))
        return result;
    char buffer[kBufferSize] = {};
    UdGetKana(context_, number, buffer, sizeof buffer);
    reading = fromJapanese(buffer);
    return LUMEXTTS_OK;
}

int UserDictionary::part(int index, std::string& part) const {
    int number;
    if (const int result = entryAt(index, number))
        return result;
    part = kUnknownPart;
    const int code = UdGetPosCode(context_, number);
    const char* name = code == kNoPosCode ? nullptr : UdGetPosStringFromCode(context_, code);
    for (int i = 0; name && i < kNativeParts; ++i)
        if (toJapanese(strVeltTTSParts[kNativeParts + i]) == name) {
            part = strVeltTTSParts[i];
            break;
        }
    return LUMEXTTS_OK;
}

int UserDictionary::add(const std::string& word, const std::string& reading, int part) {
    if (part < LUMEXTTS_PART_FIRST_NATIVE || part > LUMEXTTS_PART_LAST_NATIVE)
        return LUMEXTTS_BAD_PART;
    if (!context_)
        return LUMEXTTS_DICTIONARY;
    if (losesCharacters(word)) // the entry would be for another word
        return LUMEXTTS_BAD_SURFACE;
    const int number = UdOpenEntry(context_, -1);
    if (number == -1)
        return LUMEXTTS_ENTRY;
    if (!UdSetHyouki(context_, number, toJapanese(word).c_str()))
        return LUMEXTTS_BAD_SURFACE;
    if (!UdSetKana(context_, number, toJapanese(reading).c_str()))
        return LUMEXTTS_BAD_READING;
    const std::string name =
        toJapanese(strVeltTTSParts[kNativeParts + part - LUMEXTTS_PART_FIRST_NATIVE]);
    const int code = UdGetPosCodeFromString(context_, name.c_str());
    if (code != kNoPosCode && !UdSetPosCode(context_, number, code))
        return LUMEXTTS_BAD_PART;
    return UdCloseEntry(context_, number) ? save() : int{LUMEXTTS_ENTRY};
}

int UserDictionary::remove(int index) {
    int number;
    if (const int result = entryAt(index, number))
        return result;
    return UdDeleteEntry(context_, number) ? save() : int{LUMEXTTS_ENTRY};
}

int UserDictionary::save() {
    return UdSave(context_, file_.c_str(), UD_SAVE_BINARY) ? LUMEXTTS_OK : LUMEXTTS_ENTRY;
}

} // namespace speech
