// Writes a song's notes as labels, pitch points and volume points. Times are samples. A note has a
// lead (its consonant), a body (its vowel) and a tail (the way into the next note).
//
// The examples name the elements of a song without their backslashes: [C4,4]ら is a quarter note.

#include "speech/tts/songs.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace tts {
namespace {

constexpr int64_t kSampleRate = 22050;
constexpr int64_t kShortStart = 300; // a first rest longer than this is cut by it
constexpr int64_t kOnset = 1000;     // out of the silence into the first note

constexpr int64_t kShortMora = 700; // half of a mora that is not held
constexpr int64_t kLongVowel = 30000, kVowelRenewal = 10000;

constexpr int64_t kShortestVibrato = 6000;
constexpr double kDepthJitter = 0.05, kRateJitter = 0.1, kCentsOfOctave = 1200;

constexpr int64_t kLevelStep = 500; // between the points of a changing level
constexpr int64_t kFade = 3500;
constexpr int kLevelAfterFade = 5;
constexpr float kUsualRamp = 16.5f; // from one mark of dynamics to the next
constexpr int64_t kShortestAccented = 4000, kAccentDecay = 3000;
constexpr int kAccentUndershoot = 20;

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
    void label(int64_t time, char from, char to) { label(time, std::string{from, to}); }

    size_t nextNamed(size_t index) const {
        for (++index; index < notes_.size() && notes_[index].isTimed(); ++index) {
        }
        return index;
    }
    /// From the end of a note's body to the start of the next note.
    void closeRecord(size_t index, int64_t& now) const {
        now += notes_[index].tail;
        if (index == 0 && notes_[index].name == "PP" && now > kShortStart)
            now -= kShortStart;
    }

    void labelNote(const SONG_NOTE& note, int64_t now);
    void labelMora(const SONG_NOTE& note, int64_t now);
    void labelEvenly(const std::string& phonemes, const SONG_NOTE& note, int64_t now);
    void labelHeld(const SONG_NOTE& note, int64_t now);

    bool point(int64_t now, float hertz) {
        const int64_t whole = int64_t(hertz);
        if (whole < 1 || whole > kSampleRate)
            return false;
        line(now, kSampleRate / whole);
        return true;
    }
    void bendAtStart(size_t index);
    void startPoint(size_t index, int64_t now);
    size_t bodyPoints(size_t index, size_t pending, size_t next, int64_t now);
    bool endPoint(size_t index, size_t pending, size_t next, int64_t now);
    void vibrato(const SONG_NOTE& note, size_t pending, size_t next, int64_t now, int64_t length);
    void WriteVibrato(float frequency, int64_t start, int64_t length, const SONG_NOTE& note,
                      int depth, int64_t delay);
    bool isTied(size_t index, size_t next) const;

    void startRamp(size_t index);
    void ramp(size_t index, size_t next, int64_t& now);
    void steady(size_t index, size_t next, int64_t& now);
    void timedLevels(size_t index, size_t next, int64_t now);
    void WriteFadeOut(int64_t start, int level, int64_t length, int64_t fallback);

    std::string& out_;
    std::vector<SONG_NOTE>& notes_;
    float bend_ = 1;
    int written_ = 0; // the last volume
    float slope_ = 0, offset_ = 0;
};

// ---- labels ----------------------------------------------------------------------------------

/// [C4,4]ら: ra, ra.
void SongWriter::labelMora(const SONG_NOTE& note, int64_t now) {
    label(now, note.phonemes);
    now += note.lead;
    if (note.lastMora.empty()) // [C4,64]ら has no time to be held
        return;
    label(now, note.lastMora);
    if (note.body <= kLongVowel)
        return;
    // [C4,1]ら: ra, ra and three times ra, as one sound stretched so far would be heard in steps.
    for (int64_t held = kVowelRenewal; held < note.body - kFade && !full(); held += kVowelRenewal)
        label(now + held, note.lastMora);
}

/// [C4,2]さく: sa, aa, ak, ku, ku, all of one length.
void SongWriter::labelEvenly(const std::string& phonemes, const SONG_NOTE& note, int64_t now) {
    const int64_t step = (note.lead + note.body) / int64_t(3 * phonemes.size() / 2 - 1);
    size_t mora = 0;
    for (; mora + 2 < phonemes.size(); mora += 2, now += 3 * step) {
        const char vowel = phonemes[mora + 1];
        label(now, phonemes[mora], vowel);
        label(now + step, vowel, vowel);
        label(now + 2 * step, vowel, phonemes[mora + 2]);
    }
    label(now, std::string_view(phonemes).substr(mora));
    label(now + step, note.lastMora);
}

