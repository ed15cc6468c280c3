#include "player/speech/spoken_pieces.h"

#include "audio/pcm/wavefilereader.h"
#include "platform/text/unicode.h"
#include "player/speech/text_splitter.h"

namespace {

WSTRING piecePath(const PieceOrder& order, size_t number) {
    WSTRING path = order.folder.Concat(u"/");
    path.Append(order.prefix);
    path.Append(platform::toWide("_" + std::to_string(number) + ".wav").c_str());
    return path;
}

double secondsOf(const WSTRING& path) {
    WAVEFILEREADER file;
    int rate = 1;
    if (!file.Open(path))
        return 0;
    file.GetFormat(nullptr, &rate, nullptr);
    return double(file.GetFrameCount()) / rate;
}

} // namespace

WSTRING withoutSpeechCommands(const WSTRING& text) {
    return text.Replace(u"\\", u"￥");
}

void writeSpokenPieces(SPEECH_VOICES& voices, const PieceOrder& order, const WSTRING& text,
                       const std::atomic<bool>& stop,
                       const std::function<void(const WSTRING& path)>& handOut) {
    const bool knowsCommands = voices.IsNativeEngine(voices.FindEngine(order.engine));

    RSSPLAYER1::TEXT_SPLITTER splitter;
    splitter.Split(text);
    size_t written = 0;
    double seconds = 0;
    for (int i = 0; i < splitter.GetCount() && seconds < order.longestSeconds && !stop; ++i) {
        const WSTRING& piece = splitter.GetPiece(i);
        const WSTRING spoken = knowsCommands ? withoutSpeechCommands(piece) : piece;
        const WSTRING path = piecePath(order, written);
        if (!voices.MakeWaveWithVoice(order.engine, order.params, spoken, path))
            continue;
        ++written;
        seconds += secondsOf(path);
        handOut(path);
    }
}
