// For programs that edit songs: a check that names the first faulty element, and three functions
// that scale the numbers of a prosody text.

#include "speech/tts/songs.h"
#include "speech/tts/velt_tts.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <sstream>

namespace tts {
namespace {

class SongCheck {
public:
    explicit SongCheck(std::string_view text) : text_(text) {}

    int run(int& start, int& end);

private:
    static constexpr int kCutShort = -1;

    bool isHere(std::string_view marker) const { return isAt(text_, at_, marker); }
    /// Nothing when the element is sound, else the result of the whole check.
    std::optional<int> checkElement(bool& inSong, int& end);
    std::string_view value(size_t keyword);
    bool isValidNote();
    void closeAt(size_t length, int& end) {
        at_ = skipControls(text_, at_ + length);
        end = int(at_ + length);
    }

    std::string_view text_;
    size_t at_ = 0;
    int count_ = 1;
};

std::string_view SongCheck::value(size_t keyword) {
    const size_t from = std::min(text_.size(), at_ + keyword);
    at_ = findBackslash(text_, from);
    const auto result = text_.substr(from, at_ - from);
    at_ = std::min(text_.size(), at_ + 1);
    return result;
}

bool isDynamics(std::string_view value) {
    constexpr int kLoudest = 300;
    const int number = leadingNumber(value);
    return (number >= 1 && number <= kLoudest) ||
           std::any_of(DYNAMICS_TABLE.begin(), DYNAMICS_TABLE.end(),
                       [&](auto& row) { return value == row.name || value == row.upperName; });
}

bool isTimedLevel(std::string_view value) {
    const size_t blank = value.find(' ');
    const auto level = value.substr(0, blank);
    const int number = leadingNumber(level);
    return blank != value.npos && (level == "0" || (number >= 1 && number <= 300));
}

bool isVibrato(std::string_view value) {
    static constexpr const char* settings[] = {
        "on",   "off",   "default",   "rat=",      "dep=",
        "del=", "down=", "NRPN_rat=", "NRPN_dep=", "NRPN_del="};
    return std::any_of(std::begin(settings), std::end(settings),
                       [&](auto setting) { return value.starts_with(setting); });
}

bool isFineTuning(std::string_view value) {
    return (!value.starts_with('+') && !value.starts_with('-')) ||
           leadingNumber(value.substr(1)) <= 2400;
}

bool isBend(std::string_view value) {
    if (value.find(' ') == value.npos || value.empty())
        return true;
    const int size = leadingNumber(value.substr(1));
    return value[0] == '+' ? size <= 8191 : value[0] != '-' || size <= 8192;
}

bool isLyric(std::string_view lyric) {
    if (lyric.size() > 15 || lyric.size() % 2)
        return false;
    for (size_t at = 0; at < lyric.size(); at += 2) {
        const uint16_t c = codeAt(lyric, at);
        if (lyric.substr(at, 2) != "【" && !isHiragana(c) && !isKatakana(c))
            return false;
    }
    return true;
}

bool isPitch(std::string_view name) {
    if (name.empty() || name.back() < '1' || name.back() > '7')
        return false;
    const auto pitch = name.substr(0, name.size() - 1);
    return std::any_of(NOTE_PITCH_TABLE.begin(), NOTE_PITCH_TABLE.end(), [&](auto& row) {
        return pitch == row.name || (*row.secondName && pitch == row.secondName);
    });
}

bool isLength(std::string_view length) {
    if (length.size() > 14)
        return false;
    if (length.starts_with('t') || length.starts_with('T'))
        return true;
    for (size_t at = 0; at <= length.size();) {
        const auto part = length.substr(at, std::min(length.find('+', at), length.size()) - at);
        if (std::none_of(NOTE_LENGTH_TABLE.begin(), NOTE_LENGTH_TABLE.end(),
                         [&](auto& row) { return part == row.text; }))
            return false;
        at += part.size() + 1;
    }
    return true;
}

bool SongCheck::isValidNote() {
    const size_t end = findBackslash(text_, at_ + 1);
    const auto head = text_.substr(at_ + 1, end - at_ - 1);
    const size_t comma = head.find(',');
    if (comma == head.npos || comma > 3 || end == text_.size())
        return false;
    size_t lyricEnd = end + 1;
    while (lyricEnd < text_.size() && text_[lyricEnd] != '\\' && text_[lyricEnd] != '\r' &&
           text_[lyricEnd] != '\n')
        lyricEnd += characterAt(text_, lyricEnd);
    const auto name = head.substr(0, comma);
    const auto lyric = text_.substr(end + 1, lyricEnd - end - 1);
    at_ = lyricEnd;
    return isLength(head.substr(comma + 1)) && (name == "PP" || (isPitch(name) && isLyric(lyric)));
}

std::optional<int> SongCheck::checkElement(bool& inSong, int& end) {
    const auto judge = [&](bool valid) { return valid ? std::nullopt : std::optional(count_); };
    if (isHere("\\tmod ")) {
        value(6);
        return {};
    }
    if (isHere("\\\\song\\")) {
        ++count_;
        inSong = false;
        closeAt(7, end);
        return {};
    }
    static constexpr struct {
        const char* keyword;
        bool (*isValid)(std::string_view);
    } keywords[] = {{"\\vibrato ", isVibrato},
                    {"\\speed ", nullptr},
                    {"\\dyna ", isDynamics},
                    {"\\tdyna ", isTimedLevel},
                    {"\\tvol ", isTimedLevel},
                    {"\\fine", isFineTuning},
                    {"\\pitch_s", [](std::string_view v) { return leadingNumber(v) <= 24; }},
                    {"\\tpitch", isBend}};
    for (const auto& row : keywords) {
        if (!isHere(row.keyword))
            continue;
        ++count_;
        const size_t length = std::strlen(row.keyword);
        const auto setting = value(length + (row.keyword[length - 1] != ' '));
        return judge(!row.isValid || row.isValid(setting));
    }
    for (const std::string_view mark : {"\\cres\\", "\\decres\\", "\\morendo\\", "\\accent\\"})
        if (isHere(mark)) {
            ++count_;
            at_ += mark.size();
            return {};
        }
    if (!isValidNote())
        return count_;
    ++count_;
    return {};
}

int SongCheck::run(int& start, int& end) {
    bool inSong = false, inMixing = false;
    start = end = 0;
    while (at_ < text_.size()) {
        if (inSong) {
            at_ = findBackslash(text_, at_);
            if (at_ == text_.size())
                return kCutShort;
            if (const auto fault = checkElement(inSong, end))
                return *fault;
            continue;
        }
        if (text_[at_] != '\\') {
            at_ += characterAt(text_, at_);
        } else if (isHere("\\mixing\\")) {
            ++count_;
            inMixing = true;
            at_ += 8;
            if (!start)
                start = int(at_);
        } else if (isHere("\\\\mixing\\")) {
            ++count_;
            if (!inMixing)
                return count_;
            inMixing = false;
            closeAt(9, end);
        } else if (isHere("\\voice=\"")) {
            ++count_;
            at_ += 8;
            while (at_ < text_.size() && text_[at_] != '"')
                at_ += characterAt(text_, at_);
            at_ = std::min(text_.size(), at_ + 2);
            if (inMixing && at_ == text_.size())
                return kCutShort;
        } else if (isHere("\\song\\")) {
            ++count_;
            inSong = true;
            at_ += 6;
        } else if (isHere("\\\\song\\"))
            return count_;
        else
            ++at_;
    }
    return inSong ? kCutShort : 0;
}

/// A line of a prosody text: a time and what happens then.
struct Entry {
    std::string key, value;
};

struct Section {
    std::string header;
    std::vector<Entry> entries;
};

std::vector<Section> readSections(const char* text) {
    std::vector<Section> sections;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        if (line.starts_with('[')) {
            sections.push_back({line, {}});
            continue;
        }
        std::istringstream fields(line);
        Entry entry;
        if (!sections.empty() && fields >> entry.key >> entry.value)
            sections.back().entries.push_back(entry);
    }
    return sections;
}

void writeSections(char* out, const std::vector<Section>& sections) {
    std::string text;
    for (const Section& section : sections) {
        text += section.header + "\n";
        for (const Entry& entry : section.entries)
            text += entry.key + ' ' + entry.value + "\n";
    }
    std::memcpy(out, text.c_str(), text.size() + 1);
}

/// Scales the values of a section against their mean, which counts as 100.
template <class Scale>
void scaleValues(std::vector<Section>& sections, size_t index, Scale scale) {
    if (index >= sections.size() || sections[index].entries.empty())
        return;
    auto& entries = sections[index].entries;
    int64_t sum = 0;
    for (const Entry& entry : entries)
        sum += leadingNumber(entry.value);
    const int64_t mean = sum / int64_t(entries.size());
    if (mean == 0)
        return;
    for (Entry& entry : entries)
        entry.value =
            std::to_string(int64_t(scale(float(leadingNumber(entry.value) * int64_t(100) / mean))));
}

} // namespace
} // namespace tts