/// Short moras, and the vowel before ー is held.
void SongWriter::labelHeld(const SONG_NOTE& note, int64_t now) {
    const std::string& phonemes = note.phonemes;
    const int64_t hold = note.lead + note.body - kShortMora * int64_t(phonemes.size() - 1);
    size_t mora = 0;
    for (; mora + 2 < phonemes.size(); mora += 2) {
        const char consonant = phonemes[mora], vowel = phonemes[mora + 1];
        const char following = phonemes[mora + 2];
        if (consonant != '-') // サ of サーク: sa
            label(now, consonant, vowel);
        else if (mora > 0) // ー of サーク: ak
            label(now, phonemes[mora - 1], following);
        now += kShortMora;
        if (vowel == '-')
            continue;
        if (following == '-') { // サ of サーク: aa, for most of the note
            label(now, vowel, vowel);
            now += hold + kShortMora;
        } else { // サ of サク: ak
            label(now, vowel, following);
            now += kShortMora;
        }
    }
    if (phonemes[mora] != '-') { // ク of サーク: ku; the ー of クサー adds nothing
        label(now, phonemes[mora], phonemes[mora + 1]);
        now += kShortMora;
    }
    label(now, note.lastMora);
}

void SongWriter::labelNote(const SONG_NOTE& note, int64_t now) {
    constexpr int kSymbolRow = 0x81, kHiraganaRow = 0x82; // first bytes
    const int firstRow = codeAt(note.lyric, 0) >> 8, secondRow = codeAt(note.lyric, 2) >> 8;
    const bool hiragana =
        firstRow == kHiraganaRow || (firstRow == kSymbolRow && secondRow == kHiraganaRow);
    if (note.phonemes.size() < 2)
        return;
    if (note.phonemes.size() == 2) // [C4,4]ら
        return labelMora(note, now);
    if (!hiragana &&
        note.lead + note.body > kShortMora * int64_t(note.phonemes.size() - 1)) // [C4,2]サーク
        return labelHeld(note, now);
    // [C4,2]さく, and [C4,2]さーく like さあく. So is [C4,32]サーク, which has no time to hold.
    std::string spoken = note.phonemes;
    for (size_t at = 1; at < spoken.size(); ++at)
        if (spoken[at] == '-')
            spoken[at] = spoken[at - 1];
    labelEvenly(spoken, note, now);
}

void SongWriter::writeLabels() {
    out_ += "[LABEL]\r\n";
    int64_t now = 0;
    if (!notes_.empty() && !notes_[0].isRest()) { // a first ら begins with .r
        if (!notes_[0].phonemes.empty())
            label(0, '.', notes_[0].phonemes[0]);
        now = std::min(notes_[0].body, kOnset);
        notes_[0].body -= now;
    }
    for (size_t index = 0; index < notes_.size() && !full(); ++index) {
        const SONG_NOTE& note = notes_[index];
        if (note.isTimed())
            continue;
        labelNote(note, now);
        now += note.lead + note.body;
        label(now, note.joinPair); // ら before さ: as
        closeRecord(index, now);
    }
}

// ---- pitch -----------------------------------------------------------------------------------

/// A bend lasts into the next note, unless that has bends of its own.
void SongWriter::bendAtStart(size_t index) {
    for (size_t later = index + 1; later < notes_.size(); ++later) {
        if (!notes_[later].isTimed()) {
            if (notes_[later].pitchFactor == 0)
                bend_ = 1;
            return;
        }
        if (notes_[later].pitchFactor != 0) {
            // ら[tpitch 8192 0] begins high; ら[tpitch 8192 200000] begins on its note.
            bend_ = notes_[later].tail == 0 ? notes_[later].pitchFactor : 1;
            return;
        }
    }
    bend_ = 1; // the last note of a song begins unbent
}

