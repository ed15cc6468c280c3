#include "player/play/ttsplayer.h"

#include "player/library/datactrl.h"
#include "player/speech/speech_voices.h"

namespace TTSPLAYER1 {

constexpr int kCode = 100;

void TTSPLAYER::Init(DATACTRL2::DataCtrlHandle& database, const CK_KOVA& robot,
                     const WSTRING& folder, int channel) {
    database.EnsureCreated();
    database_ = database;
    Attach(robot);
    files_ = {folder, channel};
}

bool TTSPLAYER::Play(const char16_t* text, const char16_t* engine, const VOICE_PARAMS& params) {
    if (!text || !SPEECH_VOICES().MakeWaveWithVoice(engine, params, text, files_.path()))
        return false;
    files_.advance();
    const ARRAY<KEYWORD_MATCH> matches = database_->MatchKeywords(text);
    waiting_.assign(matches.begin(), matches.end());
    PlayNextMotion();
    return true;
}

void TTSPLAYER::OnKovaEvent(int event, int code, int, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaDisconnected || event == kKovaRemoteOff)
        Stop();
    else if (event == kKovaMotionDone && code == kCode)
        PlayNextMotion();
}

void TTSPLAYER::PlayNextMotion() {
    while (!waiting_.empty()) {
        const KEYWORD_MATCH next = waiting_.front();
        waiting_.pop_front();
        if (PlayMotion(kCode, int(next.motionId), next.mw, 0, 0))
            return;
    }
}

} // namespace TTSPLAYER1
