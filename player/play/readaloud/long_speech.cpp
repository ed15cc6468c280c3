#include "player/play/readaloud/long_speech.h"

#include <map>

#include "base/numberpool.h"
#include "player/paths/paths.h"
#include "player/sound/streamctrl.h"

namespace {

NumberPool& numbersOf(const char* prefix) {
    static std::map<std::string, NumberPool> pools;
    return pools[prefix];
}

} // namespace

LongSpeech::LongSpeech(const char* prefix)
    : prefix_(prefix), number_(numbersOf(prefix).take()), files_(PathWorkRssFolder()) {
    files_.SetPrefix(WSTRING::ConstructFromAnsi((prefix + std::to_string(number_)).c_str()));
}

LongSpeech::~LongSpeech() {
    numbersOf(prefix_).giveBack(number_);
}

bool LongSpeech::prepare(const WSTRING& text, const char16_t* preset) {
    stopSound();
    nextFile_ = 0;
    VOICE_PRESET voice;
    return stream_->GetVoicePreset(preset, &voice.name, &voice.params) &&
           files_.Start(text, voice.params, voice.name);
}

bool LongSpeech::playOn() {
    if (!stream_->GetSoundState())
        return true;
    const bool areAllMade = files_.IsFinished(); // asked first, since one may come right now
    if (nextFile_ >= files_.GetFileCount())
        return !areAllMade;
    stream_->StartSound(files_.GetFilePath(nextFile_++));
    return true;
}

void LongSpeech::stopSound() {
    stream_->StopSound();
}