void SongWriter::startPoint(size_t index, int64_t now) {
    const SONG_NOTE& note = notes_[index];
    if (!note.isRest()) { // [C4,4]ら: the r is on C already
        if (note.lead)
            point(now, bend_ * note.frequency);
        return;
    }
    if (index == 0) { // [PP,4][C4,4]ら: no pitch yet
        line(now, 0);
        return;
    }
    // [D4,4]ら[C4,4]ら[PP,4]: the voice dies away on C.
    for (size_t before = index - 1; before > 0; --before)
        if (!notes_[before].isTimed()) {
            point(now, bend_ * notes_[before].frequency);
            return;
        }
}

void SongWriter::WriteVibrato(float frequency, int64_t start, int64_t length, const SONG_NOTE& note,
                              int depth, int64_t delay) {
    // [C4,4]ら trembles, [C4,8]ら is too short for it.
    if (frequency == 0 || length < kShortestVibrato || delay >= length)
        return;
    const auto jitter = [](int value, double share) {
        return int64_t(std::floor(
            value + share * std::floor((vibratoRandom()() - 128) * double(value) / 128)));
    };
    const int rate = std::max(1, note.vibratoRate);
    for (int64_t offset = std::max<int64_t>(0, delay); offset < length && !full();) {
        const double cents = double(std::abs(jitter(depth, kDepthJitter) - note.vibratoDown));
        const float factor = float(std::pow(2, cents / kCentsOfOctave));
        point(start + offset, frequency * factor);
        offset += std::max<int64_t>(1, jitter(rate, kRateJitter));
        if (offset < length)
            point(start + offset, frequency / factor);
        offset += rate;
    }
}

/// Runs follow one another; each timed modulation begins a new one with its own depth:
/// [C4,1]ら[tmod 0 1000000] trembles for a second, and then stands still.
void SongWriter::vibrato(const SONG_NOTE& note, size_t pending, size_t next, int64_t now,
                         int64_t length) {
    int depth = note.vibratoDepth;
    int64_t from = 0, delay = note.vibratoDelay;
    for (size_t later = pending; later < next; ++later) {
        const int64_t at = notes_[later].tail - note.lead;
        if (notes_[later].vibratoMode != Vibrato::Modulation ||
            notes_[later].vibratoDepth == depth || at < from || at >= length)
            continue;
        WriteVibrato(note.frequency, now + from, at - from, note, depth, delay);
        from = at;
        depth = notes_[later].vibratoDepth;
        delay = 0;
    }
    WriteVibrato(note.frequency, now + from, length - from, note, depth, delay);
}

/// The next note holds the same vowel on the same pitch: [C4,4]あ[C4,4]あ.
bool SongWriter::isTied(size_t index, size_t next) const {
    const SONG_NOTE& note = notes_[index];
    return next < notes_.size() && note.lastMora == note.joinPair &&
           notes_[next].phonemes == note.lastMora && notes_[next].lastMora == note.lastMora &&
           notes_[next].name == note.name;
}

/// Points inside the held part; returns the first timed element that is left over.
size_t SongWriter::bodyPoints(size_t index, size_t pending, size_t next, int64_t now) {
    const SONG_NOTE& note = notes_[index];
    if (pending == next || notes_[pending].tail <= note.lead) { // [C4,4]ら stays on C
        if (note.body)
            point(now, bend_ * note.frequency);
        return pending;
    }
    // [C4,2]ら[tpitch 8192 500000] glides up to its middle.
    for (; pending < next && notes_[pending].tail < note.lead + note.body; ++pending) {
        const SONG_NOTE& element = notes_[pending];
        if (element.pitchFactor == 0 || element.vibratoMode == Vibrato::Modulation)
            continue;
        point(element.tail + now - note.lead, note.frequency * element.pitchFactor);
        bend_ = element.pitchFactor;
    }
    return pending;
}

/// Closes the note at its tail.
bool SongWriter::endPoint(size_t index, size_t pending, size_t next, int64_t now) {
    const SONG_NOTE& note = notes_[index];
    if (note.isRest()) {
        if (!note.joinPair.starts_with('.')) { // [PP,4][PP,4]: no pitch between rests
            line(now, 0);
            return true;
        }
        // [PP,4][E4,4]ら: the voice sets in on E.
        return next < notes_.size() && point(now, bend_ * notes_[next].frequency);
    }
    const int64_t held = note.lead + note.body;
    bool written = false;
    // [C4,4]ら[tpitch 8192 490000] bends as it ends; a plain [C4,4]ら ends on C.
    if (pending < next && notes_[pending].tail > held)
        for (; pending < next && notes_[pending].tail < held + note.tail; ++pending) {
            const SONG_NOTE& element = notes_[pending];
            if (element.pitchFactor == 0)
                continue;
            written |= point(element.tail + now - held, element.pitchFactor * note.frequency);
            bend_ = element.pitchFactor;
        }
    return written || (note.tail && point(now, bend_ * note.frequency));
}

