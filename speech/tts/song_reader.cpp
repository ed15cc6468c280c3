#include "speech/tts/songs.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <utility>

namespace tts {

const std::array<Dynamics, 6> DYNAMICS_TABLE = {{{"pp", "PP", 25},
                                                 {"p", "P", 50},
                                                 {"mp", "MP", 75},
                                                 {"mf", "MF", 100},
                                                 {"f", "F", 150},
                                                 {"ff", "FF", 200}}};

int leadingNumber(std::string_view text) {
    if (text.starts_with('+'))
        text.remove_prefix(1);
    int value = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), value);
    if (read.ec == std::errc::result_out_of_range)
        return text.starts_with('-') ? -1'000'000'000 : 1'000'000'000;
    return value;
}

size_t findBackslash(std::string_view text, size_t at) {
    while (at < text.size() && text[at] != '\\')
        at += characterAt(text, at);
    return std::min(at, text.size());
}

namespace {

constexpr int kLoudest = 200, kWidestBend = 24;
constexpr double kFullScale = 2048383; // 127 cubed

/// 64 gives the natural depth of 70 cents.
int modulationDepth(int64_t value) {
    value = std::clamp<int64_t>(value, 0, 1000);
    return int(value * 70 / 64 * value / 64);
}

std::optional<int> dynamicsOf(std::string_view value) {
    for (const Dynamics& row : DYNAMICS_TABLE)
        if (value == row.name || value == row.upperName)
            return row.value;
    const int number = leadingNumber(value);
    return number >= 1 && number <= kLoudest ? std::optional(number) : std::nullopt;
}

/// A voice is a file of the voice folder, whatever path the markup gives. Empty: not acceptable.
std::string_view voiceFile(std::string_view path) {
    size_t name = 0;
    for (size_t at = 0; at < path.size(); at += characterAt(path, at)) {
        if (static_cast<unsigned char>(path[at]) < 0x20)
            return {};
        if (path[at] == '/' || path[at] == '\\')
            name = at + 1;
    }
    path.remove_prefix(name);
    return path == "." || path == ".." ? std::string_view() : path;
}

class SongReader {
public:
    SongReader(std::string_view text, std::string& out) : text_(text), out_(out) {}

    Markup read();

private:
    enum class Mixing { None, Opened, Running };
    enum class Element { Read, End, Broken };

    bool isHere(std::string_view marker) const { return isAt(text_, at_, marker); }
    size_t endOfVoice(size_t at) const; // its closing quote
    int countSongs() const;
    bool openMixing();
    void readVoice();
    bool readSong();
    Element readElement();
    bool readKeyword();
    bool readMark();
    Element readNote();

    std::string_view value(size_t keyword);
    void finishKeyword();
    void readVibrato(std::string_view setting);
    void readBend(std::string_view setting);
    void readFineTuning(std::string_view setting);
    void timedLevel(std::string_view setting, int& factor, int others);
    void timedBase(std::string_view setting);
    void takeMarks();
    void keep() { notes_.push_back(std::exchange(note_, {})); }
    int levelFor(double a, double b, double c) const {
        return int(std::min(255.0, a * b * c * 180 / kFullScale));
    }

    std::string_view text_;
    std::string& out_;
    size_t at_ = 0;

    // What holds for all songs of the text.
    int dynamics_ = 100, timedDynamics_ = 100, timedVolume_ = 100;
    int bendRange_ = 2;
    float fineTuning_ = 1;
    Mixing mixing_ = Mixing::None;
    int songs_ = 0;

