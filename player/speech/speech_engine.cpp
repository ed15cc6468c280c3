#include "player/speech/speech_engine.h"

#include "platform/text/unicode.h"

namespace {

constexpr int kNameSize = 256; // bytes of a name or a word of the speech front

std::string narrow(const char16_t* text) {
    return text ? platform::toUtf8(text) : std::string();
}

} // namespace

SPEECH_ENGINE::SPEECH_ENGINE() : front_(std::make_unique<CLUMEXTTS>(0)) {
    front_->Init(); // one kind of voices may be missing, and the other one still speaks
}

void SPEECH_ENGINE::Release() {
    if (front_)
        front_->End();
    front_.reset();
}

int SPEECH_ENGINE::GetEngineCount() {
    int count = 0;
    return front_ && front_->GetTTSEngineNum(count) == kTtsOk ? count : 0;
}

WSTRING SPEECH_ENGINE::GetEngineName(int index) {
    char name[kNameSize] = {};
    if (index < 0 || index >= GetEngineCount())
        return {};
    front_->GetTTSEngineName(index, name);
    return WSTRING::ConstructFromAnsi(name);
}

bool SPEECH_ENGINE::IsNativeEngine(int index) {
    return index >= 0 && index < GetEngineCount() &&
           front_->GetTTSEngineKind(index) == kTtsEngineNative;
}

void SPEECH_ENGINE::SelectEngine(int index) {
    if (index >= 0 && index < GetEngineCount())
        front_->SetVoiceEngine(index);
}

void SPEECH_ENGINE::SetOutputFormat(int format) {
    if (front_)
        front_->SetOutputFormat(format);
}

int SPEECH_ENGINE::GetOutputFormat() {
    return front_ ? front_->GetOutputFormat() : -1;
}

int SPEECH_ENGINE::set(int (CLUMEXTTS::*setter)(unsigned), double value) {
    const unsigned percent = value > 0 ? unsigned(std::min(value * 100, 100.0)) : 0;
    return front_ ? (*front_.*setter)(percent) : kTtsNoEngine;
}

double SPEECH_ENGINE::get(unsigned (CLUMEXTTS::*getter)()) {
    return front_ ? (*front_.*getter)() * 0.01 : 0;
}

void SPEECH_ENGINE::Speak(const char16_t* text) {
    if (front_)
        front_->Speak(nullptr, narrow(text).c_str());
}

bool SPEECH_ENGINE::MakeWaveFile(const char16_t* text, const char16_t* path) {
    return front_ && front_->MakeWaveFile(narrow(text).c_str(), narrow(path).c_str()) == kTtsOk;
}

int SPEECH_ENGINE::GetWordCount(int kind) {
    int count = 0;
    if (!front_ || front_->GetWordNumInLexicon(E_LUMEXTTS_LEXICON(kind), count) != kTtsOk)
        return 0;
    return count;
}

bool SPEECH_ENGINE::readField(WordField field, int kind, int index, WSTRING* text) {
    char buffer[kNameSize] = {};
    if (!front_ || (*front_.*field)(E_LUMEXTTS_LEXICON(kind), index, buffer) != kTtsOk)
        return false;
    text->SetAnsiText(buffer);
    return true;
}

bool SPEECH_ENGINE::GetWord(int kind, int index, WSTRING* word) {
    return readField(&CLUMEXTTS::GetWordInLexicon, kind, index, word);
}

bool SPEECH_ENGINE::GetReading(int kind, int index, WSTRING* reading) {
    return readField(&CLUMEXTTS::GetPronunciationInLexicon, kind, index, reading);
}

bool SPEECH_ENGINE::GetPart(int kind, int index, WSTRING* partName) {
    return readField(&CLUMEXTTS::GetPartInLexicon, kind, index, partName);
}

bool SPEECH_ENGINE::AddWord(int kind, const char16_t* word, const char16_t* reading, int part) {
    return front_ &&
           front_->AddWordInLexicon(E_LUMEXTTS_LEXICON(kind), narrow(word).data(),
                                    narrow(reading).data(), E_LUMEXTTS_PART(part)) == kTtsOk;
}

bool SPEECH_ENGINE::DeleteWord(int kind, int index) {
    return front_ && front_->DeleteWordInLexicon(E_LUMEXTTS_LEXICON(kind), index) == kTtsOk;
}
