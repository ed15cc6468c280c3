// Writes a song's notes as labels, pitch points and volume points.

#include "speech/tts/songs.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace tts {
namespace {

constexpr int64_t kSampleRate = 22050;
constexpr int64_t kShortStart = 300; // a first rest longer than this is cut by it

std::function<uint8_t()>& vibratoRandom() {
    static std::function<uint8_t()> source = [random = std::minstd_rand(1)]() mutable {
        return uint8_t(random() >> 8);
    };
    return source;
}

class SongWriter {
public:
    SongWriter(std::string& out, std::vector<SONG_NOTE>& notes) : out_(out), notes_(notes) {}

    void writeLabels();
    void writePitch();
    void writeVolume();

private:
    bool full() const { return out_.size() > kSymbolLimit; }
    void line(int64_t time, int64_t value) {
        out_ += std::to_string(std::max<int64_t>(0, time)) + ' ' + std::to_string(value) + "\r\n";
    }
    /// Held vowels that the voice has no sound for are left out.
    void label(int64_t time, std::string_view pair) {
        if (pair.empty() || pair == "AA" || pair == "II" || pair == "UU" || pair == "EE" ||
            pair == "OO")
            return;
        out_ += std::to_string(time) + ' ' + std::string(pair) + "\r\n";
    }
    void label(int64_t time, char a, char b) { label(time, std::string{a, b}); }

    size_t nextNamed(size_t i) const {
        for (++i; i < notes_.size() && notes_[i].isTimed(); ++i) {
        }
        return i;
    }
    /// Time after record i, which begins at t.
    void closeRecord(size_t i, int64_t& t) const {
        t += notes_[i].tail;
        if (i == 0 && notes_[i].name == "PP" && t > kShortStart)
            t -= kShortStart;
    }

    void labelMora(const SONG_NOTE& note, int64_t t);
    void labelEvenly(const std::string& phonemes, const SONG_NOTE& note, int64_t t);
    void labelHeld(const SONG_NOTE& note, int64_t t);

    bool point(int64_t t, float hertz) {
        const int64_t whole = int64_t(hertz);
        if (whole < 1 || whole > kSampleRate)
            return false;
        line(t, kSampleRate / whole);
        return true;
    }
    void bendAtStart(size_t i);
    void startPoint(size_t i, int64_t t);
    size_t bodyPoints(size_t i, size_t pending, size_t next, int64_t t);
    bool endPoint(size_t i, size_t pending, size_t next, int64_t t);
    void vibrato(const SONG_NOTE& note, size_t pending, size_t next, int64_t t, int64_t length);
    void WriteVibrato(float frequency, int64_t start, int64_t length, const SONG_NOTE& note,
                      int depth, int64_t delay);
    bool isTied(size_t i, size_t next) const;

    void startRamp(size_t i);
    void ramp(size_t i, size_t next, int64_t& t);
    void steady(size_t i, size_t next, int64_t& t);
    void timedLevels(size_t i, size_t next, int64_t t);
    void WriteFadeOut(int64_t start, int level, int64_t length, int64_t fallback);

