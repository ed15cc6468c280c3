#include "speech/kjx/userdictionary.h"

#include "speech/kjx/context.h"
#include "speech/kjx/text.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>

namespace kjx {

namespace {

constexpr int kAddedWordCost = 80;

uint16_t firstCharacter(std::string_view surface) {
    return surface.size() < 2 ? uint16_t(0) : codeAt(surface, 0);
}

} // namespace

std::unique_ptr<KJX_DIC> UserDictionary::load(const KJX_CONTEXT& ctx, const char* path) {
    const auto* attributes = ctx.dics.get<AttributeDictionary>();
    const auto* pos = ctx.dics.get<PosDictionary>();
    auto dic = std::make_unique<UserDictionary>();
    char version[64] = {};
    if (!attributes || !pos || !(dic->words_ = UdCreateCtx(0)) ||
        !UdLoadWordAttrDic(dic->words_, pos->path.c_str(), attributes->path.c_str()) ||
        !UdLoad(dic->words_, path, version, sizeof version - 1))
        return nullptr;
    return dic;
}

UserDictionary::~UserDictionary() {
    if (!words_)
        return;
    if (UdIsModified(words_) && !save(nullptr))
        saveBeside();
    UdFreeCtx(words_, 1);
}

void UserDictionary::detached() {
    if (UdIsModified(words_))
        save(nullptr);
}

bool UserDictionary::save(const char* to) {
    return UdSave(words_, to ? to : path.c_str(), kUdSaveChecked) != 0;
}

// Another program changed the file, or it cannot be written: neither side's words may be lost.
void UserDictionary::saveBeside() {
    std::error_code error;
    std::filesystem::path file(path);
    const std::string stem = file.stem().string();
    for (int n = 1; n < 1000; ++n) {
        file.replace_filename(stem + "." + std::to_string(n) + ".dic");
        if (std::filesystem::exists(file, error))
            continue;
        const bool saved = UdSave(words_, file.c_str(), kUdSaveBinary) != 0;
        std::fprintf(stderr, "veltkjx: %s could not be saved; its changed words %s %s\n",
                     path.c_str(), saved ? "are in" : "are lost, as neither could", file.c_str());
        return;
    }
}

UserDictionary::Word UserDictionary::word(int entry) const {
    char surface[256];
    UdGetHyouki(words_, entry, surface, sizeof surface);
    const size_t length = std::string_view(surface).size() / 2;
    return {surface,
            {uint32_t(entry), uint16_t(UdGetPosCode(words_, entry)), uint16_t(length),
             uint16_t(UdGetCost(words_, entry))}};
}

void UserDictionary::index() {
    byFirstCharacter_.clear();
    for (int i = 0; i < UdGetWordCount(words_); ++i)
        byFirstCharacter_.push_back(word(UdGetEntNoFromIndex(words_, i)));
    std::stable_sort(byFirstCharacter_.begin(), byFirstCharacter_.end(),
                     [](const Word& a, const Word& b) {
                         return firstCharacter(a.surface) < firstCharacter(b.surface);
                     });
    indexed_ = true;
}

void UserDictionary::lookUp(std::string_view text, size_t offset, std::vector<WordMatch>& found) {
    if (!indexed_)
        index();
    const uint16_t first = codeAt(text, offset);
    auto at = std::lower_bound(
        byFirstCharacter_.begin(), byFirstCharacter_.end(), first,
        [](const Word& w, uint16_t code) { return firstCharacter(w.surface) < code; });
    for (; at != byFirstCharacter_.end() && firstCharacter(at->surface) == first; ++at)
        if (text.compare(offset, at->surface.size(), at->surface) == 0)
            found.push_back(at->match);
}

bool UserDictionary::search(const KJX_CONTEXT&, std::string_view text, std::string_view,
                            size_t capacity, bool prefix, std::vector<WordMatch>& found) {
    if (found.size() >= capacity)
        return true;
    std::vector<int> entries(capacity - found.size());
    int count = 0;
    if (text.empty()) {
        const int words = prefix ? UdGetWordCount(words_) : 0;
        for (; count < words && size_t(count) < entries.size(); ++count)
            entries[size_t(count)] = UdGetEntNoFromIndex(words_, count);
    } else {
        const auto ask = prefix ? UdConsultDicAtStart : UdSearchEntryByHyouki;
        if (!ask(words_, std::string(text).c_str(), entries.data(), int(entries.size()), &count))
            return false;
    }
    for (int i = 0; i < count; ++i)
        found.push_back(word(entries[size_t(i)]).match);
    return true;
}

// dictlib counts the terminator in the length of a buffer.
int UserDictionary::surface(uint32_t e, char* buffer, int length) {
    return UdGetHyouki(words_, int(e), buffer, length + 1);
}

int UserDictionary::reading(uint32_t e, char* buffer, int length) {
    return UdGetKana(words_, int(e), buffer, length + 1);
}

int UserDictionary::pronunciation(uint32_t e, char* buffer, int length) {
    return UdGetHat(words_, int(e), buffer, length + 1);
}

int UserDictionary::accent(uint32_t e, char* buffer, int length) {
    return UdGetAcc(words_, int(e), buffer, length + 1);
}

int UserDictionary::accentAttribute(uint32_t e, int attribute) {
    // The honorific attributes お and ご share one flag: 0 to 7 belong to お, 8 to 15 to ご.
    static constexpr const char* kFlags[kAccentAttributeCount] = {
        "前接AT",     "後接AT",     "語幹AT",     "接頭AT",  "接尾AT", "助数AT",
        "助数音韻AT", "助数濁音AT", "助数和語AT", "敬語AT",  "敬語AT", "連濁AT",
        "追加AT1",    "追加AT2",    "追加AT3",    "追加AT4", "追加AT5"};
    const int value = UdGetAT(words_, int(e), kFlags[attribute]);
    if (attribute == kAtHonorificO)
        return value <= 7 ? value : -1;
    if (attribute == kAtHonorificGo)
        return value >= 8 && value <= 15 ? value : -1;
    return value;
}

const char* UserDictionary::className() const {
    return "ユーザ辞書";
}

int UserDictionary::remove(int entry) {
    indexed_ = false;
    return UdDeleteEntry(words_, entry);
}

int UserDictionary::add(const char* surface, const char* reading, int posCode,
                        const char* pronunciation, const char* accent) {
    indexed_ = false;
    const int e = UdOpenEntry(words_, -1);
    if (e < 0)
        return -1;
    if (surface && reading && UdSetHyouki(words_, e, surface) && UdSetKana(words_, e, reading) &&
        UdSetPosCode(words_, e, posCode) && UdSetCost(words_, e, kAddedWordCost) &&
        (!pronunciation || UdSetHat(words_, e, pronunciation)) &&
        (!accent || UdSetAcc(words_, e, accent)) && UdCloseEntry(words_, e))
        return e;
    UdDeleteEntry(words_, e);
    return -1;
}

} // namespace kjx