void SongWriter::writePitch() {
    out_ += "[PITCH]\r\n";
    if (!notes_.empty() && !notes_[0].isRest())
        notes_[0].lead += kOnset;
    int64_t now = 0;
    for (size_t index = 0; index < notes_.size() && !full(); ++index) {
        if (notes_[index].isTimed())
            continue;
        const SONG_NOTE& note = notes_[index];
        size_t next = nextNamed(index), pending = index + 1;
        bendAtStart(index);
        startPoint(index, now);
        now += note.lead;
        // ら[tpitch 8192 20000] bends within its r.
        for (; pending < next && notes_[pending].tail < note.lead; ++pending) {
            const float factor = notes_[pending].pitchFactor;
            if (factor == 0)
                continue;
            point(notes_[pending].tail + now - note.lead, note.frequency * factor);
            bend_ = factor;
        }
        // ら holds its pitch; a note too short for a body ([C4,64]ら) or a whisper has none.
        const bool voiced =
            !note.lastMora.empty() &&
            std::string_view("AIUEO").find(note.lastMora[0]) == std::string_view::npos;
        if (voiced) {
            const size_t first = pending;
            pending = bodyPoints(index, pending, next, now);
            const bool tied = isTied(index, next);
            const int64_t length =
                note.body + (tied ? note.tail + notes_[next].lead + notes_[next].body : 0);
            if (note.vibratoMode == Vibrato::On) // not behind [vibrato off]
                vibrato(note, first, next, now, length);
            if (tied) { // the next note has no points of its own but the closing one
                now += length;
                index = next;
                next = nextNamed(index);
                endPoint(index, next, next, now);
                closeRecord(index, now);
                continue;
            }
        }
        now += note.body;
        endPoint(index, pending, next, now);
        closeRecord(index, now);
    }
}

// ---- volume ----------------------------------------------------------------------------------

/// The last kFade samples of [C4,4]ら before a rest; all of a note that is shorter.
void SongWriter::WriteFadeOut(int64_t start, int level, int64_t length, int64_t fallback) {
    if (length <= 0)
        length = fallback;
    if (length <= 0)
        return;
    const int64_t first = length >= kFade ? length - kFade : 0;
    const int step = length >= kFade ? level / int(kFade / kLevelStep)
                                     : int(level / (double(length) * (1.0 / kLevelStep)));
    for (int64_t at = first; at < length; at += kLevelStep) {
        if (level >= step)
            level -= step;
        line(start + at, level);
    }
}

/// A crescendo or a fade begins: the slope is the change of level over all notes up to the next
/// mark.
void SongWriter::startRamp(size_t index) {
    const SONG_NOTE& note = notes_[index];
    const bool rising = note.crescendo, falling = note.fade != Fade::None;
    if (!rising && !falling)
        return;
    int64_t span = note.lead + note.body + note.tail;
    size_t end = index + 1;
    for (; end < notes_.size(); ++end) {
        const SONG_NOTE& other = notes_[end];
        if (other.levelChanged || (rising ? other.fade != Fade::None : other.crescendo))
            break;
        if (!other.isTimed())
            span += other.lead + other.body + other.tail;
    }
    const bool toEnd = end == notes_.size();
    // [cres]ら, with no level to reach, rises by one step.
    float change = rising ? kUsualRamp : -kUsualRamp;
    if (!toEnd && notes_[end].levelChanged && note.fade != Fade::Morendo) {
        // [dyna p][cres]ら[dyna f]ら rises to f; [dyna f][cres]ら[dyna p]ら by one step.
        const float wanted = float(notes_[end].level - note.level);
        change = (rising ? wanted < 0 : wanted > 0) ? change : wanted;
    }
    // [morendo]ら, and [decres]ら at the end of a song, fall to nothing.
    if (!rising && (toEnd || note.fade == Fade::Morendo))
        change = float(-note.level);
    slope_ = span > 0 ? change / float(span) : 0;
    offset_ = 0;
}

