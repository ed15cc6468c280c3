#pragma once

#include "player/play/play_services.h"
#include "player/speech/wavefiles.h"

/// A text of any length as the sound of the mix: a worker makes wave files of its pieces, which are
/// then played one after the other.
class LongSpeech {
public:
    /// The files are named by `prefix` and the lowest number that no other object with it holds.
    explicit LongSpeech(const char* prefix);
    ~LongSpeech();
    void init(const PlayServices& services) { stream_ = services.stream; }

    /// Ends the sound that plays. False when there is no voice; null is the default preset.
    bool prepare(const WSTRING& text, const char16_t* preset);
    /// It can begin; the rest is made while it is heard.
    bool isPrepared() const { return files_.IsFinished() || files_.GetFileCount() > 0; }
    /// Waits for the piece that is being made, and deletes what was made.
    void cancelPreparing() { files_.Cancel(); }

    /// With every step, once it is prepared. False when all of it was heard.
    bool playOn();
    void stopSound();

private:
    const char* const prefix_;
    const int number_;
    HANDLE_handle2<STREAMCTRL1::STREAMCTRL> stream_;
    RSSWAVEFILES1::WAVEFILES files_;
    int nextFile_ = 0;
};
