#include "speech/tts/tags.h"

#include "speech/tts/songs.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace tts {
namespace {

constexpr size_t kMostOverrides = 10, kLongestOverride = 128;

/// Compares without case; `name` is in lower case.
bool startsWithName(std::string_view text, std::string_view name) {
    return text.size() >= name.size() &&
           std::equal(name.begin(), name.end(), text.begin(), [](char n, char c) {
               return n == (c >= 'A' && c <= 'Z' ? char(c + 32) : c);
           });
}

bool isKnown(std::string_view tag) {
    static constexpr const char* names[] = {"chr",  "com", "ctx", "dem", "emp", "mrk",  "pau",
                                            "pit",  "pra", "pro", "rms", "rmw", "rpit", "rprn",
                                            "rspd", "rst", "spd", "vce", "vol"};
    return std::any_of(std::begin(names), std::end(names),
                       [&](const char* name) { return startsWithName(tag.substr(1), name); });
}

/// \koe=surface=reading\ or \koe=surface=reading=accent\.
void readOverride(std::string_view tag, std::vector<ReadingOverride>& overrides) {
    constexpr std::string_view keyword = "\\koe=";
    if (!startsWithName(tag, keyword) || overrides.size() >= kMostOverrides)
        return;
    tag = tag.substr(keyword.size(), tag.size() - keyword.size() - 1);
    const auto field = [&] { // no trail byte is an equals sign
        const auto text = tag.substr(0, tag.find('='));
        tag.remove_prefix(std::min(tag.size(), text.size() + 1));
        return std::string(text.substr(0, kLongestOverride));
    };
    ReadingOverride entry;
    entry.surface = field();
    entry.reading = field();
    if (!tag.empty())
        entry.accent = leadingNumber(tag);
    if (!entry.surface.empty() && !entry.reading.empty())
        overrides.push_back(std::move(entry));
}

} // namespace

TaggedText parseTags(std::string_view text) {
    TaggedText result;
    for (size_t at = 0; at < text.size();) {
        const size_t length = characterAt(text, at);
        if (text[at] != '\\' || isAt(text, at, "\\\\")) {
            result.plain += text.substr(at, length);
            at += text[at] == '\\' ? 2 : length;
            continue;
        }
        const size_t end = findBackslash(text, at + 1);
        if (end == text.size()) { // not a tag: a yen sign, perhaps
            if (at + 1 < text.size())
                result.plain += "￥";
            ++at;
            continue;
        }
        const auto tag = text.substr(at, end + 1 - at);
        result.tags.push_back({int(result.plain.size()), std::string(tag), isKnown(tag)});
        readOverride(tag, result.overrides);
        at = end + 1;
    }
    return result;
}

/// Adds symbols; a pending pitch tag goes in at the next start of an accent phrase, the only place
/// where the synthesizer takes one.
void TagWriter::addSymbols(std::string& out, std::string_view symbols) {
    for (size_t at = 0; at < symbols.size(); at += 2) {
        const bool mark = std::strchr("/.,;?!\r", symbols[at]);
        if (phraseStart_ && !mark)
            out += std::exchange(pending_, {});
        phraseStart_ = mark;
        out += symbols.substr(at, 2);
    }
}

void TagWriter::takeTags(SymbolRecord& record, int end) {
    for (; next_ < tags_.size() && tags_[next_].position < end; ++next_) {
        const InlineTag& tag = tags_[next_];
        if (!tag.known)
            continue;
        if (startsWithName(std::string_view(tag.text).substr(1), "emp")) {
            if (!std::exchange(emphasis_, true))
                pending_ += "<P1>";
        } else
            record.text += tag.text;
    }
}

SymbolRecord TagWriter::rest() {
    SymbolRecord record;
    takeTags(record, INT32_MAX);
    return record;
}

std::vector<SymbolRecord> TagWriter::write(std::string_view symbols,
                                           const std::vector<int>& boundaries, bool lastSentence) {
    std::vector<SymbolRecord> records;
    const size_t last = boundaries.size() - 1;
    for (size_t word = 0;; ++word) {
        const size_t mark = symbols.find('|');
        const bool final = mark == symbols.npos;
        SymbolRecord record;
        record.position = boundaries[std::min(word, last)];
        takeTags(record, boundaries[final ? last : std::min(word + 1, last)]);
        const auto own = symbols.substr(0, mark);
        addSymbols(record.text, own.empty() && final ? std::string_view("..") : own);
        if (std::exchange(emphasis_, false))
            pending_ += "<R>";
        if (final && lastSentence)
            takeTags(record, INT32_MAX);
        records.push_back(std::move(record));
        if (final)
            return records;
        symbols.remove_prefix(mark + 1);
    }
}

} // namespace tts
