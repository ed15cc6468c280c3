// The text listing of a user dictionary: one parenthesised group an entry.

#include "speech/dict/kanacodes.h"
#include "speech/dict/sjis.h"
#include "speech/dict/userdictionary.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>

using namespace speech;

namespace {

constexpr size_t kMinFieldBytes = 3;
constexpr size_t kMaxFieldBytes = 1023;
constexpr size_t kMaxValueBytes = 511;

// ASCII blanks, quotes and parentheses are no trail bytes, so they can be searched for bytewise.

/// The next parenthesised group with what it nests, false at the end of the text.
bool nextGroup(const std::string& text, size_t& at, std::string& group) {
    const size_t start = text.find('(', at);
    if (start == std::string::npos)
        return false;
    int depth = 0;
    for (at = start; at < text.size(); ++at) {
        depth += text[at] == '(' ? 1 : text[at] == ')' ? -1 : 0;
        if (depth == 0)
            break;
    }
    if (at == text.size())
        return false;
    ++at;

    group.clear();
    for (size_t i = start; i < at;) {
        const bool twoBytes = isLeadByte(text[i]) && i + 1 < at;
        if (twoBytes && uint8_t(text[i]) == 0x81 && text[i + 1] == 0x40) // full-width blank
            group += "  ";
        else if (text[i] == '\t' || text[i] == '\r' || text[i] == '\n')
            group += ' ';
        else
            group.append(text, i, twoBytes ? 2 : 1);
        i += twoBytes ? 2 : 1;
    }
    return true;
}

/// Name and value of "name value" or "name "value"".
bool splitField(std::string_view field, std::string& name, std::string& value) {
    const size_t nameEnd = field.find(' ');
    const size_t start = field.find_first_not_of(' ', nameEnd);
    if (nameEnd == std::string_view::npos || start == std::string_view::npos)
        return false;
    name = field.substr(0, nameEnd);
    std::string_view text = field.substr(start, field.find_last_not_of(' ') + 1 - start);
    if (text[0] == '"') {
        text.remove_prefix(std::min(text.find_first_not_of(' ', 1), text.size()));
        text = text.substr(0, text.find('"'));
    }
    value = text;
    return value.size() <= kMaxValueBytes;
}

int costOf(const UD_CONTEXT& ctx, const std::string& value) {
    return value == "高"   ? ctx.highCost
           : value == "中" ? ctx.middleCost
           : value == "低" ? ctx.lowCost
                           : std::atoi(value.c_str()) & 0xFF;
}

/// Fields that cannot be applied are skipped.
void applyField(UD_CONTEXT& ctx, UserEntry& entry, const std::string& name,
                const std::string& value) {
    const auto setItem = [&](size_t item, const std::string& content) {
        if (content.size() <= kMaxItemBytes)
            entry.items[item] = content;
    };
    if (name == "表記") {
        const std::string surface = ctx.halfWidthMode ? value : fullWidth(std::string_view(value));
        if (surface.size() <= kMaxItemBytes)
            entry.surface = surface;
    } else if (name == "仮名表記") {
        std::string codes;
        if (encodeKana(value, codes))
            setItem(kItemReading, codes);
    } else if (name == "文法情報") {
        const auto row = std::ranges::find(ctx.userPos.rows, value, &UserPosTable::Row::userName);
        const int code = UdGetPosCodeFromString(
            &ctx, row == ctx.userPos.rows.end() ? value.c_str() : row->systemName.c_str());
        if (code >= 0 && code != kKjxNoPos)
            entry.posCode = uint16_t(code);
    } else if (name == "コスト") {
        entry.cost = uint16_t(costOf(ctx, value));
    } else if (name == "発音記号") {
        setItem(kItemSymbols, value);
    } else if (name == "アクセント型") {
        setItem(kItemAccent, value);
    } else if (const FlagDefinition* flag = ctx.flags.find(name)) {
        const auto pattern = std::ranges::find(flag->patterns, value, &FlagPattern::text);
        if (pattern != flag->patterns.end())
            setItem(flag->item(), std::to_string(pattern->code));
    }
}

/// False when a field is longer than any field can be: the file is no listing.
bool readGroup(UD_CONTEXT& ctx, std::string_view group, UserEntry& entry) {
    group.remove_prefix(1);
    for (;;) {
        const size_t open = group.find('(');
        const size_t start = group.find_first_not_of(' ', open == group.npos ? open : open + 1);
        if (start == std::string_view::npos)
            return true;
        const size_t end = std::min(group.find(')', start), group.size());
        if (end - start < kMinFieldBytes)
            return true;
        if (end - start > kMaxFieldBytes)
            return false;
        std::string name, value;
        if (splitField(group.substr(start, end - start), name, value))
            applyField(ctx, entry, name, value);
        group.remove_prefix(end);
    }
}

/// Quotes and parentheses would end the value when it is read back.
std::string quotable(const std::string& text) {
    std::string result;
    for (const char c : text)
        result += c == '"' ? "”" : c == '(' ? "（" : c == ')' ? "）" : std::string(1, c);
    return result;
}

} // namespace