using namespace tts;

int sing_song_data_chk(const char* text, int* start, int* end) {
    return SongCheck(text).run(*start, *end);
}

int TTS_Tag_Form_Check(const char* text, int offset, int* start, int* end, int mode) {
    if ((mode & 0xFF) == 1)
        return sing_song_data_chk(text, start, end);
    if ((mode & 0xFF) != 0)
        return 0;
    for (const char* marker : {"\\mixing\\", "\\\\mixing\\", "\\song\\", "\\\\song\\"})
        if (!std::strncmp(text + offset, marker, std::strlen(marker)))
            return 0;
    return -1;
}

void pitch_conv(char* out, const char* text, const float* p, const float* q, short a) {
    auto sections = readSections(text);
    if (*p != 0 && *q != 0 && a != 0)
        scaleValues(sections, 1, [&](float v) { return v / *p * 110 / *q * 100 / a; });
    writeSections(out, sections);
}

void speed_conv(char* out, const char* text, const float* p, int n, short a) {
    auto sections = readSections(text);
    if (*p != 0)
        for (Section& section : sections)
            for (Entry& entry : section.entries)
                entry.key = std::to_string(
                    int64_t(float(leadingNumber(entry.key)) / *p * a * float(n) * 3.5714285e-7f));
    writeSections(out, sections);
}

void gain_conv(char* out, const char* text, const float* p, short a) {
    auto sections = readSections(text);
    if (*p != 0)
        scaleValues(sections, 2, [&](float v) { return v / *p * a * 0.01f; });
    writeSections(out, sections);
}
