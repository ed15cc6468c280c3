#include "speech/synth/engine.h"
#include "speech/synth/prosodytext.h"
#include "speech/synth/random.h"
#include "speech/synth/result.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {

constexpr long kMargin = 256; // half a pitch pulse before the first and behind the last sound
constexpr float kWrittenPause = 28000; // songs and phrases are timed for a voice that rests so long
constexpr float kWrittenPitch = 1.3f;  // and state pitch in percent of 100 Hz for a 130 Hz voice
constexpr uint32_t kEmphasisSeed = 12345678;

int16_t truncated(double value) {
    // The factors are rounded; 100 must not become 99.
    return static_cast<int16_t>(std::clamp(value + 0.001, -32768.0, 32767.0));
}

float replaced(float& factor, float value, float lowest) {
    return std::exchange(factor, std::clamp(value, lowest, 2.0f));
}

} // namespace

CVTRDLL::CVTRDLL() : engine_(std::make_shared<Engine>()) {}
CVTRDLL::~CVTRDLL() = default;
CVTRDLL& CVTRDLL::operator=(const CVTRDLL& other) = default;

int16_t CVTRDLL::InitDataSS(const char* path) {
    engine_->voice.reset();
    if (!path)
        return synth::NullArgument;
    std::shared_ptr<const synth::VoiceDatabase> voice;
    if (const int16_t result = synth::VoiceDatabase::load(path, voice))
        return result;
    engine_->use(std::move(voice));
    return synth::Ok;
}

int16_t CVTRDLL::GetLenAndSynthe(std::string_view phonemeText, synth::SampleBuffer buffer,
                                 long* length) {
    Engine& engine = *engine_;
    if (!engine.voice)
        return synth::BadVoiceData;
    std::vector<synth::BreathGroup> groups;
    if (const int16_t result = synth::readPhonemeText(phonemeText, groups))
        return result;
    synth::Random random(kEmphasisSeed);
    random.draw();
    synth::emphasisRandom.putBack(random);

    engine.prosody.startBlock();
    long position = kMargin;
    for (const auto& group : groups) {
        CDataPrs prosody;
        if (const int16_t result = engine.prosody.generate(group, *engine.voice, prosody))
            return result;
        if (const int16_t result =
                engine.waves.render(prosody, *engine.voice, engine.character, buffer, position))
            return result;
        position += prosody.Length();
        if (&group != &groups.back())
            position += static_cast<long>(group.pause * group.phrases.back().tags.duration *
                                          duration_ * engine.voice->pauseAfter(group.mark));
    }
    if (buffer.samples && !engine.waves.hasNotify() && buffer.count > kMargin)
        engine.character.PostFilter(buffer.samples + kMargin,
                                    std::min(position, buffer.count) - kMargin);
    *length = position + kMargin;
    return synth::Ok;
}

int16_t CVTRDLL::GetBufLen(const char* phonemeText, long* length) {
    return phonemeText && length ? GetLenAndSynthe(phonemeText, {}, length)
                                 : int16_t{synth::NullArgument};
}

int16_t CVTRDLL::Synthe(const char* phonemeText, int16_t* samples, long count) {
    return Synthe(phonemeText, samples, &count);
}

int16_t CVTRDLL::Synthe(const char* phonemeText, int16_t* samples, long* length) {
    if (!phonemeText || !samples || !length)
        return synth::NullArgument;
    const long room = std::max(0L, *length);
    std::fill_n(samples, room, int16_t{0});
    const int16_t result = GetLenAndSynthe(phonemeText, {samples, room}, length);
    *length = std::min(*length, room);
    return result;
}

int16_t CVTRDLL::ReadProsody(std::string_view prosodyText, CDataPrs& prosody) const {
    if (!engine_->voice)
        return synth::BadVoiceData;
    synth::BaseValues bases;
    GetPitchSpeedeVolume(bases);
    return synth::readProsodyText(prosodyText, prosody, bases);
}

int16_t CVTRDLL::SyntheFromProsody(const CDataPrs& prosody, synth::SampleBuffer buffer,
                                   long* length) {
    Engine& engine = *engine_;
    if (const int16_t result =
            engine.waves.render(prosody, *engine.voice, engine.character, buffer, kMargin))
        return result;
    const long sounded = prosody.Length();
    if (buffer.samples && !engine.waves.hasNotify() && buffer.count > kMargin)
        engine.character.PostFilter(buffer.samples + kMargin,
                                    std::min(sounded, buffer.count - kMargin));
    *length = sounded + 2 * kMargin;
    return synth::Ok;
}

int16_t CVTRDLL::GetBufLenPrs(const char* prosodyText, long* length) {
    if (!prosodyText || !length)
        return synth::NullArgument;
    CDataPrs prosody;
    if (const int16_t result = ReadProsody(prosodyText, prosody))
        return result;
    return SyntheFromProsody(prosody, {}, length);
}

int16_t CVTRDLL::SynthePrs(const char* prosodyText, int16_t* samples, long count) {
    return SynthePrs(prosodyText, samples, &count);
}

