#include "speech/tts/songs.h"

#include "speech/tts/accent_class.h"
#include "speech/tts/kana.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace tts {

const std::array<NotePitch, 14> NOTE_PITCH_TABLE = {{{"Cb", "", 246.942f},
                                                     {"C", "", 261.626f},
                                                     {"C#", "Db", 277.183f},
                                                     {"D", "", 293.665f},
                                                     {"D#", "Eb", 311.127f},
                                                     {"E", "Fb", 329.628f},
                                                     {"F", "E#", 349.228f},
                                                     {"F#", "Gb", 369.994f},
                                                     {"G", "", 391.995f},
                                                     {"G#", "Ab", 414.305f},
                                                     {"A", "", 440.0f},
                                                     {"A#", "Bb", 466.164f},
                                                     {"B", "", 493.884f},
                                                     {"B#", "", 523.252f}}};

const std::array<NoteLength, 12> NOTE_LENGTH_TABLE = {{{"64", 500},
                                                       {"32", 1000},
                                                       {"7/4", 1143},
                                                       {"3/8", 1333},
                                                       {"5/4", 1600},
                                                       {"16", 2000},
                                                       {"3/4", 2667},
                                                       {"8", 4000},
                                                       {"3/2", 5333},
                                                       {"4", 8000},
                                                       {"2", 16000},
                                                       {"1", 32000}}};

namespace {

constexpr int64_t kSampleRate = 22050;
constexpr int64_t kShortNote = 4000;

/// The longest row of the table that the text starts with, in table order.
template <class Table>
const TextPair* rowAt(const Table& table, std::string_view text) {
    const auto row = std::ranges::find_if(table, [&](auto& r) { return text.starts_with(r.from); });
    return row == std::end(table) ? nullptr : &*row;
}

std::string_view moraOf(uint16_t katakana) {
    const int trail = katakana & 0xFF;
    return KANA_MORA_TABLE[trail - 0x40 - (trail > 0x7F)];
}

/// "v" is the nasal g.
std::string voicedMora(std::string_view mora) {
    constexpr TextPair kChanges[] = {{"k", "v"},   {"h", "b"},   {"t", "d"},  {"s", "z"},
                                     {"Si", "ji"}, {"ci", "ji"}, {"Tu", "zu"}};
    const TextPair* change = rowAt(kChanges, mora);
    return change ? change->to + std::string(mora.substr(std::strlen(change->from)))
                  : std::string(mora);
}

/// A held vowel is written "--", so that the writer knows how long it may last.
void markLongVowels(SONG_NOTE& note) {
    size_t place = 0;
    for (size_t at = 0; at < note.lyric.size(); at += characterAt(note.lyric, at)) {
        const uint16_t c = codeAt(note.lyric, at);
        if (IsSmallKana(c))
            continue;
        if (c == 0x815B && place + 2 <= note.phonemes.size())
            note.phonemes.replace(place, 2, "--");
        place += 2;
    }
}

float frequencyOf(const SONG_NOTE& note) {
    if (note.isRest())
        return 50;
    const std::string_view pitch = std::string_view(note.name).substr(0, note.name.size() - 1);
    const int octave = leadingNumber(note.name.substr(note.name.size() - 1));
    const auto row = std::find_if(NOTE_PITCH_TABLE.begin(), NOTE_PITCH_TABLE.end(), [&](auto& r) {
        return pitch == r.name || (*r.secondName && pitch == r.secondName);
    });
    if (row == NOTE_PITCH_TABLE.end())
        return 0;
    const float base = octave >= 4 ? row->frequency * float(1 << (octave - 4))
                                   : float(int(row->frequency) >> (4 - octave));
    return base * note.pitchFactor;
}

int64_t durationOf(const SONG_NOTE& note) {
    constexpr int64_t longest = 3600 * kSampleRate;
    std::string_view text = note.length;
    if (text.starts_with('t') || text.starts_with('T'))
        return std::clamp<int64_t>(int64_t(leadingNumber(text.substr(1)) * 22050.0 / 999500), 0,
                                   longest);
    int64_t duration = 0;
    while (!text.empty()) {
        const auto part = text.substr(0, text.find('+'));
        text.remove_prefix(std::min(text.size(), part.size() + 1));
        const auto row = std::find_if(NOTE_LENGTH_TABLE.begin(), NOTE_LENGTH_TABLE.end(),
                                      [&](auto& r) { return part == r.text; });
        if (row == NOTE_LENGTH_TABLE.end())
            continue;
        const int64_t quotient =
            std::max<int64_t>(1, int64_t(row->value) * 120 / std::max(1, note.tempo));
        const int64_t samples = quotient * kSampleRate / 16000;
        duration += samples + kSampleRate - samples * 16000 / quotient;
    }
    return std::min(duration, longest);
}

/// Consonants start before the beat, in time that the record before gives away.
void borrowOnset(SONG_NOTE& note, SONG_NOTE& previous, bool isLong) {
    const char first = note.phonemes.empty() ? 0 : note.phonemes[0];
    const bool hiss = isLong && first && std::strchr("sSH", first);
    const auto keep = [&](int64_t least, int64_t tail) {
        const bool enough = previous.tail > least;
        previous.lead = enough ? previous.tail - tail : previous.tail;
        previous.tail = enough ? tail : 0;
    };
    const auto take = [&](int64_t least, int64_t samples) {
        if (previous.body <= 100)
            return;
        const int64_t taken = previous.body > least ? samples : previous.body - 100;
        previous.body -= taken;
        previous.tail += taken;
    };
    if (previous.isRest()) {
        if (first && std::strchr("aiueox", first)) {
            if (previous.tail > 400)
                keep(400, 400);
        } else if (hiss) {
            previous.joinPair = {'.', first};
            keep(3600, 3500);
        } else
            keep(1400, 1300);
    } else if (isLong)
        hiss ? take(3600, 3500) : take(1300, 1200);
    if (hiss && previous.tail > 2000) {
        previous.tail -= 2000;
        note.lead += 2000;
    }
}

void splitDuration(SONG_NOTE& note, SONG_NOTE* previous, int64_t duration) {
    note.lead = note.body = 0;
    if (note.isRest()) {
        note.tail = duration;
        return;
    }
    if (!note.lastMora.empty() && duration > kShortNote) {
        note.lead = 1000;
        if (previous)
            borrowOnset(note, *previous, true);
        note.body = duration - 2000;
        note.tail = 1000;
        return;
    }
    const bool silent = note.lastMora.empty();
    if (!silent && previous && previous->isRest())
        borrowOnset(note, *previous, false);
    note.lead = silent && duration > 2000 ? 1000 : duration / 2;
    note.tail = duration - note.lead;
    note.lastMora.clear();
}

} // namespace

