#include "player/play/ttstrans.h"

#include "player/library/media.h"
#include "player/play/dancectrl.h"
#include "player/play/play_texts.h"
#include "player/sound/streamctrl.h"

namespace TTSTRANS2 {
namespace {

constexpr int kSpeechId = 12213;
constexpr int kTitleLength = 30;

} // namespace

void TTS_TRANS::Init(const PlayServices& services, SpeechRoute route) {
    services_ = services;
    route_ = route;
    robot_.Attach(*services.robot);
    gestures_.init(services);
}

void TTS_TRANS::Speak(const char16_t* text, const char16_t* preset) {
    text_ = text;
    preset_ = preset;
    post(EV_START);
}

void TTS_TRANS::Play(const MediaHandle& item) {
    WSTRING text, preset;
    if (const auto* speech = item ? item->as<KOVAMEDIA2::TTS_MEDIA>() : nullptr)
        speech->GetInfo(&text, &preset);
    Speak(text, preset);
}

void TTS_TRANS::Step() {
    gestures_.step();
    post(EV_STEP);
}

WSTRING TTS_TRANS::GetTitle() const {
    if (IsIdle())
        return kNoTitle;
    WSTRING title = text_.view().substr(0, kTitleLength);
    title.RemoveChar(u"\n");
    title.RemoveChar(u"\r");
    return title.GetLength() == kTitleLength ? title.Concat(u"...") : title;
}

void TTS_TRANS::OnStart() {
    isAlone_ = route_ == SpeechRoute::Graph || services_.stream->GetSoundState();
    gestures_.prepare(text_);
    if (route_ == SpeechRoute::Graph)
        services_.stream->SpeakThroughGraph(preset_, text_);
    else
        services_.stream->SpeakText(kSpeechId, preset_, text_);
    gestures_.begin();
    setSpeaking(true);
}

void TTS_TRANS::OnRestart() {
    gestures_.prepare(text_);
    services_.stream->SpeakThroughGraph(preset_, text_);
    gestures_.begin();
}

void TTS_TRANS::OnStep() {
    gestures_.advance();
    const bool isSpoken = route_ == SpeechRoute::Graph ? services_.stream->GetSoundState()
                                                       : !services_.stream->IsSpeaking(kSpeechId);
    postIf(isSpoken && gestures_.areDone(), EV_FINISHED);
}

void TTS_TRANS::OnStop() {
    setSpeaking(false);
    gestures_.stop();
    endSound();
}

void TTS_TRANS::OnFinished() {
    setSpeaking(false);
    if (repeats_)
        post(EV_START);
    else
        endSound();
}

void TTS_TRANS::setSpeaking(bool on) {
    if (!isAlone_)
        return;
    robot_.SetObjectMode0(!on);
    services_.dance->SetSpeechTable(on);
}

void TTS_TRANS::endSound() {
    if (route_ == SpeechRoute::Graph)
        services_.stream->StopSound();
    else
        services_.stream->StopSpeech(kSpeechId);
}

} // namespace TTSTRANS2
