#pragma once
// What velt_tts_dll offers: Japanese text in code page 932 becomes the symbols that the synthesizer
// reads (speech/tts/symbols.h says how they look).
//
//     tts_init_low("/usr/share/quillon/VELTTTS/dic/");
//     tts_txt2symb_low(text, symbols, sizeof symbols);
//     tts_close_low();
//
// There is one engine a process. Its calls wait for each other.
//
// A text may hold tags between backslashes (\vol=50\), songs (speech/tts/songs.h) and readings for
// words ("\koe=surface=reading\"). Whoever speaks a text from outside turns each backslash into ￥
// first.

#include "speech/kjx/veltkjx.h"

#include <cstdint>

extern "C" {

// ---- start and end -------------------------------------------------------------------------

/// The folder's name ends in a separator. 0, or -1 without accent rules, -2 without the analyser's
/// settings, -3 without one of its dictionaries, -5 without the user or connection dictionary.
int tts_init_low(const char* dictionaryFolder);
int tts_close_low();

/// The same with a path for each file, and without the recorded phrases.
int tts_init(const char* arule, const char* frule, const char* config, const char* attr,
             const char* pos, const char* morph, const char* mtx, const char* rule,
             const char* pccls, const char* usr, const char* expand, const char* connect);
int tts_close();

/// Only the accent rules: 0, -1 for a missing file, -3 for a damaged one, -4 for another version.
int ac_rule_init(const char* arule, const char* frule);
void ac_rule_close();

/// Any file of the folder in which the lists of English affixes lie.
int SetDicPath(const char* path);
void FreeDicPath();

/// Makes the context the engine's own, which frees it at the end. Returns it.
KJX_CONTEXT* GetKjxCtx(KJX_CONTEXT* context);

// ---- conversion ----------------------------------------------------------------------------

/// The whole text. 0, or a negative code; `out` then holds what was converted before the failure.
///   -1 no text besides tags   -4 analysis failed   -6 does not fit   -7 malformed song
int tts_txt2symb_low(const char* text, char* out, int size);
/// The same without recorded phrases.
int tts_txt2symb_low_koe(const char* text, char* out, int size);

enum { kTtsStripTags = 2, kTtsTagsOnly = 8 };

struct TTS_REQUEST {
    int32_t flags; // kTtsStripTags, kTtsTagsOnly or 0 for a text without tags
    char* text;    // of the caller; a step that returns 2 moves the rest to its front
};

struct TTS_RESULT {
    int32_t flags;
    char* text; // the symbols of one word, tags in front
    uint32_t position;
    TTS_RESULT* next;
};

/// One step. `slot` is 0 for a new conversion and names it afterwards. 0: done, 1: call again,
/// 2: call again with slot 0 while text is left, negative: as above.
int tts_txt2symb(int* slot, TTS_REQUEST* request, TTS_RESULT** list, int mode);
int tts_free_data(TTS_RESULT** list);

/// The symbols of one sentence as a list of words.
int out_make(const char* symbols, TTS_RESULT** list, int flags, int withoutTags);

// ---- songs ---------------------------------------------------------------------------------

/// Converts the song or mixing section that comes next. `out` takes 502,400 bytes. Returns the
/// length of the markup, 0 when there is none here, -1 when it is malformed.
int sing_song(const char* text, char* out, int* start, int* end);
/// 0 when all songs of the text are well formed, else the number of the first faulty element, or -1
/// when the text ends inside a song.
int sing_song_data_chk(const char* text, int* start, int* end);
/// Mode 1: the check above. Mode 0: 0 when a song or mixing marker stands at the offset, else -1.
int TTS_Tag_Form_Check(const char* text, int offset, int* start, int* end, int mode);

// Scale the numbers of a prosody text, whose sections are labels, pitch and volume. `out` takes the
// text with up to 20 characters more a number.
void pitch_conv(char* out, const char* text, const float* p, const float* q, short a);
void speed_conv(char* out, const char* text, const float* p, int n, short a);
void gain_conv(char* out, const char* text, const float* p, short a);

// ---- texts ---------------------------------------------------------------------------------

/// Takes control bytes and broken characters out of the text.
void tts_creen_text(char* text);
/// The same, and a symbol repeated four or more times stays once. Returns the old length.
int tts_kigou_cut(char* text);

// ---- morphemes and user dictionary ---------------------------------------------------------

/// The emotion for which recorded phrases are chosen.
char LS_emotion_set(int number, int strength);

struct TtsMorpheme {
    char* surface; // null at the end of the list
    char* partOfSpeech;
    char* reading;
    uint32_t unknown;
    int32_t phrase;
};

/// The morphemes of a text. 0, or -1 when the analysis fails, -2 for a sentence without phrases
/// (the list then holds the sentences before it), -3 without memory.
int LS_tts_txt2morp(const char* text, TtsMorpheme** list);
void LS_tts_morp_free(TtsMorpheme** list);

// The analyser's functions of the same names, on the engine's context.
int KjxGetPosSym_qvt(int posCode, char* buffer, int length);
int KjxGetPosCodeFromSym_qvt(const char* name);
KJX_DIC* KjxGetDicNo_qvt(const char* name);
int KjxUdAddEntry_qvt(KJX_DIC* dic, const char* surface, const char* reading, int posCode);
int KjxUdAddEntryEx_qvt(KJX_DIC* dic, const char* surface, const char* reading, int posCode,
                        const char* pronunciation, const char* accent);
int KjxUdSave_qvt(KJX_DIC* dic, const char* path);
int KjxUdDeleteEntry_qvt(KJX_DIC* dic, int entry);

extern KJX_CONTEXT* p_ctx; // the engine's context
extern KJX_MODE kjx_mode;  // how it analyses
extern int offpt;          // words of the last sentence
extern int chkpt;          // free for the host

} // extern "C"