    std::string& out_;
    std::vector<SONG_NOTE>& notes_;
    float bend_ = 1;
    int written_ = 0; // the last volume
    float slope_ = 0, offset_ = 0;
};

// ---- labels ----------------------------------------------------------------------------------

void SongWriter::labelMora(const SONG_NOTE& note, int64_t t) {
    label(t, note.phonemes);
    t += note.lead;
    if (note.lastMora.empty())
        return;
    label(t, note.lastMora);
    if (note.body > 30000)
        for (int64_t i = 10000; i < note.body - 3500 && !full(); i += 10000)
            label(t + i, note.lastMora);
}

void SongWriter::labelEvenly(const std::string& c, const SONG_NOTE& note, int64_t t) {
    const size_t n = c.size();
    const int64_t step = (note.lead + note.body) / int64_t(3 * n / 2 - 1);
    size_t e = 0;
    for (; e + 2 < n; e += 2, t += 3 * step) {
        label(t, c[e], c[e + 1]);
        label(t + step, c[e + 1], c[e + 1]);
        label(t + 2 * step, c[e + 1], c[e + 2]);
    }
    label(t, std::string_view(c).substr(e));
    label(t + step, note.lastMora);
}

/// Katakana lyrics: short moras, and the vowel before ー is held.
void SongWriter::labelHeld(const SONG_NOTE& note, int64_t t) {
    constexpr int64_t step = 700;
    const std::string& c = note.phonemes;
    const size_t n = c.size();
    const int64_t hold = note.lead + note.body - step * int64_t(n - 1);
    size_t e = 0;
    for (; e + 2 < n; e += 2) {
        if (c[e] != '-')
            label(t, c[e], c[e + 1]);
        else if (e > 0)
            label(t, c[e - 1], c[e + 2]);
        t += step;
        if (c[e + 1] == '-')
            continue;
        if (c[e + 2] == '-') {
            label(t, c[e + 1], c[e + 1]);
            t += hold + step;
        } else {
            label(t, c[e + 1], c[e + 2]);
            t += step;
        }
    }
    if (c[e] != '-') {
        label(t, c[e], c[e + 1]);
        t += step;
    }
    label(t, note.lastMora);
}

void SongWriter::writeLabels() {
    out_ += "[LABEL]\r\n";
    int64_t t = 0;
    if (!notes_.empty() && !notes_[0].isRest()) {
        if (!notes_[0].phonemes.empty())
            label(0, '.', notes_[0].phonemes[0]);
        t = std::min<int64_t>(notes_[0].body, 1000);
        notes_[0].body -= t;
    }
    for (size_t i = 0; i < notes_.size() && !full(); ++i) {
        const SONG_NOTE& note = notes_[i];
        if (note.isTimed())
            continue;
        const auto first = codeAt(note.lyric, 0);
        const bool hiragana =
            first >> 8 == 0x82 || (first >> 8 == 0x81 && codeAt(note.lyric, 2) >> 8 == 0x82);
        if (note.phonemes.size() == 2)
            labelMora(note, t);
        else if (note.phonemes.size() > 2) {
            if (hiragana)
                labelEvenly(note.phonemes, note, t);
            else if (note.lead + note.body > 700 * int64_t(note.phonemes.size() - 1))
                labelHeld(note, t);
            else {
                std::string spoken = note.phonemes;
                for (size_t c = 1; c < spoken.size(); ++c)
                    if (spoken[c] == '-')
                        spoken[c] = spoken[c - 1];
                labelEvenly(spoken, note, t);
            }
        }
        t += note.lead + note.body;
        label(t, note.joinPair);
        closeRecord(i, t);
    }
}

// ---- pitch -----------------------------------------------------------------------------------

void SongWriter::bendAtStart(size_t i) {
    for (size_t j = i + 1; j < notes_.size(); ++j) {
        if (!notes_[j].isTimed()) {
            if (notes_[j].pitchFactor == 0)
                bend_ = 1;
            return;
        }
        if (notes_[j].pitchFactor != 0) {
            bend_ = notes_[j].tail == 0 ? notes_[j].pitchFactor : 1;
            return;
        }
    }
    bend_ = 1;
}

void SongWriter::startPoint(size_t i, int64_t t) {
    const SONG_NOTE& note = notes_[i];
    if (!note.isRest()) {
        if (note.lead)
            point(t, bend_ * note.frequency);
        return;
    }
    if (i == 0) {
        line(t, 0);
        return;
    }
    for (size_t before = i - 1; before > 0; --before)
        if (!notes_[before].isTimed()) {
            point(t, bend_ * notes_[before].frequency);
            return;
        }
}

void SongWriter::WriteVibrato(float frequency, int64_t start, int64_t length, const SONG_NOTE& note,
                              int depth, int64_t delay) {
    if (frequency == 0 || length < 6000 || delay >= length)
        return;
    const auto jitter = [](int value, double share) {
        return int64_t(std::floor(
            value + share * std::floor((vibratoRandom()() - 128) * double(value) / 128)));
    };
    const int rate = std::max(1, note.vibratoRate);
    for (int64_t p = std::max<int64_t>(0, delay); p < length && !full();) {
        const double cents = double(std::abs(jitter(depth, 0.05) - note.vibratoDown));
        const float factor = float(std::pow(2, cents / 1200));
        point(start + p, frequency * factor);
        p += std::max<int64_t>(1, jitter(rate, 0.1));
        if (p < length)
            point(start + p, frequency / factor);
        p += rate;
    }
}

/// Runs follow one another; each timed modulation begins a new one with its own depth.
void SongWriter::vibrato(const SONG_NOTE& note, size_t pending, size_t next, int64_t t,
                         int64_t length) {
    int depth = note.vibratoDepth;
    int64_t from = 0, delay = note.vibratoDelay;
    for (size_t j = pending; j < next; ++j) {
        const int64_t at = notes_[j].tail - note.lead;
        if (notes_[j].vibratoMode != Vibrato::Modulation || notes_[j].vibratoDepth == depth ||
            at < from || at >= length)
            continue;
        WriteVibrato(note.frequency, t + from, at - from, note, depth, delay);
        from = at;
        depth = notes_[j].vibratoDepth;
        delay = 0;
    }
    WriteVibrato(note.frequency, t + from, length - from, note, depth, delay);
}

/// The next note holds the same vowel on the same pitch.
bool SongWriter::isTied(size_t i, size_t next) const {
    const SONG_NOTE& note = notes_[i];
    return next < notes_.size() && note.lastMora == note.joinPair &&
           notes_[next].phonemes == note.lastMora && notes_[next].lastMora == note.lastMora &&
           notes_[next].name == note.name;
}

/// Points inside the held part; returns the first timed element that is left over.
size_t SongWriter::bodyPoints(size_t i, size_t pending, size_t next, int64_t t) {
    const SONG_NOTE& note = notes_[i];
    if (pending == next || notes_[pending].tail <= note.lead) {
        if (note.body)
            point(t, bend_ * note.frequency);
        return pending;
    }
    for (; pending < next && notes_[pending].tail < note.lead + note.body; ++pending) {
        const SONG_NOTE& element = notes_[pending];
        if (element.pitchFactor == 0 || element.vibratoMode == Vibrato::Modulation)
            continue;
        point(element.tail + t - note.lead, note.frequency * element.pitchFactor);
        bend_ = element.pitchFactor;
    }
    return pending;
}

/// Closes the note at its tail.
bool SongWriter::endPoint(size_t i, size_t pending, size_t next, int64_t t) {
    const SONG_NOTE& note = notes_[i];
    if (note.isRest()) {
        if (!note.joinPair.starts_with('.')) {
            line(t, 0);
            return true;
        }
        return next < notes_.size() && point(t, bend_ * notes_[next].frequency);
    }
    const int64_t held = note.lead + note.body;
    bool written = false;
    if (pending < next && notes_[pending].tail > held)
        for (; pending < next && notes_[pending].tail < held + note.tail; ++pending) {
            const SONG_NOTE& element = notes_[pending];
            if (element.pitchFactor == 0)
                continue;
            written |= point(element.tail + t - held, element.pitchFactor * note.frequency);
            bend_ = element.pitchFactor;
        }
    return written || (note.tail && point(t, bend_ * note.frequency));
}

void SongWriter::writePitch() {
    out_ += "[PITCH]\r\n";
    if (!notes_.empty() && !notes_[0].isRest())
        notes_[0].lead += 1000;
    int64_t t = 0;
    for (size_t i = 0; i < notes_.size() && !full(); ++i) {
        if (notes_[i].isTimed())
            continue;
        const SONG_NOTE& note = notes_[i];
        size_t next = nextNamed(i), pending = i + 1;
        bendAtStart(i);
        startPoint(i, t);
        t += note.lead;
        for (; pending < next && notes_[pending].tail < note.lead; ++pending) {
            const float factor = notes_[pending].pitchFactor;
            if (factor == 0)
                continue;
            point(notes_[pending].tail + t - note.lead, note.frequency * factor);
            bend_ = factor;
        }
        const bool voiced =
            !note.lastMora.empty() &&
            std::string_view("AIUEO").find(note.lastMora[0]) == std::string_view::npos;
        if (voiced) {
            const size_t first = pending;
            pending = bodyPoints(i, pending, next, t);
            const bool tied = isTied(i, next);
            const int64_t length =
                note.body + (tied ? note.tail + notes_[next].lead + notes_[next].body : 0);
            if (note.vibratoMode == Vibrato::On)
                vibrato(note, first, next, t, length);
            if (tied) { // the next note has no points of its own but the closing one
                t += length;
                i = next;
                next = nextNamed(i);
                endPoint(i, next, next, t);
                closeRecord(i, t);
                continue;
            }
        }
        t += note.body;
        endPoint(i, pending, next, t);
        closeRecord(i, t);
    }
}

// ---- volume ----------------------------------------------------------------------------------

void SongWriter::WriteFadeOut(int64_t start, int level, int64_t length, int64_t fallback) {
    if (length <= 0)
        length = fallback;
    if (length <= 0)
        return;
    const int64_t first = length >= 3500 ? length - 3500 : 0;
    const int step = length >= 3500 ? level / 7 : int(level / (double(length) * 0.002));
    for (int64_t at = first; at < length; at += 500) {
        if (level >= step)
            level -= step;
        line(start + at, level);
    }
}

/// A crescendo or a fade begins: the slope is the change of level over all notes up to the next
/// mark.
void SongWriter::startRamp(size_t i) {
    constexpr float kStep = 16.5f;
    const SONG_NOTE& note = notes_[i];
    const bool rising = note.crescendo, falling = note.fade != Fade::None;
    if (!rising && !falling)
        return;
    int64_t span = note.lead + note.body + note.tail;
    size_t end = i + 1;
    for (; end < notes_.size(); ++end) {
        const SONG_NOTE& other = notes_[end];
        if (other.levelChanged || (rising ? other.fade != Fade::None : other.crescendo))
            break;
        if (!other.isTimed())
            span += other.lead + other.body + other.tail;
    }
    const bool toEnd = end == notes_.size();
    float change = rising ? kStep : -kStep;
    if (!toEnd && notes_[end].levelChanged && note.fade != Fade::Morendo) {
        const float wanted = float(notes_[end].level - note.level);
        change = (rising ? wanted < 0 : wanted > 0) ? change : wanted;
    }
    if (!rising && (toEnd || note.fade == Fade::Morendo))
        change = float(-note.level);
    slope_ = span > 0 ? change / float(span) : 0;
    offset_ = 0;
}

void SongWriter::timedLevels(size_t i, size_t next, int64_t t) {
    for (size_t j = i + 1; j < next; ++j)
        if (notes_[j].pitchFactor == 0 && notes_[j].vibratoMode != Vibrato::Modulation)
            line(t + notes_[j].tail, notes_[j].level);
}

void SongWriter::ramp(size_t i, size_t next, int64_t& t) {
    const SONG_NOTE& note = notes_[i];
    const auto write = [&](int64_t at) {
        const float level = float(note.level) + offset_;
        if (level > 0)
            line(at, int64_t(level));
    };
    offset_ += slope_ * float(note.lead);
    write(t);
    timedLevels(i, next, t);
    t += note.lead;
    const bool held = !note.lastMora.empty();
    const bool rests = next < notes_.size() && notes_[next].name == "PP";
    const int64_t points = !held ? 0 : !rests ? note.body : note.body - 3500;
    for (int64_t at = 0; at < points && !full(); at += 500) {
        offset_ += slope_ * 500;
        write(t + at);
    }
    if (note.tail) {
        offset_ += slope_ * float(note.tail);
        if (!rests)
            write(held ? t + note.body : t);
    }
    const int level = std::max(0, int(float(note.level) + offset_));
    if (rests)
        WriteFadeOut(t + note.lead + note.body + note.tail - 3500, level, 3500, note.tail);
    if (held)
        t += note.body;
    t += note.tail;
    written_ = level;
}

void SongWriter::steady(size_t i, size_t next, int64_t& t) {
    const SONG_NOTE& note = notes_[i];
    const int level = note.level;
    const bool rest = note.isRest();
    const bool accented = !rest && note.accent && note.body > 4000;
    if (accented) {
        line(t, 2 * level);
        for (const int64_t at : {0, 500})
            line(t + note.lead + at, 2 * level);
        const float step = -float(level + 20) / 3000 * 500;
        float sum = 0;
        for (int64_t at = 1000; at <= 3500; at += 500) {
            sum += step;
            line(t + note.lead + at, std::max<int64_t>(0, int64_t(2 * level + sum)));
        }
        written_ = level;
    } else if (!rest && level != written_) {
        line(t, level);
        written_ = level;
    }
    timedLevels(i, next, t);
    t += note.lead;
    if (i == 0 && note.name == "PP" && t > kShortStart)
        t -= kShortStart;
    if (next == notes_.size() || notes_[next].name == "PP") {
        const SONG_NOTE& last = notes_[next - 1];
        if (next - 1 == i || last.vibratoMode == Vibrato::Modulation)
            WriteFadeOut(t, level, note.body, note.tail);
        else if (last.tail < note.body)
            WriteFadeOut(t + last.tail, last.level, note.body - last.tail, note.tail);
        else
            WriteFadeOut(t, last.level, note.body, note.tail);
        written_ = 5;
    }
    if (!note.lastMora.empty())
        t += note.body;
    t += note.tail;
}

void SongWriter::writeVolume() {
    out_ += "[VOLUME]\r\n";
    int64_t t = 0;
    for (size_t i = 0; i < notes_.size() && !full(); ++i) {
        if (notes_[i].isTimed())
            continue;
        if (notes_[i].levelChanged)
            slope_ = 0;
        startRamp(i);
        if (slope_ != 0)
            ramp(i, nextNamed(i), t);
        else
            steady(i, nextNamed(i), t);
    }
}

} // namespace

void setVibratoRandom(std::function<uint8_t()> source) {
    vibratoRandom() = std::move(source);
}

void writeSong(std::string& out, std::vector<SONG_NOTE>& notes, int songCount, bool mixing) {
    // Songs that sound together are each a little louder.
    const int volume =
        songCount < 2 ? 100 : int(100 * std::pow(1.2, std::min(songCount, 32)) + 1e-9);
    out += "[VOLUME_BASE] " + std::to_string(volume) + "\r\n";
    if (!mixing)
        out += "[PITCH_BASE] 100\r\n[SPEED_BASE] 100\r\n";
    SongWriter writer(out, notes);
    writer.writeLabels();
    writer.writePitch();
    writer.writeVolume();
    out += "$END\r\n";
}

} // namespace tts
