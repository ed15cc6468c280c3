#pragma once
// What a dictlib context holds. Internal: callers see dictlib.h.

#include "speech/dict/dictlib.h"
#include "speech/dict/wordattr.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace speech {

enum UserDictionaryError {
    kUdOk = 0,
    kUdNameEmpty = 1,
    kUdNameTooLong = 2,
    kUdNoFile = 3,
    kUdCannotOpen = 4,
    kUdCannotClose = 5,
    kUdInUse = 7,
    kUdNoFileTime = 8,
    kUdMalformed = 9,
    kUdWriteFailed = 13,
    kUdFlagFile = 14,
    kUdFlagVersion = 15,
    kUdFlagBytes = 16,
    kUdFlagCount = 17,
    kUdFlagSection = 18,
    kUdFlagInvalid = 19,
    kUdAlreadyOpen = 20,
    kUdIncomplete = 22,
    kUdInconsistent = 23,
    kUdNotOpen = 25,
    kUdOtherOpen = 28,
    kUdBadFlagName = 29,
    kUdBadFlagValue = 30,
    kUdNoAttrDic = 31,
    kUdNoPosDic = 32,
    kUdNoFlags = 33,
    kUdUseFlagKey = 34,
    kUdUseFlagFile = 35,
    kUdUserPosFile = 36,
    kUdFileChanged = 37,
    kUdOtherPosDic = 38,
    kUdOtherAttrDic = 39,
    kUdOtherFlags = 40,
    kUdOtherUserPos = 41,
    kUdTooManyResults = 42,
    kUdNoRememberedFile = 45,
    kUdCannotOpenLog = 46,
    kUdCannotWriteLog = 47,
    kUdNoSuchEntry = 48,
    kUdOtherError = 99,
};

/// Items that every entry has; the accent-attribute flags own the others.
enum { kItemReading = 0, kItemSymbols = 1, kItemAccent = 2, kItemFirstFlag = 3 };

constexpr size_t kMaxItemBytes = 255;

/// How the index of the binary file splits, unless a caller wants it otherwise.
constexpr uint16_t kMapThreshold = 100, kMapWidth = 19;

struct UserEntry {
    std::string surface;            // empty until set
    uint16_t posCode = kKjxNoPos;   // unset
    uint16_t cost = 0xFFFF;         // unset
    std::vector<std::string> items; // an empty one is absent; the reading is in kana codes
    int number = -1;

    const std::string& item(size_t index) const {
        static const std::string none;
        return index < items.size() ? items[index] : none;
    }
};

struct FlagPattern {
    int code;
    std::string text;
};

struct FlagDefinition {
    std::string name;
    int byte; // from 1
    int bit;
    std::vector<FlagPattern> patterns;

    size_t item() const { return size_t(byte - 1) * 8 + size_t(bit); }
};

struct FlagSet {
    std::string version;
    int bytes = 0;
    std::vector<FlagDefinition> flags;

    size_t itemCount() const { return size_t(bytes) * 8; }
    const FlagDefinition* find(std::string_view name) const;
};

/// Which flags a class of parts of speech may carry, as a list of names.
struct UseFlag {
    std::string posClass, flags;
};

/// The short names by which a text listing calls parts of speech.
struct UserPosTable {
    struct Row {
        std::string userName, systemName;
    };
    std::string version;
    std::vector<Row> rows;
};

FlagSet builtInFlags();
std::vector<UseFlag> builtInUseFlags();
UserPosTable builtInUserPos();

} // namespace speech

struct UD_CONTEXT {
    int errorCode = 0;
    int mode = 1;
    bool modified = false;

    std::string path; // of the binary file last loaded or saved
    int64_t fileTime = 0;
    std::string version = kUdVersion;

    uint16_t defaultCost = 100, highCost = 50, middleCost = 100, lowCost = 200;
    int halfWidthMode = 0;
    uint16_t mapThreshold = speech::kMapThreshold, mapWidth = speech::kMapWidth;

    std::vector<speech::UserEntry> entries;
    int highestNumber = 0; // ever stored; deleting does not lower it
    int openNumber = -1;
    speech::UserEntry open;
    mutable size_t lastPosition = 0; // where the last number asked for was found

    int textErrors = 0;
    std::string textLog;

    bool flagsLoaded = true;
    speech::FlagSet flags = speech::builtInFlags();
    std::vector<speech::UseFlag> useFlags = speech::builtInUseFlags();
    speech::UserPosTable userPos = speech::builtInUserPos();

    KJX_ATTR_DIC* attributes = nullptr;
    KJX_POS_DIC* pos = nullptr;
    void* attributeBody = nullptr;
    void* posBody = nullptr;
    std::string attributeHeader, posHeader;

    // What the conversions return until their next call.
    std::string posName, symbols, accent, marked, wide, made;

    /// Keeps the first error since clearError(); always 0, so that callers can return it.
    int fail(int code);
    void clearError() { errorCode = speech::kUdOk; }

    const speech::UserEntry* find(int number) const;
    speech::UserEntry* find(int number);
    /// Empties the store and forgets the open entry.
    void clearEntries();
    void closeEntry();
    speech::UserEntry emptyEntry() const;
};

namespace speech {

/// Fills in what can be derived, then checks: kUdOk, kUdIncomplete or kUdInconsistent.
int completeEntry(UD_CONTEXT& ctx, UserEntry& entry);

/// An entry's reading in hiragana.
std::string readingText(const UserEntry& entry);

/// The full-width form of the character at `p`, which steps past it.
std::string fullWidth(const char*& p);
std::string fullWidth(std::string_view text);

// Binary image and text listing. The readers return an error code.
int readBinary(UD_CONTEXT& ctx, const std::string& image);
void readDamaged(UD_CONTEXT& ctx, const std::string& image);
bool writeBinary(const UD_CONTEXT& ctx, std::string& image);
int readListing(UD_CONTEXT& ctx, const std::string& path, const std::string& text, int firstNumber);
bool writeListing(UD_CONTEXT& ctx, std::string& text);

} // namespace speech