    // The current song. note_ carries its state from element to element.
    std::vector<SONG_NOTE> notes_;
    SONG_NOTE note_;
    SONG_NOTE settings_; // vibrato and tempo in effect
    int level_ = 100;
    bool levelPending_ = false, crescendoPending_ = false, accentPending_ = false;
    Fade fadePending_ = Fade::None;
};

size_t SongReader::endOfVoice(size_t at) const {
    while (at < text_.size() && text_[at] != '"')
        at += characterAt(text_, at);
    return at;
}

int SongReader::countSongs() const {
    int songs = 0;
    for (size_t at = findBackslash(text_, 0); at < text_.size(); at = findBackslash(text_, at)) {
        if (isAt(text_, at, "\\song\\")) {
            ++songs;
            at += 6;
            continue;
        }
        if (isAt(text_, at, "\\\\mixing\\"))
            return songs;
        if (isAt(text_, at,
                 "\\voice=\"")) // its last backslash and a song look like the end of a song
            at = endOfVoice(at + 8) + 2;
        else
            at += isAt(text_, at, "\\\\song\\") ? 7 : 1;
    }
    return 1;
}

bool SongReader::openMixing() {
    songs_ = countSongs();
    mixing_ = Mixing::Opened;
    at_ += 8;
    while (at_ < text_.size() && text_[at_] >= 1 && text_[at_] <= 32)
        ++at_;
    return isHere("\\");
}

void SongReader::readVoice() {
    at_ += 8;
    const size_t from = at_;
    at_ = endOfVoice(from);
    const auto file = voiceFile(text_.substr(from, at_ - from));
    if (!file.empty() && at_ < text_.size())
        out_ += "$RELOAD\r\n" + std::string(file) + "\r\n$END\r\n";
    at_ = skipControls(text_, std::min(text_.size(), at_ + 2)); // the quote and the backslash
}

Markup SongReader::read() {
    Markup markup;
    while (at_ < text_.size()) {
        if (text_[at_] != '\\') {
            at_ += characterAt(text_, at_);
            continue;
        }
        if (isHere("\\mixing\\")) {
            markup.start = int(at_);
            if (at_ != 0 || !openMixing())
                return markup;
        } else if (isHere("\\\\mixing\\")) {
            markup.end = int(skipControls(text_, at_ + 9));
            markup.result = markup.end - markup.start;
            return markup;
        } else if (isHere("\\voice=\""))
            readVoice();
        else if (isHere("\\song\\")) {
            const bool single = mixing_ == Mixing::None;
            if (single)
                markup.start = int(at_);
            out_ += mixing_ == Mixing::Running ? "$PROSODY MIX\r\n" : "$PROSODY\r\n";
            if (!single)
                mixing_ = Mixing::Running;
            if (!readSong()) {
                markup.result = -1;
                return markup;
            }
            markup.end = int(at_);
            if (single) {
                markup.result = markup.end - markup.start;
                return markup;
            }
        } else
            ++at_;
    }
    return markup;
}

bool SongReader::readSong() {
    at_ += 6;
    notes_.clear();
    note_ = settings_ = {};
    level_ = 100;
    levelPending_ = crescendoPending_ = accentPending_ = false;
    fadePending_ = Fade::None;
    for (;;) {
        at_ = findBackslash(text_, at_);
        if (at_ == text_.size())
            return false;
        const Element element = readElement();
        if (element == Element::Broken)
            return false;
        if (element == Element::End)
            break;
    }
    completeNotes(notes_);
    writeSong(out_, notes_, songs_, mixing_ != Mixing::None);
    return true;
}

/// The text behind a keyword, up to the next backslash.
std::string_view SongReader::value(size_t keyword) {
    const size_t from = std::min(text_.size(), at_ + keyword);
    at_ = findBackslash(text_, from);
    return text_.substr(from, at_ - from);
}

/// On to the next element, which may stand on the next line.
void SongReader::finishKeyword() {
    at_ = std::min(text_.size(), at_ + 1);
    while (at_ < text_.size() && text_[at_] != '\\' && text_[at_] != '\r' && text_[at_] != '\n')
        at_ += characterAt(text_, at_);
}

void SongReader::readVibrato(std::string_view setting) {
    const size_t equals = setting.find('=');
    const auto name = setting.substr(0, equals);
    if (equals == setting.npos) {
        if (name == "default")
            settings_.vibratoRate = 2000, settings_.vibratoDepth = 70,
            settings_.vibratoDelay = 1000, settings_.vibratoDown = 0;
        if (name == "on" || name == "default")
            settings_.vibratoMode = Vibrato::On;
        else if (name == "off")
            settings_.vibratoMode = Vibrato::Off;
        return;
    }
    const auto digits = setting.substr(equals + 1);
    if (digits.find_first_not_of("0123456789",
                                 digits.starts_with('-') || digits.starts_with('+')) != digits.npos)
        return;
    const int64_t n = leadingNumber(digits);
    const auto limited = [](int64_t value) {
        return int(std::clamp<int64_t>(value, -100'000'000, 100'000'000));
    };
    if (name == "rat")
        settings_.vibratoRate = std::max(1, limited(n));
    else if (name == "dep")
        settings_.vibratoDepth = limited(n);
    else if (name == "del")
        settings_.vibratoDelay = limited(n);
    else if (name == "down")
        settings_.vibratoDown = limited(n);
    else if (name == "NRPN_rat")
        settings_.vibratoRate = std::max(1, limited(n * 2000 / 64));
    else if (name == "NRPN_dep")
        settings_.vibratoDepth = modulationDepth(n);
    else if (name == "NRPN_del") {
        int64_t delay = 1000;
        for (int i = 0; i < 4; ++i)
            delay = limited(limited(n) * delay / 64);
        settings_.vibratoDelay = int(delay);
    }
}

/// Cents up or down for all notes that follow.
void SongReader::readFineTuning(std::string_view setting) {
    constexpr int kWidest = 2400;
    fineTuning_ = 1;
    if (setting.empty() || setting.starts_with('0'))
        return;
    // An unsigned number is checked without its first digit.
    const int checked = leadingNumber(setting.substr(1));
    if (setting.starts_with('-'))
        fineTuning_ =
            checked >= 0 && checked <= kWidest ? float(1 / std::pow(2, checked / 1200.0)) : 1;
    else if (checked <= kWidest)
        fineTuning_ = float(std::pow(2, std::min(leadingNumber(setting), 12'000) / 1200.0));
}

/// A control element: it takes effect at its time after the start of the note before it.
void SongReader::timedBase(std::string_view setting) {
    const size_t blank = setting.find(' ');
    const int time = blank == setting.npos ? 0 : leadingNumber(setting.substr(blank + 1));
    note_.tail = std::max<int64_t>(0, int64_t(time * 22050.0 / 999500));
    note_.lead = note_.body = 0;
    note_.pitchFactor = 0;
    note_.levelChanged = note_.crescendo = note_.accent = false;
    note_.fade = Fade::None;
}

void SongReader::timedLevel(std::string_view setting, int& factor, int others) {
    timedBase(setting);
    const int v = leadingNumber(setting);
    note_.level = level_;
    if (v >= 1 && v <= kLoudest) {
        factor = v;
        note_.level = levelFor(v, others, 1);
    } else if (setting.substr(0, setting.find(' ')) == "0")
        note_.level = 0;
    if (note_.tail == 0 && !notes_.empty())
        notes_.back().level = note_.level;
    keep();
}

void SongReader::readBend(std::string_view setting) {
    // Upwards the factor is a little larger than 1/98304, 8192 units of 1200 cents and 12
    // half-tones.
    constexpr double kUp = 0.000010173768, kDown = 1.0 / 98304;
    timedBase(setting);
    const double units = leadingNumber(setting);
    const double exponent = std::clamp(units * bendRange_ * (units < 0 ? kDown : kUp), -10.0, 10.0);
    note_.pitchFactor = setting.starts_with('0') ? 1 : float(std::pow(2, exponent));
}

/// Elements with a value that keep no marks.
bool SongReader::readKeyword() {
    if (isHere("\\vibrato "))
        readVibrato(value(9));
    else if (isHere("\\tmod ")) {
        const auto setting = value(6);
        timedBase(setting);
        settings_.vibratoDepth = modulationDepth(leadingNumber(setting));
        note_.vibratoDepth = settings_.vibratoDepth;
        note_.vibratoMode = Vibrato::Modulation;
        keep();
    } else if (isHere("\\speed "))
        settings_.tempo = std::max(1, leadingNumber(value(7)));
    else if (isHere("\\dyna ")) {
        if (const auto dynamics = dynamicsOf(value(6))) {
            dynamics_ = *dynamics;
            level_ = levelFor(dynamics_, timedDynamics_, timedVolume_);
            levelPending_ = true;
        }
    } else if (isHere("\\tdyna "))
        timedLevel(value(7), timedDynamics_, dynamics_ * timedVolume_);
    else if (isHere("\\tvol "))
        timedLevel(value(6), timedVolume_, dynamics_ * timedDynamics_);
    else
        return false;
    finishKeyword();
    return true;
}

/// Hands pending marks to the element; true when the element is a mark itself.
bool SongReader::readMark() {
    const auto take = [](bool& pending) { return std::exchange(pending, false); };
    if (!crescendoPending_ && fadePending_ == Fade::None && !accentPending_)
        note_.levelChanged = false;
    if (take(levelPending_))
        note_.levelChanged = true;
    note_.level = level_;

    if (isHere("\\cres\\")) {
        crescendoPending_ = true;
        at_ += 5;
        return true;
    }
    note_.crescendo = take(crescendoPending_);
    if (isHere("\\decres\\")) {
        fadePending_ = Fade::Decrescendo;
        at_ += 7;
        return true;
    }
    if (isHere("\\morendo\\")) {
        fadePending_ = Fade::Morendo;
        at_ += 8;
        return true;
    }
    note_.fade = std::exchange(fadePending_, Fade::None);
    if (isHere("\\accent\\")) {
        accentPending_ = true;
        at_ += 7;
        return true;
    }
    note_.accent = take(accentPending_);
    return false;
}

SongReader::Element SongReader::readElement() {
    note_.vibratoMode = settings_.vibratoMode;
    note_.vibratoRate = settings_.vibratoRate;
    note_.vibratoDepth = settings_.vibratoDepth;
    note_.vibratoDelay = settings_.vibratoDelay;
    note_.vibratoDown = settings_.vibratoDown;
    note_.tempo = settings_.tempo;
    if (readKeyword())
        return Element::Read;
    if (readMark()) {
        finishKeyword();
        return Element::Read;
    }
    if (isHere("\\fine"))
        readFineTuning(value(6));
    else if (isHere("\\pitch_s")) {
        const int range = leadingNumber(value(9));
        if (range <= kWidestBend)
            bendRange_ = uint8_t(range);
    } else if (isHere("\\tpitch")) {
        const SONG_NOTE marks = note_;
        readBend(value(8));
        note_.levelChanged = marks.levelChanged;
        note_.crescendo = marks.crescendo;
        note_.fade = marks.fade;
        note_.accent = marks.accent;
        note_.level = marks.level;
        keep();
    } else if (isHere("\\\\song\\")) {
        at_ = skipControls(text_, at_ + 7);
        return Element::End;
    } else
        return readNote();
    finishKeyword();
    return Element::Read;
}

SongReader::Element SongReader::readNote() {
    const size_t name = at_ + 1;
    size_t comma = name;
    while (comma < text_.size() && text_[comma] != ',')
        comma += characterAt(text_, comma);
    const size_t length = std::min(text_.size(), comma + 1),
                 lyric = findBackslash(text_, length) + 1;
    if (comma - name > 3 || lyric > text_.size() || lyric - 1 - length > 14)
        return Element::Broken;
    size_t end = lyric;
    while (end < text_.size() && text_[end] != '\\' && text_[end] != '\r' && text_[end] != '\n')
        end += characterAt(text_, end);
    if (end - lyric > 15)
        return Element::Broken;
    note_.name = text_.substr(name, comma - name);
    note_.length = text_.substr(length, lyric - 1 - length);
    note_.lyric = text_.substr(lyric, end - lyric);
    std::replace(note_.lyric.begin(), note_.lyric.end(), '+', '-');
    note_.pitchFactor = fineTuning_;
    if (note_.name.empty()) // only control elements have no name
        return Element::Broken;
    at_ = end;
    keep();
    return Element::Read;
}

} // namespace

Markup singSong(std::string_view text, std::string& out) {
    out.clear();
    return SongReader(text, out).read();
}

} // namespace tts
