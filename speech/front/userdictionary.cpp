#include "speech/front/userdictionary.h"

#include "speech/dict/dictlib.h"
#include "speech/front/japanese.h"
#include "speech/front/lumextts.h"

#include "platform/files/safe_file.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <memory>

namespace speech {

namespace {

/// The dictionary has no ヴ, and ヴァイオリン would come back as ぶぁいおりん. People say
/// ばいおりん.
std::string withoutV(std::string reading) {
    constexpr std::pair<std::string_view, std::string_view> kUsual[] = {
        {"ゔ", "ヴ"},     {"ヴぁ", "ば"},   {"ヴぃ", "び"},   {"ヴぇ", "べ"},   {"ヴぉ", "ぼ"},
        {"ヴァ", "バ"},   {"ヴィ", "ビ"},   {"ヴェ", "ベ"},   {"ヴォ", "ボ"},   {"ヴゃ", "びゃ"},
        {"ヴゅ", "びゅ"}, {"ヴょ", "びょ"}, {"ヴャ", "ビャ"}, {"ヴュ", "ビュ"}, {"ヴョ", "ビョ"},
    };
    for (const auto& [v, usual] : kUsual)
        for (size_t at; (at = reading.find(v)) != std::string::npos;)
            reading.replace(at, v.size(), usual);
    return reading;
}

constexpr int kNativeParts = 24;
constexpr int kBufferSize = 256;
constexpr int kNoPosCode = 0xFFFF;
constexpr const char* kUnknownPart = "----";

constexpr const char* kFile = "usr.dic";

bool loadParts(UD_CONTEXT* context, const std::string& folder) {
    return UdLoadWordAttrDic(context, (folder + "pos.dic").c_str(), (folder + "attr.dic").c_str());
}

/// Damaged again, the file has at most the words that were left of it: a larger copy says more.
bool hasLargerCopy(const std::string& file) {
    std::error_code error;
    const auto copied = std::filesystem::file_size(file + ".damaged", error);
    return !error && copied > std::filesystem::file_size(file, error);
}

} // namespace

bool UserDictionary::replaceDamaged(const std::string& folder) {
    const auto free = [](UD_CONTEXT* context) { UdFreeCtx(context, 1); };
    const std::unique_ptr<UD_CONTEXT, decltype(free)> words(UdCreateCtx(0), free);
    const std::string file = folder + kFile;
    // With the parts of speech at hand it is read as strictly as by the engine.
    if (!words || !loadParts(words.get(), folder))
        return false;
    char version[kBufferSize] = {};
    if (UdLoad(words.get(), file.c_str(), version, sizeof version) &&
        std::string_view(version) == kUdVersion)
        return false;
    const bool isRead = UdGetWordCount(words.get()) > 0 || UdLoadDamaged(words.get(), file.c_str());
    UdSetDicVersion(words.get(), kUdVersion);
    return ((isRead && hasLargerCopy(file)) || platform::keepDamagedFile(file)) &&
           UdSave(words.get(), file.c_str(), kUdSaveBinary);
}

UserDictionary::UserDictionary(const std::string& folder)
    : file_(folder + kFile), context_(UdCreateCtx(0)) {
    char version[kBufferSize] = {};
    if (context_ && UdLoad(context_, file_.c_str(), version, sizeof version) &&
        loadParts(context_, folder))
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
        return kTtsDictionary;
    if (index < 0 || index >= UdGetWordCount(context_))
        return kTtsNoEntry;
    number = UdGetEntNoFromIndex(context_, index);
    return number == -1 ? kTtsNoEntry : kTtsOk;
}

int UserDictionary::count(int& count) const {
    if (!context_)
        return kTtsDictionary;
    count = UdGetWordCount(context_);
    return kTtsOk;
}

int UserDictionary::word(int index, std::string& word) const {
    int number;
    if (const int result = entryAt(index, number))
        return result;
    char buffer[kBufferSize] = {};
    UdGetHyouki(context_, number, buffer, sizeof buffer);
    word = fromJapanese(buffer);
    return kTtsOk;
}

int UserDictionary::reading(int index, std::string& reading) const {
    int number;
    if (const int result = entryAt(index, number))
        return result;
    char buffer[kBufferSize] = {};
    UdGetKana(context_, number, buffer, sizeof buffer);
    reading = fromJapanese(buffer);
    return kTtsOk;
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
    return kTtsOk;
}

int UserDictionary::add(const std::string& word, const std::string& reading, int part) {
    if (part < kTtsPartFirstNative || part > kTtsPartLastNative)
        return kTtsBadPart;
    if (!context_)
        return kTtsDictionary;
    if (losesCharacters(word)) // the entry would be for another word
        return kTtsBadSurface;
    const int number = UdOpenEntry(context_, -1);
    if (number == -1)
        return kTtsEntry;
    if (!UdSetHyouki(context_, number, toJapanese(word).c_str()))
        return kTtsBadSurface;
    if (!UdSetKana(context_, number, toJapanese(withoutV(reading)).c_str()))
        return kTtsBadReading;
    const std::string name = toJapanese(strVeltTTSParts[kNativeParts + part - kTtsPartFirstNative]);
    const int code = UdGetPosCodeFromString(context_, name.c_str());
    if (code != kNoPosCode && !UdSetPosCode(context_, number, code))
        return kTtsBadPart;
    return UdCloseEntry(context_, number) ? save() : int{kTtsEntry};
}

int UserDictionary::remove(int index) {
    int number;
    if (const int result = entryAt(index, number))
        return result;
    return UdDeleteEntry(context_, number) ? save() : int{kTtsEntry};
}

int UserDictionary::save() {
    return UdSave(context_, file_.c_str(), kUdSaveChecked) ? kTtsOk : kTtsEntry;
}

} // namespace speech
