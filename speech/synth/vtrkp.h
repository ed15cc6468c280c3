#pragma once

#include "speech/synth/character.h"
#include "speech/synth/emoparam.h"
#include "speech/synth/wavegenerator.h"

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>

class CDataPrs;
namespace synth {
struct BaseValues;
}

/// Speaks phoneme text or explicit prosody with one voice: 16-bit mono samples at 22050 Hz.
///
/// Ask a length first, then pass a buffer of that many samples. Results are 0 or one of the
/// negative codes of speech/synth/result.h. Copies share one engine.
class CVTRDLL {
public:
    CVTRDLL();
    CVTRDLL(const CVTRDLL&) = default;
    ~CVTRDLL();
    CVTRDLL& operator=(const CVTRDLL& other);

    int16_t InitDataSS(const char* path);

    int16_t GetBufLen(const char* phonemeText, long* length);
    int16_t Synthe(const char* phonemeText, int16_t* samples, long count);
    /// *length: in, the room in `samples`; out, what was written.
    int16_t Synthe(const char* phonemeText, int16_t* samples, long* length);

    int16_t GetBufLenPrs(const char* prosodyText, long* length);
    int16_t SynthePrs(const char* prosodyText, int16_t* samples, long count);
    int16_t SynthePrs(const char* prosodyText, int16_t* samples, long* length);

    /// The prosody of a phoneme text as prosody text, and its length without the final NUL.
    int16_t GetStrPrsLen(const char* phonemeText, long* length);
    int16_t SyntheStrPrs(const char* phonemeText, char* out);

    /// All set calls return the factor before; values outside 0.5 to 2 (speed, pitch) or 0 to 2
    /// (accent, volume) become the nearest one inside.
    float SetSpeed(float factor);
    float SetPitch(float factor);
    float SetAccent(float factor);
    float SetVolume(float factor);
    float GetSpeed() const { return 1 / duration_; }
    float GetPitch() const { return pitch_; }
    float GetAccent() const { return accent_; }
    float GetVolume() const { return volume_; }
    float GetSsDataPitchMin() const;
    long GetSsDataPauseKuten() const;

    /// Long texts in pieces: prepare with one of these, then call SplitSynthe until it returns 1.
    int16_t SplitSetKoe(const char* phonemeText);
    int16_t SplitSetPrs(const char* prosodyText);
    int16_t SplitSynthe(int16_t* samples, long room, long* length);

    void SetDefaultEmotion(int16_t emotion, int16_t strength, int16_t emotionSwitch);
    void SetEmoParam(const CEmoParam* emotion, int16_t emotionSwitch);
    int16_t GetEmoParam(CEmoParam* out) const;

    CCharacter* GetCharacterParam();
    void SetCharacterParam(CCharacter* character);

    int16_t SetNotify(synth::NotifyCallback callback, void* user);

protected:
    struct Engine;

    int16_t GetLenAndSynthe(std::string_view phonemeText, synth::SampleBuffer buffer, long* length);
    int16_t SyntheProsody(std::string_view phonemeText, CDataPrs& prosody);
    int16_t SyntheFromProsody(const CDataPrs& prosody, synth::SampleBuffer buffer, long* length);
    int16_t SyntheSplitPrs(const CDataPrs& piece, synth::SampleBuffer buffer);
    int16_t ReadProsody(std::string_view prosodyText, CDataPrs& prosody) const;
    void GetPitchSpeedeVolume(synth::BaseValues& bases) const;
    void PrepareSplit(CDataPrs prosody);

    float duration_ = 1; // reciprocal of the speed factor
    float pitch_ = 1;
    float accent_ = 1;
    float volume_ = 1;
    std::shared_ptr<Engine> engine_;
};

/// Voices are recorded at different levels: what the samples of one have to be multiplied by.
double gainOfVoice(std::string_view fileName);

/// Speaks whole symbol strings: phonemes, songs and changes of the voice. A voice that the string
/// names sounds as loud as the loaded one.
class CVtrKP : public CVTRDLL {
public:
    CVtrKP();
    CVtrKP(const CVtrKP&) = default;
    ~CVtrKP();
    CVtrKP& operator=(const CVtrKP& other);

    int16_t InitDataSS(const char* path);
    /// Without `samples` only the length is computed.
    int16_t Synthe(const char* symbolString, int16_t* samples, long* length);
    int16_t SplitSetKP(const char* symbolString);
    /// Makes everything softer alike, where it would not fit into samples.
    void SetLevel(float factor);

protected:
    int16_t SyntheProsody(std::string_view prosodyText, synth::SampleBuffer buffer, long* length);
    int16_t SynthePhoneme(std::string_view phonemeText, synth::SampleBuffer buffer, long* length);
    int16_t KoePrsToPrsBin(std::string_view symbolString, CDataPrs& prosody);
    int16_t SwitchVoice(std::string_view name);

private:
    static constexpr size_t kLongestPath = 1023;

    std::string path_;
    float level_ = 1;
};

void* MyMalloc(size_t size);
void* MyMallocRegion(size_t size);
void MyFree(void* block);
void MyFreeRegion(void* block);
size_t MyStrlen(const char* text);
int MyStrncmp(const char* a, const char* b, size_t count);
char* MyStrstr(char* text, const char* part);
char* MyStrcpy(char* out, const char* text);
