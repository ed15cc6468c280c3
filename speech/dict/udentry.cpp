// The entry store and the editing of one entry at a time.

#include "speech/dict/hat.h"
#include "speech/dict/kanacodes.h"
#include "speech/dict/userdictionary.h"

#include <algorithm>
#include <cstring>
#include <utility>

using namespace speech;

namespace {

constexpr size_t kMaxSurfaceBytes = 255;
constexpr size_t kMaxSymbolBytes = 254;

/// The open entry when `number` is its number; null with the error set otherwise.
UserEntry* editable(UD_CONTEXT* ctx, int number) {
    ctx->clearError();
    if (!ctx->flagsLoaded)
        ctx->fail(kUdNoFlags);
    else if (ctx->openNumber < 0)
        ctx->fail(kUdNotOpen);
    else if (number != ctx->openNumber)
        ctx->fail(kUdOtherOpen);
    else
        return &ctx->open;
    return nullptr;
}

int setText(UD_CONTEXT* ctx, int number, size_t item, const char* text) {
    UserEntry* entry = editable(ctx, number);
    if (!entry || !text || std::strlen(text) > kMaxSymbolBytes)
        return 0;
    entry->items[item] = text;
    return 1;
}

/// Cuts a text that is too long, even inside a character.
int copyOut(const std::string& text, char* buffer, int length) {
    if (length < 0)
        return 0;
    if (length == 0)
        return 1;
    const size_t size = std::min(text.size(), size_t(length) - 1);
    std::memcpy(buffer, text.data(), size);
    buffer[size] = 0;
    return 1;
}

int getText(const std::string& text, char* buffer, int length) {
    if (length > 0)
        buffer[0] = 0;
    return text.empty() ? 0 : copyOut(text, buffer, length);
}

const std::string& itemOf(UD_CONTEXT* ctx, int number, size_t item) {
    static const UserEntry none;
    const UserEntry* entry = ctx->find(number);
    return (entry ? *entry : none).item(item);
}

/// The number that the digits of a text form, ASCII or full-width; -1 without digits.
int digits(std::string_view text) {
    int value = -1;
    for (size_t at = 0; at < text.size(); ++at) {
        int digit = text[at] - '0';
        if (uint8_t(text[at]) == 0x82 && at + 1 < text.size()) // ０ is 0x824F
            digit = uint8_t(text[++at]) - 0x4F;
        if (digit >= 0 && digit <= 9)
            value = std::max(value, 0) * 10 + digit;
        else if (value >= 0)
            break;
    }
    return value;
}

} // namespace

const UserEntry* UD_CONTEXT::find(int number) const {
    if (lastPosition >= entries.size() || entries[lastPosition].number != number) {
        const auto found = std::ranges::find(entries, number, &UserEntry::number);
        if (found == entries.end())
            return nullptr;
        lastPosition = size_t(found - entries.begin());
    }
    return &entries[lastPosition];
}

UserEntry* UD_CONTEXT::find(int number) {
    return const_cast<UserEntry*>(std::as_const(*this).find(number));
}

UserEntry UD_CONTEXT::emptyEntry() const {
    UserEntry entry;
    entry.items.resize(std::max<size_t>(flags.itemCount(), kItemFirstFlag));
    return entry;
}

void UD_CONTEXT::closeEntry() {
    open = emptyEntry();
    openNumber = -1;
}

void UD_CONTEXT::clearEntries() {
    entries.clear();
    highestNumber = 0;
    closeEntry();
}

std::string speech::readingText(const UserEntry& entry) {
    std::string text;
    for (const char code : entry.item(kItemReading))
        text += kanaText(uint8_t(code));
    return text;
}