int SongKanaToPhonemes(std::string_view lyric, std::string& out, size_t limit) {
    out.clear();
    const std::string text = toKatakana(lyric);
    const auto add = [&](std::string_view mora) {
        if (out.size() + mora.size() > limit)
            return false;
        out += mora;
        return true;
    };
    for (size_t at = 0; at < text.size();) {
        if (characterAt(text, at) != 2)
            return -1;
        auto rest = std::string_view(text).substr(at);
        const TextPair* row = nullptr;
        if (rest.starts_with("【")) {
            rest.remove_prefix(2);
            at += 2;
            if (rest.empty())
                return 0;
            row = rowAt(MARKED_KANA_TABLE, rest);
        }
        if (!row)
            row = rowAt(KANA_PAIR_TABLE, rest);
        if (row) {
            if (!add(row->to))
                return -1;
            at += std::strlen(row->from);
            continue;
        }
        const uint16_t c = codeAt(text, at);
        const uint16_t before = at >= 2 ? codeAt(text, at - 2) : 0;
        std::string mora;
        if (isKatakana(c))
            mora = moraOf(c);
        else if ((c == 0x815B || c == 0x8160) && !out.empty()) // ー ～
            mora.assign(2, out.back());
        else if (c >= 0x8152 && c <= 0x8155 && isKatakana(before)) // ヽ ヾ ゝ ゞ
            mora = c % 2 ? voicedMora(moraOf(before)) : std::string(moraOf(before));
        if (!add(mora))
            return -1;
        at += characterAt(text, at);
    }
    return 0;
}

void completeNotes(std::vector<SONG_NOTE>& notes) {
    int named = -1; // the nearest earlier record with a name
    for (size_t i = 0; i < notes.size(); ++i) {
        SONG_NOTE& note = notes[i];
        if (note.isTimed())
            continue;
        if (note.isRest())
            note.phonemes = note.joinPair = "PP";
        else {
            SongKanaToPhonemes(note.lyric, note.phonemes, 14);
            if (named >= 0 && notes[named].isRest() && !note.phonemes.empty())
                notes[named].joinPair = {'.', note.phonemes[0]};
            const auto next = std::find_if(notes.begin() + i + 1, notes.end(),
                                           [](auto& n) { return !n.isTimed(); });
            std::string following;
            if (next != notes.end() && !next->isRest())
                SongKanaToPhonemes(next->lyric, following, 4);
            if (!note.phonemes.empty()) {
                note.lastMora = note.phonemes.substr(note.phonemes.size() - 2);
                note.joinPair = {note.phonemes.back(), following.empty() ? '.' : following[0]};
            }
            markLongVowels(note); // last: no voice has a sound named "--"
        }
        note.frequency = frequencyOf(note);
        SONG_NOTE* previous = i == 0 ? nullptr : &notes[named >= 0 ? named : 0];
        splitDuration(note, previous, durationOf(note));
        named = int(i);
    }
}

} // namespace tts
