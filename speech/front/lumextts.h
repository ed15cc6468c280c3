#pragma once

#include <memory>

class CLUMEX;

enum E_LUMEXTTS_ENGINE {
    kTtsEngineNative = 0,    ///< a Japanese voice of our own
    kTtsEngineInstalled = 1, ///< a voice that is installed on the computer
    kTtsEngineNone = 2,
};

enum E_LUMEXTTS_LEXICON {
    kTtsLexiconNative = 0,   ///< the user dictionary of our own voices
    kTtsLexiconJapanese = 1, ///< words for the installed voices
    kTtsLexiconEnglish = 2,
};

/// 0 to 4 go with the lexicons of the installed voices, 5 to 28 with the native one.
enum E_LUMEXTTS_PART {
    kTtsPartNoun = 0,
    kTtsPartVerb = 1,
    kTtsPartModifier = 2,
    kTtsPartFunction = 3,
    kTtsPartInterjection = 4,
    kTtsPartFirstNative = 5,
    kTtsPartLastNative = 28,
};

enum TtsFormat {
    kTts22050x16 = 0,
    kTts16000x16 = 1,
    kTts8000x8 = 2,
};

/// What the methods return.
enum TtsResult {
    kTtsOk = 0,
    kTtsRefused = 1, ///< out of range, no such voice, or not possible now
    kTtsNoEngine = 2,
    kTtsNoLexiconKind = 3,
    kTtsNativeStart = 4,
    kTtsNativeDown = 5,
    kTtsWaveFile = 6,
    kTtsSynthesis = 7, ///< also: more than two hours of sound, or no memory for it
    kTtsTooLarge = 8,
    kTtsConversion = 9,
    kTtsDictionary = 10,
    kTtsNoEntry = 11,
    kTtsBadSurface = 12,
    kTtsBadReading = 13,
    kTtsBadPart = 14,
    kTtsEntry = 15, ///< cannot be opened, stored, deleted or saved
    kTtsInstalledStart = 16,
    kTtsInstalledDown = 17,
    kTtsInstalledOutput = 18,
    kTtsWordsStart = 19,
    kTtsNoWords = 20,
    kTtsNoWord = 21,
    kTtsWordPart = 23,
    kTtsWordReading = 24,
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
