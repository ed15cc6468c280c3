#pragma once
// Songs in a text: notes with kana lyrics become prosody blocks, which the synthesizer sings.
//
//     \song\ \speed 120\ \C4,4\ら \D4,8\ら \PP,8\ \\song\ (name, length, lyric)
//
// Several songs between \mixing\ and \\mixing\ sound together. Times are samples at 22,050 a
// second.

#include "speech/tts/text.h"

#include <array>
#include <cstdint>
#include <functional>
#include <vector>

namespace tts {

extern const std::array<const char*, 86> KANA_MORA_TABLE; // ァ to ヶ
extern const std::array<TextPair, 127> KANA_PAIR_TABLE;
extern const std::array<TextPair, 24> MARKED_KANA_TABLE; // behind 【: devoiced and nasal sounds

/// Symbols of one step never grow beyond this; longer ones fail.
inline constexpr size_t kSymbolLimit = 502'400;

enum class Fade { None, Decrescendo, Morendo };
enum class Vibrato { On, Off, Modulation }; // Modulation marks a timed element

/// A note, a rest (its name begins with P) or, without a name, a timed control element.
struct SONG_NOTE {
    std::string name;   // "F#3"
    std::string length; // "8+16", "t250000"
    std::string lyric;
    int level = 0;
    bool levelChanged = false;
    bool crescendo = false;
    Fade fade = Fade::None;
    bool accent = false;
    int tempo = 120; // quarter notes a minute
    Vibrato vibratoMode = Vibrato::On;
    int vibratoRate = 2000; // half a period
    int vibratoDepth = 70;  // cents
    int vibratoDelay = 1000;
    int vibratoDown = 0;
    float pitchFactor = 1;

    std::string phonemes; // two letters a mora
    std::string lastMora; // empty for short notes
    std::string joinPair; // last phoneme letter and the first of the next note
    int64_t lead = 0, body = 0;
    int64_t tail = 0; // of a control element: its time after the start of the note before it
    float frequency = 0;

    bool isRest() const { return name.starts_with('P'); }
    bool isTimed() const { return name.empty(); }
};

/// Name of a note without its octave, and the other name it has.
struct NotePitch {
    const char *name, *secondName;
    float frequency; // of octave 4
};
extern const std::array<NotePitch, 14> NOTE_PITCH_TABLE;

struct NoteLength {
    const char* text;
    int value; // 32000 is a whole note
};
extern const std::array<NoteLength, 12> NOTE_LENGTH_TABLE;

struct Dynamics {
    const char *name, *upperName;
    int value;
};
extern const std::array<Dynamics, 6> DYNAMICS_TABLE;

/// The lyric as mora text of at most `limit` letters; -1 when it does not fit or holds a one-byte
/// character.
int SongKanaToPhonemes(std::string_view lyric, std::string& out, size_t limit);

/// Phonemes, frequency and timing of all notes of a song.
void completeNotes(std::vector<SONG_NOTE>& notes);

/// Appends the song's labels, pitch and volume. `songCount` songs sound together.
void writeSong(std::string& out, std::vector<SONG_NOTE>& notes, int songCount, bool mixing);

/// The random byte that makes vibrato uneven.
void setVibratoRandom(std::function<uint8_t()> source);

struct Markup {
    int result = 0; // length of the markup, 0 for none, -1 for a malformed song
    int start = 0, end = 0;
};

/// Converts the song or mixing section that comes next in the text.
Markup singSong(std::string_view text, std::string& out);

/// True when `text` has `marker` at `at`.
inline bool isAt(std::string_view text, size_t at, std::string_view marker) {
    return at < text.size() && text.substr(at).starts_with(marker);
}

/// Decimal number with an optional sign at the start of the text; 0 when there is none.
int leadingNumber(std::string_view text);

/// The next backslash from `at` on, or the end of the text. Some kana end in the same byte.
size_t findBackslash(std::string_view text, size_t at);

inline size_t skipControls(std::string_view text, size_t at) {
    while (at < text.size() && text[at] >= 1 && text[at] <= 31)
        ++at;
    return at;
}

} // namespace tts
