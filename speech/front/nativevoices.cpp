#include "speech/front/nativevoices.h"

#include "speech/front/japanese.h"
#include "speech/front/lumextts.h"
#include "speech/tts/velt_tts.h"

#include "platform/files/log.h"

#include <mutex>

namespace speech {

namespace {

constexpr size_t kMostVoices = 20;
constexpr size_t kTextLimit = 502400; // with the final NUL
constexpr int kSymbolLimit = 1702400;

constexpr const char* kQuietVoice = "ZEST3_VOICE.phd7"; // recorded at a third of the level
constexpr double kQuietVoiceGain = 3;

// The text engine is one for the whole process, and windows and workers speak at the same time.
std::mutex engineMutex;
int engineHolders = 0;

void setFactors(CVtrKP& voice, const VoiceSettings& settings) {
    const auto factor = [](unsigned value) { return static_cast<float>(value) * 2 / 100; };
    voice.SetSpeed(factor(settings.speed));
    voice.SetPitch(factor(settings.pitch));
    voice.SetAccent(factor(settings.accent));
    voice.SetVolume(factor(settings.volume));
}

/// What could be converted before a failure is spoken all the same.
std::string symbolsOf(const std::string& text) {
    static std::vector<char> symbols(kSymbolLimit);
    symbols[0] = 0;
    if (const int result = tts_txt2symb_low(text.c_str(), symbols.data(), kSymbolLimit))
        platform::logLine("speech", "text conversion ended with %d", result);
    return symbols.data();
}

/// Up to the end of the next sentence. Tags and songs reach over several, so a text that holds a
/// backslash stays whole. Code page 932: the second byte of a character can be any.
std::string takeSentence(std::string& rest, bool whole) {
    size_t at = 0;
    while (at < rest.size() && !whole) {
        const std::string_view left = std::string_view(rest).substr(at);
        const auto first = static_cast<uint8_t>(left[0]);
        const bool wide = (first >= 0x81 && first <= 0x9F) || first >= 0xE0;
        at += wide && left.size() > 1 ? 2 : 1;
        constexpr std::string_view kFullStop = "\x81\x42";
        if (left[0] == '\n' || left.starts_with(kFullStop))
            break;
    }
    const std::string sentence = rest.substr(0, whole ? rest.size() : at);
    rest.erase(0, sentence.size());
    return sentence;
}

bool holdsBackslash(std::string_view text) {
    for (size_t at = 0; at < text.size(); ++at) {
        const auto first = static_cast<uint8_t>(text[at]);
        if ((first >= 0x81 && first <= 0x9F) || first >= 0xE0)
            ++at;
        else if (first == '\\')
            return true;
    }
    return false;
}

} // namespace

int NativeVoices::start(const VoiceSettings& settings) {
    lastUsed_ = 0;
    {
        const std::lock_guard lock(engineMutex);
        folder_ = std::make_unique<EngineFolder>();
        const std::string& dictionaries = folder_->dictionaries();
        if (dictionaries.empty() ||
            (engineHolders == 0 && tts_init_low(dictionaries.c_str()) != 0)) {
            platform::logLine("speech", "Velt TTS initialize error");
            return LUMEXTTS_NATIVE_START;
        }
        ++engineHolders;
        holdsEngine_ = true;
    }
    if (loadVoices() != LUMEXTTS_OK) {
        release();
        return LUMEXTTS_NATIVE_START;
    }
    up_ = true;
    apply(settings);
    return LUMEXTTS_OK;
}

int NativeVoices::loadVoices() {
    voices_.clear();
    for (const std::string& path : folder_->voices()) {
        if (voices_.size() == kMostVoices)
            break;
        platform::logLine("speech", "%s", path.c_str());
        const std::string name = path.substr(path.rfind('/') + 1);
        auto synthesizer = std::make_unique<CVtrKP>();
        if (synthesizer->InitDataSS(path.c_str()))
            return LUMEXTTS_NATIVE_START;
        voices_.push_back(
            {name, std::move(synthesizer), name == kQuietVoice ? kQuietVoiceGain : 1});
    }
    return LUMEXTTS_OK;
}

void NativeVoices::release() {
    const std::lock_guard lock(engineMutex);
    if (holdsEngine_ && --engineHolders == 0)
        tts_close_low();
    holdsEngine_ = up_ = false;
    voices_.clear();
}

int NativeVoices::restart(const VoiceSettings& settings) {
    if (!up_)
        return LUMEXTTS_NATIVE_DOWN;
    {
        const std::lock_guard lock(engineMutex);
        tts_close_low();
        if (tts_init_low(folder_->dictionaries().c_str()) != 0) {
            platform::logLine("speech", "Velt TTS initialize error");
            --engineHolders;
            holdsEngine_ = false;
        }
    }
    if (!holdsEngine_) {
        release();
        return LUMEXTTS_NATIVE_START;
    }
    lastUsed_ = 0;
    apply(settings);
    return LUMEXTTS_OK;
}

void NativeVoices::apply(const VoiceSettings& settings) {
    if (up_ && lastUsed_ < count())
        setFactors(*voices_[lastUsed_].synthesizer, settings);
}

int NativeVoices::speak(int voice, const VoiceSettings& settings, const std::string& text,
                        const OutputFormat& format, std::string& bytes) {
    bytes.clear();
    if (!up_)
        return LUMEXTTS_NATIVE_DOWN;
    const std::string japanese = toJapanese(text);
    if (japanese.size() >= kTextLimit)
        return LUMEXTTS_SYNTHESIS;
    std::string symbols;
    {
        const std::lock_guard lock(engineMutex);
        symbols = symbolsOf(japanese);
    }
    if (symbols.empty())
        return LUMEXTTS_SYNTHESIS;

    CVtrKP& synthesizer = *voices_[voice].synthesizer;
    if (voice != lastUsed_) {
        setFactors(synthesizer, settings);
        lastUsed_ = voice;
    }
    long length = 0;
    if (synthesizer.Synthe(symbols.c_str(), nullptr, &length))
        return LUMEXTTS_SYNTHESIS;
    std::vector<int16_t> samples(length);
    if (synthesizer.Synthe(symbols.c_str(), samples.data(), &length))
        return LUMEXTTS_SYNTHESIS;
    if (!toFormat(samples, format, bytes))
        return LUMEXTTS_CONVERSION;
    amplify(bytes, format, voices_[voice].gain);
    return LUMEXTTS_OK;
}

SoundSource NativeVoices::sentences(int voice, const VoiceSettings& settings,
                                    const std::string& text, const OutputFormat& format,
                                    int& result) {
    std::string rest = toJapanese(text);
    result = !up_ ? LUMEXTTS_NATIVE_DOWN : LUMEXTTS_SYNTHESIS; // until there is something to hear
    if (!up_ || rest.size() >= kTextLimit)
        return [](std::string&) { return false; };

    return [=, this, &result, whole = holdsBackslash(rest)](std::string& bytes) mutable {
        while (!rest.empty()) {
            std::string sentence;
            const int spoken =
                speak(voice, settings, fromJapanese(takeSentence(rest, whole)), format, sentence);
            if (spoken == LUMEXTTS_SYNTHESIS && !whole)
                continue; // an empty line has nothing to say
            if (spoken) {
                result = spoken;
                return false;
            }
            if (result == LUMEXTTS_OK)
                bytes.append(pauseBetweenSentences(voice, format));
            result = LUMEXTTS_OK;
            bytes += sentence;
            return true;
        }
        return false;
    };
}

std::string NativeVoices::pauseBetweenSentences(int voice, const OutputFormat& format) const {
    const CVtrKP& synthesizer = *voices_[voice].synthesizer;
    const double seconds = synthesizer.GetSsDataPauseKuten() / synthesizer.GetSpeed() / 22050;
    const auto samples = static_cast<size_t>(seconds * format.rate);
    return std::string(samples * format.bits / 8, format.bits == 8 ? '\x80' : '\0');
}

std::string readingOf(const std::string& text) {
    const std::lock_guard lock(engineMutex);
    TTS_MORPHEME* list = nullptr;
    if (engineHolders == 0 || LS_tts_txt2morp(toJapanese(text).c_str(), &list) == -1 || !list)
        return text;
    std::string kana;
    for (const TTS_MORPHEME* word = list; word->surface; ++word)
        kana += word->reading && *word->reading ? word->reading : word->surface;
    LS_tts_morp_free(&list);
    return fromJapanese(kana);
}

} // namespace speech
