#pragma once

#include "player/play/base_trans.h"
#include "player/play/gestures.h"

namespace TTSTRANS2 {

enum class SpeechRoute {
    Graph,     ///< as the one sound, so that the robot can dance to it
    WavePlayer ///< on top of whatever plays
};

/// Speaks one text while the robot gestures to its keywords, and ends when both are over. The
/// speech is made within the call that starts it.
class TTS_TRANS final : public PLAYCTRLTRANSUNIT1::BASE_TRANS {
public:
    void Init(const PlayServices& services, SpeechRoute route = SpeechRoute::Graph);

    /// Null is the default preset.
    void Speak(const char16_t* text, const char16_t* preset = nullptr);
    /// Anything but a speech text is an empty text.
    void Play(const HEAPHANDLE_handle2<KOVAMEDIA2::MEDIA>& item);
    void Step();
    void SetRepeat(bool on) { repeats_ = on; }
    WSTRING GetTitle() const;

private:
    void OnStart() override;
    void OnStep() override;
    void OnRestart() override;
    void OnStop() override;
    void OnFinished() override;

    void setSpeaking(bool on);
    void endSound();

    PlayServices services_;
    KOVACTRLMANAGER1::SilentKova robot_;
    Gestures gestures_;
    SpeechRoute route_ = SpeechRoute::Graph;
    WSTRING text_, preset_;
    bool repeats_ = false;
    bool isAlone_ = true; ///< else what plays below it says how the robot hears and dances
};

} // namespace TTSTRANS2
