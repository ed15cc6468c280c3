#pragma once

#include <deque>

#include "player/motions/keyword_table.h"
#include "player/play/play_services.h"
#include "player/robot/ck_kova.h"
#include "player/speech/speech_files.h"

struct VOICE_PARAMS;

namespace TTSPLAYER1 {

/// Speech without stream control and steps: it writes a text into a wave file, which its user
/// plays, and sends the motions of the text's keywords one after the other.
class TTSPLAYER : private KOVACTRLMANAGER1::CK_KOVA {
public:
    /// The files are "tts_<channel>_0.wav" and "..._1.wav" in the folder, in turn.
    void Init(HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database, const CK_KOVA& robot,
              const WSTRING& folder, int channel);

    /// False, with nothing changed, when the file cannot be made.
    bool Play(const char16_t* text, const char16_t* engine, const VOICE_PARAMS& params);
    /// A motion that was sent is not called back.
    void Stop() { waiting_.clear(); }

private:
    void OnKovaEvent(int event, int code, int, intptr_t, const int32_t*, const int32_t*) override;
    void PlayNextMotion();

    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    SpeechFiles files_;
    std::deque<KEYWORD_MATCH> waiting_;
};

} // namespace TTSPLAYER1
