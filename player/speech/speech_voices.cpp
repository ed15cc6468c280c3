#include "player/speech/speech_voices.h"

#include "base/program.h"

namespace {

constexpr int kTextDefaultVoice = 202500; // a part of the name of the voice that suits the language

} // namespace

SPEECH_VOICES::SPEECH_VOICES() {
    SetOutputFormat(kTts16000x16);
    RebuildPresets();
}

void SPEECH_VOICES::RebuildPresets() {
    presets_.Clear();
    chosenVoice_ = {};
    for (int index = 0, count = GetEngineCount(); index < count; ++index)
        presets_.Add(GetEngineName(index), GetDefaultParams());
    if (presets_.GetCount() == 0)
        return;

    const WSTRING mark =
        WSTRING::ConstructFromResource(GetLanguageModule(), kTextDefaultVoice).ToUpper();
    const auto marked = std::ranges::find_if(presets_, [&](const VOICE_PRESET& preset) {
        return preset.name.ToUpper().Find(mark) >= 0;
    });
    languageVoice_ = (marked != presets_.end() ? marked : presets_.begin())->name;
    presets_.SelectDefault(languageVoice_);
}

void SPEECH_VOICES::SetPresets(const VOICE_PRESET_LIST& list) {
    for (const VOICE_PRESET& preset : list)
        presets_.SetParams(preset.name, preset.params);
    const WSTRING name = list.GetDefaultName();
    if (name != presets_.GetDefaultName() && presets_.SelectDefault(name))
        chosenVoice_ = name == languageVoice_ ? WSTRING() : name;
}

VOICE_PRESET_LIST SPEECH_VOICES::storedPresets() const {
    VOICE_PRESET_LIST list = presets_;
    list.SetDefaultName(chosenVoice_);
    return list;
}

void SPEECH_VOICES::setStoredPresets(const VOICE_PRESET_LIST& list) {
    presets_.SelectDefault(languageVoice_);
    SetPresets(list);
    chosenVoice_ = list.GetDefaultName(); // it may have been chosen under another language
}

VOICE_PARAMS SPEECH_VOICES::GetPresetParams(const char16_t* name) const {
    VOICE_PARAMS params;
    presets_.Get(presets_.Find(name), nullptr, &params);
    return params;
}

bool SPEECH_VOICES::GetPreset(const char16_t* name, WSTRING* foundName,
                              VOICE_PARAMS* params) const {
    return presets_.Get(presets_.Find(name), foundName, params) ||
           presets_.Get(presets_.Find(presets_.GetDefaultName()), foundName, params);
}

int SPEECH_VOICES::FindEngine(const char16_t* name) {
    for (int index = 0, count = name ? GetEngineCount() : 0; index < count; ++index)
        if (GetEngineName(index) == name)
            return index;
    return -1;
}

bool SPEECH_VOICES::selectVoice(const char16_t* engine, const VOICE_PARAMS& params) {
    const int index = FindEngine(engine);
    if (index < 0)
        return false;
    SelectEngine(index);
    ApplyParams(params);
    return true;
}

bool SPEECH_VOICES::SelectPreset(const char16_t* name) {
    VOICE_PRESET preset;
    return GetPreset(name, &preset.name, &preset.params) && selectVoice(preset.name, preset.params);
}

void SPEECH_VOICES::SpeakWithPreset(const char16_t* name, const char16_t* text) {
    if (SelectPreset(name))
        Speak(text);
}

bool SPEECH_VOICES::MakeWaveWithPreset(const char16_t* name, const char16_t* text,
                                       const char16_t* path) {
    return SelectPreset(name) && MakeWaveFile(text, path);
}

bool SPEECH_VOICES::MakeWaveWithVoice(const char16_t* engine, const VOICE_PARAMS& params,
                                      const char16_t* text, const char16_t* path) {
    return selectVoice(engine, params) && MakeWaveFile(text, path);
}

VOICE_PARAMS SPEECH_VOICES::GetCurrentParams() {
    return {GetSpeed(), GetPitch(), GetAccent(), GetVolume()};
}

int SPEECH_VOICES::ApplyParams(const VOICE_PARAMS& params) {
    SetSpeed(params.speed);
    SetPitch(params.pitch);
    SetAccent(params.accent);
    return SetVolume(params.volume);
}
