#pragma once

#include <memory>

#include "base/wstring.h"
#include "speech/front/lumextts.h"

/// The speech front in the main program's terms: wide text, settings from 0 to 1, and false, -1,
/// 0 or an empty text for every failure. One object belongs to one thread.
class SPEECH_ENGINE {
public:
    SPEECH_ENGINE();
    ~SPEECH_ENGINE() { Release(); }
    SPEECH_ENGINE(const SPEECH_ENGINE&) = delete;
    SPEECH_ENGINE& operator=(const SPEECH_ENGINE&) = delete;

    /// Everything fails from then on.
    void Release();

    int GetEngineCount();
    WSTRING GetEngineName(int index);
    /// One of our own Japanese voices, which take commands between backslashes.
    bool IsNativeEngine(int index);
    void SelectEngine(int index);
    /// A TtsFormat.
    void SetOutputFormat(int format);
    int GetOutputFormat();

    // 0.5 is the voice as it is. The setters return a TtsResult.
    int SetSpeed(double value) { return set(&CLUMEXTTS::SetVoiceSpeed, value); }
    int SetPitch(double value) { return set(&CLUMEXTTS::SetVoicePitch, value); }
    int SetAccent(double value) { return set(&CLUMEXTTS::SetVoiceAccent, value); }
    int SetVolume(double value) { return set(&CLUMEXTTS::SetVoiceVolume, value); }
    double GetSpeed() { return get(&CLUMEXTTS::GetVoiceSpeed); }
    double GetPitch() { return get(&CLUMEXTTS::GetVoicePitch); }
    double GetAccent() { return get(&CLUMEXTTS::GetVoiceAccent); }
    double GetVolume() { return get(&CLUMEXTTS::GetVoiceVolume); }

    /// On the computer, past the stream control.
    void Speak(const char16_t* text);
    bool MakeWaveFile(const char16_t* text, const char16_t* path);

    // The lexicons. `kind` is an E_LUMEXTTS_LEXICON, `part` an E_LUMEXTTS_PART.
    int GetWordCount(int kind);
    bool GetWord(int kind, int index, WSTRING* word);
    bool GetReading(int kind, int index, WSTRING* reading);
    bool GetPart(int kind, int index, WSTRING* partName);
    bool AddWord(int kind, const char16_t* word, const char16_t* reading, int part);
    bool DeleteWord(int kind, int index);

private:
    using WordField = int (CLUMEXTTS::*)(E_LUMEXTTS_LEXICON, int, char*);

    int set(int (CLUMEXTTS::*setter)(unsigned), double value);
    double get(unsigned (CLUMEXTTS::*getter)());
    bool readField(WordField field, int kind, int index, WSTRING* text);

    std::unique_ptr<CLUMEXTTS> front_;
};
