#include "player/speech/rss_player.h"

#include "base/folders.h"

#include <chrono>

namespace RSSPLAYER1 {
namespace {

constexpr char16_t kFilePrefix[] = u"rrs";
constexpr std::chrono::milliseconds kPoll{20};

} // namespace

void RSS_PLAYER::SetFolderAndRate(const WSTRING& folder, uint32_t outputRate) {
    SetFolder(folder);
    player_.SetOutputRate(outputRate);
}

bool RSS_PLAYER::Start(const STRINGLIST& texts, const WSTRING& presetName,
                       const VOICE_PARAMS& params) {
    Stop();
    texts_ = texts;
    order_ = {presetName, params, folder_, kFilePrefix};
    return THREAD_thread1::Start();
}

void RSS_PLAYER::Stop() {
    stop_ = true;
    Wait();
    stop_ = false;
}

void RSS_PLAYER::Run() {
    SPEECH_VOICES voices; // they belong to the thread that made them
    if (voices.FindEngine(order_.engine) < 0)
        voices.GetPreset(nullptr, &order_.engine, &order_.params);

    for (size_t i = 0; i < texts_.size() && !stop_; ++i) {
        writeSpokenPieces(voices, order_, texts_[i], stop_, [&](const WSTRING& path) {
            awaitEndOfPiece();
            if (!stop_)
                player_.Open(path);
            RemoveFile(path); // an open one can still be read
        });
        awaitEndOfPiece();
    }
    player_.Close();
}

void RSS_PLAYER::awaitEndOfPiece() {
    while (player_.IsOpen() && !stop_)
        std::this_thread::sleep_for(kPoll);
}

} // namespace RSSPLAYER1