int speech::completeEntry(UD_CONTEXT& ctx, UserEntry& entry) {
    if (entry.surface.empty())
        return kUdIncomplete;
    std::string& reading = entry.items[kItemReading];
    if (reading.empty() &&
        (!encodeKana(entry.surface, reading) || reading.size() > kMaxItemBytes)) {
        reading.clear();
        return kUdIncomplete;
    }

    const std::string made = UdKjxMkHat(&ctx, readingText(entry).c_str());
    if (entry.items[kItemSymbols].empty()) {
        std::string symbols = made;
        std::erase(symbols, '\'');
        if (symbols.empty() || symbols.size() > kMaxItemBytes)
            return kUdIncomplete;
        entry.items[kItemSymbols] = std::move(symbols);
    }
    if (entry.items[kItemAccent].empty()) {
        const char* accent = UdGetAccentStr(&ctx, made.c_str());
        if (!accent)
            return kUdIncomplete;
        entry.items[kItemAccent] = accent;
    }
    if (entry.posCode == kKjxNoPos || !UdGetPosStringFromCode(&ctx, entry.posCode))
        return kUdIncomplete;
    if (entry.cost == 0xFFFF)
        entry.cost = ctx.defaultCost;

    if (!UdGetHatsuonStr(&ctx, entry.items[kItemSymbols].c_str(), entry.items[kItemAccent].c_str()))
        return kUdInconsistent;
    for (const FlagDefinition& flag : ctx.flags.flags)
        if (!entry.item(flag.item()).empty() &&
            !UdKjxCheckFlag(&ctx, entry.posCode, flag.name.c_str()))
            return kUdInconsistent;
    return kUdOk;
}