int speech::readListing(UD_CONTEXT& ctx, const std::string& path, const std::string& text,
                        int firstNumber) {
    ctx.textErrors = 0;
    ctx.textLog = path.substr(0, path.rfind('.') + 1) + "log";
    std::ofstream log(ctx.textLog, std::ios::binary | std::ios::trunc);
    if (!log)
        return kUdCannotOpenLog;

    std::string group;
    for (size_t at = 0; nextGroup(text, at, group);) {
        UserEntry entry = ctx.emptyEntry();
        if (!readGroup(ctx, group, entry))
            return kUdMalformed;
        if (completeEntry(ctx, entry)) {
            ++ctx.textErrors;
            if (!(log << group << "\r\n" << std::flush))
                return kUdCannotWriteLog;
            continue;
        }
        entry.number = firstNumber++;
        ctx.highestNumber = std::max(ctx.highestNumber, entry.number);
        ctx.entries.push_back(std::move(entry));
    }
    return kUdOk;
}

bool speech::writeListing(UD_CONTEXT& ctx, std::string& text) {
    const bool full = ctx.mode == 0;
    const auto field = [&](const char* name, const std::string& value, bool quoted) {
        text += '\t';
        text += '(';
        text += name;
        text += quoted ? " \"" + quotable(value) + "\")\r\n" : ' ' + value + ")\r\n";
    };
    for (const UserEntry& entry : ctx.entries) {
        const char* systemName = UdGetPosStringFromCode(&ctx, entry.posCode);
        if (!systemName)
            continue;
        std::string posName = systemName;
        if (!full) {
            const auto row =
                std::ranges::find(ctx.userPos.rows, posName, &UserPosTable::Row::systemName);
            if (row == ctx.userPos.rows.end())
                continue;
            posName = row->userName;
        }

        UserEntry shown = entry;
        if (shown.item(kItemReading).empty() &&
            !encodeKana(shown.surface, shown.items[kItemReading]))
            return false;
        text += "(\r\n";
        if (!entry.surface.empty())
            field("表記", entry.surface, true);
        field("仮名表記", readingText(shown), true);
        field("文法情報", posName, true);
        const int cost = UdGetUserCost(&ctx, entry.cost);
        field("コスト",
              full                     ? std::to_string(entry.cost)
              : cost == ctx.highCost   ? "高"
              : cost == ctx.middleCost ? "中"
                                       : "低",
              false);
        if (!entry.item(kItemSymbols).empty())
            field("発音記号", entry.item(kItemSymbols), false);
        if (!entry.item(kItemAccent).empty())
            field("アクセント型", entry.item(kItemAccent), false);
        for (int flag = 0; full && flag < UdGetFlagCount(&ctx); ++flag) {
            const int code = UdGetAT(&ctx, entry.number, UdGetFlagName(&ctx, flag));
            if (const char* pattern = UdGetPatternFromCode(&ctx, flag, code))
                field(UdGetFlagName(&ctx, flag), pattern, false);
        }
        text += ")\r\n";
    }
    return true;
}

extern "C" {

int UdGetTextReadErrorCount(const UD_CONTEXT* ctx) {
    return ctx->textErrors;
}

const char* UdGetTextReadErrorFileName(const UD_CONTEXT* ctx) {
    return ctx->textLog.c_str();
}

} // extern "C"
