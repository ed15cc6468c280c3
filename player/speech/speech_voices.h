#pragma once

#include "player/speech/speech_engine.h"
#include "player/speech/voice_presets.h"

/// The speech engine with one preset for each installed voice. Where a preset is named, null and
/// an unknown name stand for the default one. Making one takes a seventh of a second.
class SPEECH_VOICES : public SPEECH_ENGINE {
public:
    SPEECH_VOICES();

    /// Every voice with the default parameters; the language module chooses the default voice.
    void RebuildPresets();
    void GetPresets(VOICE_PRESET_LIST* list) const { *list = presets_; }
    /// Takes what the list says about the voices that are installed. Another default than
    /// the present one is the owner's choice.
    void SetPresets(const VOICE_PRESET_LIST& list);
    /// As the data file has them: the default has no name while it is left to the language module.
    VOICE_PRESET_LIST storedPresets() const;
    void setStoredPresets(const VOICE_PRESET_LIST& list);
    /// Of exactly that preset; all zero when there is none.
    VOICE_PARAMS GetPresetParams(const char16_t* name) const;
    /// Each out may be null. False only when there is no voice at all.
    bool GetPreset(const char16_t* name, WSTRING* foundName, VOICE_PARAMS* params) const;

    int FindEngine(const char16_t* name); ///< -1 when there is none
    bool SelectPreset(const char16_t* name);
    void SpeakWithPreset(const char16_t* name, const char16_t* text);
    bool MakeWaveWithPreset(const char16_t* name, const char16_t* text, const char16_t* path);
    /// False for a voice that is not installed.
    bool MakeWaveWithVoice(const char16_t* engine, const VOICE_PARAMS& params, const char16_t* text,
                           const char16_t* path);

    static VOICE_PARAMS GetDefaultParams() { return VOICE_PARAMS::defaults(); }
    VOICE_PARAMS GetCurrentParams();
    int ApplyParams(const VOICE_PARAMS& params);

private:
    bool selectVoice(const char16_t* engine, const VOICE_PARAMS& params);

    VOICE_PRESET_LIST presets_;
    WSTRING languageVoice_;
    WSTRING chosenVoice_; ///< by the owner; empty when none is
};