/// [C4,2]ら[tvol 50 500000] falls to half by its middle.
void SongWriter::timedLevels(size_t index, size_t next, int64_t now) {
    for (size_t later = index + 1; later < next; ++later)
        if (notes_[later].pitchFactor == 0 && notes_[later].vibratoMode != Vibrato::Modulation)
            line(now + notes_[later].tail, notes_[later].level);
}

/// A note within a crescendo or a fade: [cres][C4,2]ら grows step by step.
void SongWriter::ramp(size_t index, size_t next, int64_t& now) {
    const SONG_NOTE& note = notes_[index];
    const auto write = [&](int64_t at) {
        const float level = float(note.level) + offset_;
        if (level > 0)
            line(at, int64_t(level));
    };
    offset_ += slope_ * float(note.lead);
    write(now);
    timedLevels(index, next, now);
    now += note.lead;
    const bool held = !note.lastMora.empty();
    const bool rests = next < notes_.size() && notes_[next].name == "PP";
    const int64_t points = !held ? 0 : !rests ? note.body : note.body - kFade;
    for (int64_t at = 0; at < points && !full(); at += kLevelStep) {
        offset_ += slope_ * kLevelStep;
        write(now + at);
    }
    if (note.tail) {
        offset_ += slope_ * float(note.tail);
        if (!rests)
            write(held ? now + note.body : now);
    }
    const int level = std::max(0, int(float(note.level) + offset_));
    if (rests) // [cres][C4,2]ら[PP,4] grows, and fades before the rest
        WriteFadeOut(now + note.lead + note.body + note.tail - kFade, level, kFade, note.tail);
    if (held)
        now += note.body;
    now += note.tail;
    written_ = level;
}

void SongWriter::steady(size_t index, size_t next, int64_t& now) {
    const SONG_NOTE& note = notes_[index];
    const int level = note.level;
    const bool rest = note.isRest();
    const bool accented = !rest && note.accent && note.body > kShortestAccented;
    if (accented) { // [accent][C4,4]ら begins twice as loud and sinks a little below its level
        line(now, 2 * level);
        for (const int64_t at : {int64_t{0}, kLevelStep})
            line(now + note.lead + at, 2 * level);
        const float step = -float(level + kAccentUndershoot) / kAccentDecay * kLevelStep;
        float sum = 0;
        for (int64_t at = 2 * kLevelStep; at <= kLevelStep + kAccentDecay; at += kLevelStep) {
            sum += step;
            line(now + note.lead + at, std::max<int64_t>(0, int64_t(2 * level + sum)));
        }
        written_ = level;
    } else if (!rest && level != written_) { // [dyna f]ら: one point, where the level changes
        line(now, level);
        written_ = level;
    }
    timedLevels(index, next, now);
    now += note.lead;
    if (index == 0 && note.name == "PP" && now > kShortStart)
        now -= kShortStart;
    if (next == notes_.size() || notes_[next].name == "PP") {
        const SONG_NOTE& last = notes_[next - 1];
        if (next - 1 == index || last.vibratoMode == Vibrato::Modulation) // [C4,4]ら[PP,4]
            WriteFadeOut(now, level, note.body, note.tail);
        else if (last.tail < note.body) // [C4,2]ら[tvol 50 500000][PP,4] fades from half
            WriteFadeOut(now + last.tail, last.level, note.body - last.tail, note.tail);
        else // [C4,4]ら[tvol 50 490000][PP,4]: the new level counts for the whole fade
            WriteFadeOut(now, last.level, note.body, note.tail);
        written_ = kLevelAfterFade;
    }
    if (!note.lastMora.empty())
        now += note.body;
    now += note.tail;
}

void SongWriter::writeVolume() {
    out_ += "[VOLUME]\r\n";
    int64_t now = 0;
    for (size_t index = 0; index < notes_.size() && !full(); ++index) {
        if (notes_[index].isTimed())
            continue;
        if (notes_[index].levelChanged) // [dyna f] ends a crescendo
            slope_ = 0;
        startRamp(index);
        if (slope_ != 0)
            ramp(index, nextNamed(index), now);
        else
            steady(index, nextNamed(index), now);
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