extern "C" {

int UdOpenEntry(UD_CONTEXT* ctx, int number) {
    ctx->clearError();
    if (!ctx->flagsLoaded)
        return ctx->fail(kUdNoFlags) - 1;
    if (ctx->openNumber >= 0)
        return ctx->fail(kUdAlreadyOpen) - 1;
    if (number == -1)
        number = ctx->highestNumber + 1;
    else if (!ctx->find(number))
        return ctx->fail(kUdNoSuchEntry) - 1;
    ctx->open = ctx->emptyEntry(); // an edit sets every field again
    return ctx->openNumber = number;
}

int UdGetOpenEntry(UD_CONTEXT* ctx, int* number) {
    ctx->clearError();
    *number = ctx->openNumber;
    return ctx->openNumber >= 0 ? 1 : ctx->fail(kUdNotOpen);
}

int UdCloseEntry(UD_CONTEXT* ctx, int number) {
    UserEntry* open = editable(ctx, number);
    if (!open)
        return 0;
    if (const int error = completeEntry(*ctx, *open))
        return ctx->fail(error);

    open->number = number;
    if (number > ctx->highestNumber)
        ctx->entries.push_back(*open);
    else if (UserEntry* stored = ctx->find(number))
        *stored = *open;
    else
        return ctx->fail(kUdNoSuchEntry);
    ctx->highestNumber = std::max(ctx->highestNumber, number);
    ctx->closeEntry();
    ctx->modified = true;
    return 1;
}

int UdDeleteEntry(UD_CONTEXT* ctx, int number) {
    ctx->clearError();
    if (ctx->openNumber >= 0) {
        if (number != ctx->openNumber)
            return ctx->fail(kUdOtherOpen);
        ctx->closeEntry();
        return 1;
    }
    if (!ctx->find(number))
        return ctx->fail(kUdNoSuchEntry);
    ctx->entries.erase(ctx->entries.begin() + std::ptrdiff_t(ctx->lastPosition));
    ctx->modified = true;
    return 1;
}

int UdSetHyouki(UD_CONTEXT* ctx, int number, const char* surface) {
    UserEntry* entry = editable(ctx, number);
    if (!entry || !surface || std::strlen(surface) > kMaxSurfaceBytes)
        return 0;
    std::string text = ctx->halfWidthMode ? surface : fullWidth(std::string_view(surface));
    if (text.size() > kMaxSurfaceBytes)
        return 0;
    entry->surface = std::move(text);
    return 1;
}

int UdSetKana(UD_CONTEXT* ctx, int number, const char* reading) {
    UserEntry* entry = editable(ctx, number);
    std::string codes;
    if (!entry || !reading || !encodeKana(reading, codes) || codes.size() > kMaxItemBytes)
        return 0;
    entry->items[kItemReading] = std::move(codes);
    return 1;
}

int UdSetCost(UD_CONTEXT* ctx, int number, int cost) {
    UserEntry* entry = editable(ctx, number);
    if (!entry)
        return 0;
    entry->cost = uint16_t(cost);
    return 1;
}

int UdSetPosCode(UD_CONTEXT* ctx, int number, int code) {
    UserEntry* entry = editable(ctx, number);
    if (!entry)
        return 0;
    entry->posCode = uint16_t(code);
    return 1;
}

int UdSetHat(UD_CONTEXT* ctx, int number, const char* symbols) {
    return setText(ctx, number, kItemSymbols, symbols);
}

int UdSetAcc(UD_CONTEXT* ctx, int number, const char* accent) {
    return setText(ctx, number, kItemAccent, accent);
}

int UdSetAT(UD_CONTEXT* ctx, int number, const char* flag, int value) {
    UserEntry* entry = editable(ctx, number);
    if (!entry)
        return 0;
    const FlagDefinition* definition = ctx->flags.find(flag);
    if (!definition)
        return ctx->fail(kUdBadFlagName);
    if (std::ranges::find(definition->patterns, value, &FlagPattern::code) ==
        definition->patterns.end())
        return ctx->fail(kUdBadFlagValue);
    entry->items[definition->item()] = std::to_string(value);
    return 1;
}

int UdGetHyouki(UD_CONTEXT* ctx, int number, char* buffer, int length) {
    const UserEntry* entry = ctx->find(number);
    return getText(entry ? entry->surface : std::string(), buffer, length);
}

int UdGetKana(UD_CONTEXT* ctx, int number, char* buffer, int length) {
    const UserEntry* entry = ctx->find(number);
    return getText(entry ? readingText(*entry) : std::string(), buffer, length);
}

int UdGetHat(UD_CONTEXT* ctx, int number, char* buffer, int length) {
    return getText(itemOf(ctx, number, kItemSymbols), buffer, length);
}

int UdGetAcc(UD_CONTEXT* ctx, int number, char* buffer, int length) {
    return getText(itemOf(ctx, number, kItemAccent), buffer, length);
}

int UdGetCost(UD_CONTEXT* ctx, int number) {
    const UserEntry* entry = ctx->find(number);
    return entry ? entry->cost : 0;
}

int UdGetPosCode(UD_CONTEXT* ctx, int number) {
    const UserEntry* entry = ctx->find(number);
    return entry ? entry->posCode : 0;
}

int UdGetAT(UD_CONTEXT* ctx, int number, const char* flag) {
    const FlagDefinition* definition = ctx->flags.find(flag);
    return definition ? digits(itemOf(ctx, number, definition->item())) : -1;
}

int UdGetWordCount(const UD_CONTEXT* ctx) {
    return int(ctx->entries.size());
}

int UdGetEntNoFromIndex(const UD_CONTEXT* ctx, int position) {
    return position >= 0 && position < UdGetWordCount(ctx) ? ctx->entries[size_t(position)].number
                                                           : -1;
}

#define UD_FLAG_ACCESSORS(suffix, name)                                                            \
    int UdGet##suffix(UD_CONTEXT* ctx, int number) {                                               \
        return UdGetAT(ctx, number, name);                                                         \
    }                                                                                              \
    int UdSet##suffix(UD_CONTEXT* ctx, int number, int value) {                                    \
        return UdSetAT(ctx, number, name, value);                                                  \
    }

UD_FLAG_ACCESSORS(PrevAT, "前接AT")
UD_FLAG_ACCESSORS(PostAT, "後接AT")
UD_FLAG_ACCESSORS(GokanAT, "語幹AT")
UD_FLAG_ACCESSORS(PfxAT, "接頭AT")
UD_FLAG_ACCESSORS(SfxAT, "接尾AT")
UD_FLAG_ACCESSORS(JosuuAT, "助数AT")
UD_FLAG_ACCESSORS(JosuuOninAT, "助数音韻AT")
UD_FLAG_ACCESSORS(JosuuDakuonAT, "助数濁音AT")
UD_FLAG_ACCESSORS(JosuuWagoAT, "助数和語AT")

} // extern "C"
