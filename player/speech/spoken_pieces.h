#pragma once

#include "player/speech/speech_voices.h"

#include <atomic>
#include <functional>

/// Who speaks, and where the sound goes: to "<folder>/<prefix>_0.wav", "..._1.wav" and so on.
struct PieceOrder {
    WSTRING engine;
    VOICE_PARAMS params;
    WSTRING folder, prefix;
    /// Nobody listens longer to one text, and an article of a feed can have megabytes.
    double longestSeconds = 3600;
};

/// A text from outside for the Japanese voices, which take what stands between two backslashes for
/// a command or a song. Their pages write the yen sign as one, so each becomes ￥.
WSTRING withoutSpeechCommands(const WSTRING& text);

/// Turns a text from outside into one wave file for each of its pieces, and hands out the path of
/// each as soon as it is written. A piece that cannot be spoken is left out and takes no number,
/// and so is what follows once the sound is long enough. `stop` is looked at between pieces.
void writeSpokenPieces(SPEECH_VOICES& voices, const PieceOrder& order, const WSTRING& text,
                       const std::atomic<bool>& stop,
                       const std::function<void(const WSTRING& path)>& handOut);