int16_t CVTRDLL::SynthePrs(const char* prosodyText, int16_t* samples, long* length) {
    if (!prosodyText || !samples || !length)
        return synth::NullArgument;
    CDataPrs prosody;
    if (const int16_t result = ReadProsody(prosodyText, prosody))
        return result;
    const long room = std::max(0L, *length);
    std::fill_n(samples, room, int16_t{0});
    const int16_t result = SyntheFromProsody(prosody, {samples, room}, length);
    *length = std::min(*length, room);
    return result;
}

int16_t CVTRDLL::SyntheProsody(std::string_view phonemeText, CDataPrs& prosody) {
    Engine& engine = *engine_;
    if (!engine.voice)
        return synth::BadVoiceData;
    prosody.Clear();
    std::vector<synth::BreathGroup> groups;
    if (const int16_t result = synth::readPhonemeText(phonemeText, groups))
        return result;
    engine.prosody.startBlock();
    for (const auto& group : groups) {
        CDataPrs part;
        if (const int16_t result = engine.prosody.generate(group, *engine.voice, part))
            return result;
        if (&group != &groups.back()) {
            const auto pause =
                static_cast<int32_t>(group.pause * group.phrases.back().tags.duration * duration_ *
                                     engine.voice->pauseAfter(group.mark));
            if (const int16_t result = part.AddLabel(part.Length() + pause, {'P', 'P'}))
                return result;
        }
        if (const int16_t result = prosody.Append(part))
            return result;
    }
    return synth::Ok;
}

int16_t CVTRDLL::GetStrPrsLen(const char* phonemeText, long* length) {
    if (!phonemeText || !length)
        return synth::NullArgument;
    CDataPrs prosody;
    if (const int16_t result = SyntheProsody(phonemeText, prosody))
        return result;
    *length = static_cast<long>(synth::writeProsodyText(prosody).size());
    return synth::Ok;
}

int16_t CVTRDLL::SyntheStrPrs(const char* phonemeText, char* out) {
    if (!phonemeText || !out)
        return synth::NullArgument;
    CDataPrs prosody;
    if (const int16_t result = SyntheProsody(phonemeText, prosody))
        return result;
    std::strcpy(out, synth::writeProsodyText(prosody).c_str());
    return synth::Ok;
}

float CVTRDLL::SetSpeed(float factor) {
    const float previous = GetSpeed();
    duration_ = 1 / std::clamp(factor, 0.5f, 2.0f);
    engine_->prosody.factors.duration = duration_;
    return previous;
}

float CVTRDLL::SetPitch(float factor) {
    const float previous = replaced(pitch_, factor, 0.5f);
    engine_->prosody.factors.pitch = pitch_;
    return previous;
}

float CVTRDLL::SetAccent(float factor) {
    const float previous = replaced(accent_, factor, 0);
    engine_->prosody.factors.accent = accent_;
    return previous;
}

float CVTRDLL::SetVolume(float factor) {
    const float previous = replaced(volume_, factor, 0);
    engine_->waves.setVolume(volume_);
    return previous;
}

float CVTRDLL::GetSsDataPitchMin() const {
    return engine_->voice ? engine_->voice->lowestPitch() : 0;
}

long CVTRDLL::GetSsDataPauseKuten() const {
    return engine_->voice ? engine_->voice->pauseAfter('.') : 0;
}

void CVTRDLL::GetPitchSpeedeVolume(synth::BaseValues& bases) const {
    const CEmoParam& emotion = engine_->prosody.emotion;
    const double pitch = double{pitch_} * GetSsDataPitchMin() / kWrittenPitch;
    const double speed = kWrittenPause / double{duration_} / GetSsDataPauseKuten() * 100;
    bases.pitch = truncated(pitch);
    bases.speed = truncated(speed);
    bases.volume = truncated(volume_ * 100.0);
    bases.emotionPitch = truncated(pitch * emotion.pitch / 100);
    bases.emotionSpeed = emotion.duration ? truncated(speed / emotion.duration * 100) : int16_t{0};
    bases.emotionVolume = truncated(double{volume_} * emotion.volume);
}

void CVTRDLL::SetDefaultEmotion(int16_t emotion, int16_t strength, int16_t emotionSwitch) {
    engine_->prosody.emotion.SetDefaultEmotion(emotion, strength);
    engine_->prosody.emotionSwitch = emotionSwitch;
}

void CVTRDLL::SetEmoParam(const CEmoParam* emotion, int16_t emotionSwitch) {
    engine_->prosody.emotion.SetParam(emotion);
    engine_->prosody.emotionSwitch = emotionSwitch;
}

int16_t CVTRDLL::GetEmoParam(CEmoParam* out) const {
    if (out)
        *out = engine_->prosody.emotion;
    return engine_->prosody.emotionSwitch;
}

CCharacter* CVTRDLL::GetCharacterParam() {
    return &engine_->character;
}

void CVTRDLL::SetCharacterParam(CCharacter* character) {
    engine_->character.Set(character);
}

int16_t CVTRDLL::SetNotify(synth::NotifyCallback callback, void* user) {
    engine_->waves.setNotify(callback, user);
    return synth::Ok;
}
