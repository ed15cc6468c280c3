#pragma once

#include <memory>

class CLUMEX;

enum E_LUMEXTTS_ENGINE {
    LUMEXTTS_ENGINE_NATIVE = 0,    ///< a Japanese voice of our own
    LUMEXTTS_ENGINE_INSTALLED = 1, ///< a voice that is installed on the computer
    LUMEXTTS_ENGINE_NONE = 2,
};

enum E_LUMEXTTS_LEXICON {
    LUMEXTTS_LEXICON_NATIVE = 0,   ///< the user dictionary of our own voices
    LUMEXTTS_LEXICON_JAPANESE = 1, ///< words for the installed voices
    LUMEXTTS_LEXICON_ENGLISH = 2,
};

/// 0 to 4 go with the lexicons of the installed voices, 5 to 28 with the native one.
enum E_LUMEXTTS_PART {
    LUMEXTTS_PART_NOUN = 0,
    LUMEXTTS_PART_VERB = 1,
    LUMEXTTS_PART_MODIFIER = 2,
    LUMEXTTS_PART_FUNCTION = 3,
    LUMEXTTS_PART_INTERJECTION = 4,
    LUMEXTTS_PART_FIRST_NATIVE = 5,
    LUMEXTTS_PART_LAST_NATIVE = 28,
};

enum LUMEXTTS_FORMAT {
    LUMEXTTS_22050_16 = 0,
    LUMEXTTS_16000_16 = 1,
    LUMEXTTS_8000_8 = 2,
};

/// What the methods return.
enum LUMEXTTS_RESULT {
    LUMEXTTS_OK = 0,
    LUMEXTTS_REFUSED = 1, ///< out of range, no such voice, or not possible now
    LUMEXTTS_NO_ENGINE = 2,
    LUMEXTTS_NO_LEXICON_KIND = 3,
    LUMEXTTS_NATIVE_START = 4,
    LUMEXTTS_NATIVE_DOWN = 5,
    LUMEXTTS_WAVE_FILE = 6,
    LUMEXTTS_SYNTHESIS = 7, ///< also: more than two hours of sound, or no memory for it
    LUMEXTTS_TOO_LARGE = 8,
    LUMEXTTS_CONVERSION = 9,
    LUMEXTTS_DICTIONARY = 10,
    LUMEXTTS_NO_ENTRY = 11,
    LUMEXTTS_BAD_SURFACE = 12,
    LUMEXTTS_BAD_READING = 13,
    LUMEXTTS_BAD_PART = 14,
    LUMEXTTS_ENTRY = 15, ///< cannot be opened, stored, deleted or saved
    LUMEXTTS_INSTALLED_START = 16,
    LUMEXTTS_INSTALLED_DOWN = 17,
    LUMEXTTS_INSTALLED_OUTPUT = 18,
    LUMEXTTS_WORDS_START = 19,
    LUMEXTTS_NO_WORDS = 20,
    LUMEXTTS_NO_WORD = 21,
    LUMEXTTS_WORD_PART = 23,
    LUMEXTTS_WORD_READING = 24,
};

/// Speaks texts: on the computer, through the robot, or into files. All texts are UTF-8; buffers
/// for names and words take 256 bytes. One object belongs to one thread; copies share their voices.
class CLUMEXTTS {
public:
    /// Anything but 0 forbids wave files and samples with the native voices.
    explicit CLUMEXTTS(int noNativeFiles);
    CLUMEXTTS() : CLUMEXTTS(0) {}
    CLUMEXTTS(const CLUMEXTTS&) = default;
    CLUMEXTTS& operator=(const CLUMEXTTS&) = default;
    ~CLUMEXTTS();

    int Init();
    int End();

    // Voices: our own first, then the installed ones.
    int GetTTSEngineNum(int& count);
    int GetTTSEngineName(int index, char* name);
    int GetTTSEngineKind(int index);
    int GetVoiceEngine(int* index);
    int SetVoiceEngine(int index);

    // 0 to 100; 50 is the voice as it is.
    int SetVoiceSpeed(unsigned value);
    int SetVoicePitch(unsigned value);
    int SetVoiceAccent(unsigned value);
    int SetVoiceVolume(unsigned value);
    unsigned GetVoiceSpeed();
    unsigned GetVoicePitch();
    unsigned GetVoiceAccent();
    unsigned GetVoiceVolume();
    int SetOutputFormat(int format);
    int GetOutputFormat();

    /// Without a robot the computer speaks: our own voices until they have finished, the installed
    /// ones while the caller goes on.
    int Speak(CLUMEX* robot, const char* text);
    int MakeWaveFile(const char* text, const char* path);
    int MakePcmData(const char* text, char* buffer, int* length, int size);

    int GetWordNumInLexicon(E_LUMEXTTS_LEXICON lexicon, int& count);
    int GetWordInLexicon(E_LUMEXTTS_LEXICON lexicon, int index, char* word);
    int GetPronunciationInLexicon(E_LUMEXTTS_LEXICON lexicon, int index, char* reading);
    int GetPartInLexicon(E_LUMEXTTS_LEXICON lexicon, int index, char* part);
    int AddWordInLexicon(E_LUMEXTTS_LEXICON lexicon, char* word, char* reading,
                         E_LUMEXTTS_PART part);
    int DeleteWordInLexicon(E_LUMEXTTS_LEXICON lexicon, int index);

private:
    class Front;
    std::shared_ptr<Front> front_;
};

/// 24 names of parts of speech for the user, then the 24 that the native dictionary has for them.
extern const char* const strVeltTTSParts[48];
