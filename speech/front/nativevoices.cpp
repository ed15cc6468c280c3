#include "speech/front/nativevoices.h"

#include "speech/front/japanese.h"
#include "speech/front/lumextts.h"
#include "speech/front/passages.h"
#include "speech/front/spokentext.h"
#include "speech/front/userdictionary.h"
#include "speech/tts/velt_tts.h"

#include "platform/files/log.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <mutex>
#include <sstream>
#include <utility>

namespace speech {

namespace {

constexpr size_t kMostVoices = 20;
constexpr size_t kTextLimit = 502400; // with the final NUL
constexpr int kSymbolLimit = 1702400;

// The text engine is one for the whole process, and windows and workers speak at the same time.
std::mutex engineMutex;
int engineHolders = 0;

/// Damaged words of the owner do not cost the voices.
bool startEngine(const std::string& dictionaries) {
    if (dictionaries.empty())
        return false;
    return tts_init_low(dictionaries.c_str()) == 0 ||
           (UserDictionary::replaceDamaged(dictionaries) &&
            tts_init_low(dictionaries.c_str()) == 0);
}

void setFactors(CVtrKP& voice, const VoiceSettings& settings) {
    const auto factor = [](unsigned value) { return static_cast<float>(value) * 2 / 100; };
    voice.SetSpeed(factor(settings.speed));
    voice.SetPitch(factor(settings.pitch));
    voice.SetAccent(factor(settings.accent));
    voice.SetVolume(factor(settings.volume));
}

/// The symbols of the text's first sentence. Empty for a text that has no second one, that may be
/// too long, or that holds tags or songs, which reach over several.
std::string openingSymbolsOf(std::string_view text) {
    constexpr int kMoreSentences = 1;
    constexpr size_t kOpening = 1024; // bytes: more than the analyser's longest sentence
    if (text.size() >= kTextLimit || text.find('\\') != text.npos)
        return {};
    std::string japanese =
        toSpokenJapanese(text.substr(0, platform::wholeCharacters(text, kOpening)));
    const std::lock_guard lock(engineMutex);
    int slot = 0;
    TTS_REQUEST request{kTtsStripTags, japanese.data()};
    TTS_RESULT* words = nullptr;
    std::string symbols;
    if (tts_txt2symb(&slot, &request, &words, 0) == kMoreSentences)
        for (const TTS_RESULT* word = words; word && word->text; word = word->next)
            symbols += word->text;
    tts_free_data(&words);
    return symbols;
}

/// Speaks passages one after the other as one sound. Each is measured before it is made.
class Reading {
public:
    Reading(CVtrKP& synthesizer, double gain, const OutputFormat& format)
        : synthesizer_(synthesizer), voiceGain_(gain), format_(format), converter_(format) {}

    /// None for a text without symbols.
    std::vector<Passage> passagesOf(std::string symbols) const {
        if (symbols.empty())
            return {};
        return cutIntoPassages(
            withSongsAsLoudAsSpeech(std::move(symbols), synthesizer_.GetVolume()));
    }

    /// The passage's length; nothing when it cannot be spoken or makes the whole too long.
    std::optional<long> measure(const Passage& passage) {
        long length = 0;
        if (synthesizer_.Synthe(passage.symbols.c_str(), nullptr, &length))
            return {};
        measured_ += length;
        return measured_ <= kLongestSound ? std::optional(length) : std::nullopt;
    }

    void reserve(std::string& bytes) const { converter_.reserve(measured_, bytes); }

    int append(const Passage& passage, long length, std::string& bytes) {
        // Each synthesis has 256 samples of room at both ends, which would lengthen the pause.
        constexpr long kMargins = 512;
        if (!converter_.isReady())
            return kTtsConversion;
        samples_.resize(length);
        if (length > 0 && !synthesize(passage))
            return kTtsSynthesis;
        const long skipped = passage.follows ? std::min(kMargins, length) : 0;
        const size_t start = bytes.size();
        converter_.append(std::span(samples_).subspan(skipped), bytes);
        amplify(std::span(bytes).subspan(start), format_, gain_);
        return kTtsOk;
    }

    void finish(std::string& bytes) {
        const size_t start = bytes.size();
        converter_.finish(bytes);
        amplify(std::span(bytes).subspan(start), format_, gain_);
    }

private:
    /// Fills `samples_`. A passage that is too loud for them, as songs can be, is made softer as a
    /// whole: its gain is lower, and where the synthesizer had to cut off peaks it sings again.
    bool synthesize(const Passage& passage) {
        constexpr int kFullScale = 32767, kLoudest = 30000; // the converter can add to a peak
        constexpr float kSoftest = 0.001f;
        int peak = kFullScale;
        float level = 1;
        for (; peak >= kFullScale && level > kSoftest; level /= 4) {
            long length = static_cast<long>(samples_.size());
            synthesizer_.SetLevel(level);
            const int16_t result =
                synthesizer_.Synthe(passage.symbols.c_str(), samples_.data(), &length);
            synthesizer_.SetLevel(1);
            if (result)
                return false;
            const auto [lowest, highest] = std::minmax_element(samples_.begin(), samples_.end());
            peak = std::max({-int{*lowest}, int{*highest}, 1});
            gain_ = std::min(voiceGain_ / level, double{kLoudest} / peak);
        }
        return true;
    }

    CVtrKP& synthesizer_;
    const double voiceGain_;
    double gain_ = 1; // of the last passage
    const OutputFormat format_;
    FormatConverter converter_;
    std::vector<int16_t> samples_;
    long measured_ = 0;
};

int readWhole(Reading& reading, const std::string& text, std::string& bytes) {
    const std::vector<Passage> passages = reading.passagesOf(symbolsOf(text));
    if (passages.empty())
        return kTtsSynthesis;
    std::vector<long> lengths;
    for (const Passage& passage : passages) {
        const std::optional<long> length = reading.measure(passage);
        if (!length)
            return kTtsSynthesis;
        lengths.push_back(*length);
    }
    reading.reserve(bytes);
    for (size_t i = 0; i < passages.size(); ++i)
        if (const int result = reading.append(passages[i], lengths[i], bytes))
            return result;
    reading.finish(bytes);
    return kTtsOk;
}

/// Gives a text passage by passage. The first sentence is converted ahead of the whole text, so
/// that it is heard at once however much follows.
class Recital {
public:
    Recital(CVtrKP& synthesizer, double gain, const OutputFormat& format, std::string text)
        : reading_(synthesizer, gain, format),
          text_(std::move(text)),
          passages_(reading_.passagesOf(openingSymbolsOf(text_))) {
        // An empty first line is no passage of the whole text.
        std::erase_if(passages_, [](const Passage& passage) { return passage.symbols.empty(); });
    }

    bool atEnd() const { return whole_ && next_ >= passages_.size(); }

    int appendNext(std::string& bytes) {
        if (!whole_ && next_ == passages_.size()) {
            passages_ = reading_.passagesOf(symbolsOf(text_));
            whole_ = true;
            if (passages_.empty())
                return kTtsSynthesis;
        }
        if (next_ < passages_.size()) {
            const Passage& passage = passages_[next_++];
            const std::optional<long> length = reading_.measure(passage);
            if (const int result =
                    length ? reading_.append(passage, *length, bytes) : int{kTtsSynthesis})
                return result;
        }
        if (atEnd())
            reading_.finish(bytes);
        return kTtsOk;
    }

private:
    Reading reading_;
    std::string text_;
    std::vector<Passage> passages_;
    size_t next_ = 0;
    bool whole_ = false;
};

/// The result of the work, where a lack of memory is a failed synthesis.
template <class Work>
int withinMemory(Work&& work) {
    try {
        return work();
    } catch (const std::bad_alloc&) {
        return kTtsSynthesis;
    }
}

} // namespace

int NativeVoices::start(const VoiceSettings& settings) {
    lastUsed_ = 0;
    {
        const std::lock_guard lock(engineMutex);
        folder_ = std::make_unique<EngineFolder>();
        if (engineHolders == 0 && !startEngine(folder_->dictionaries())) {
            platform::logLine("speech", "Velt TTS initialize error");
            return kTtsNativeStart;
        }
        ++engineHolders;
        holdsEngine_ = true;
    }
    if (loadVoices() != kTtsOk) {
        release();
        return kTtsNativeStart;
    }
    up_ = true;
    apply(settings);
    return kTtsOk;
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
            return kTtsNativeStart;
        voices_.push_back({name, std::move(synthesizer)});
    }
    return kTtsOk;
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
        return kTtsNativeDown;
    {
        const std::lock_guard lock(engineMutex);
        tts_close_low();
        if (!startEngine(folder_->dictionaries())) {
            platform::logLine("speech", "Velt TTS initialize error");
            --engineHolders;
            holdsEngine_ = false;
        }
    }
    if (!holdsEngine_) {
        release();
        return kTtsNativeStart;
    }
    lastUsed_ = 0;
    apply(settings);
    return kTtsOk;
}

void NativeVoices::apply(const VoiceSettings& settings) {
    if (up_ && lastUsed_ < count())
        setFactors(*voices_[lastUsed_].synthesizer, settings);
}

CVtrKP& NativeVoices::use(int voice, const VoiceSettings& settings) {
    CVtrKP& synthesizer = *voices_[voice].synthesizer;
    if (std::exchange(lastUsed_, voice) != voice)
        setFactors(synthesizer, settings);
    return synthesizer;
}

int NativeVoices::speak(int voice, const VoiceSettings& settings, const std::string& text,
                        const OutputFormat& format, std::string& bytes) {
    bytes.clear();
    if (!up_)
        return kTtsNativeDown;
    return withinMemory([&] {
        Reading reading(use(voice, settings), gainOfVoice(name(voice)), format);
        return readWhole(reading, text, bytes);
    });
}

SoundSource NativeVoices::sentences(int voice, const VoiceSettings& settings,
                                    const std::string& text, const OutputFormat& format,
                                    int& result) {
    std::shared_ptr<Recital> recital;
    result = !up_ ? kTtsNativeDown : withinMemory([&]() -> int {
        recital =
            std::make_shared<Recital>(use(voice, settings), gainOfVoice(name(voice)), format, text);
        return kTtsOk;
    });
    return [=, &result](std::string& bytes) {
        if (result || recital->atEnd())
            return false;
        result = withinMemory([&] { return recital->appendNext(bytes); });
        return result == kTtsOk;
    };
}

std::string symbolsOf(std::string_view text) {
    const std::string japanese = toSpokenJapanese(text);
    if (japanese.size() >= kTextLimit)
        return {};
    const std::lock_guard lock(engineMutex);
    static std::vector<char> symbols(kSymbolLimit);
    symbols[0] = 0;
    if (const int result = tts_txt2symb_low(japanese.c_str(), symbols.data(), kSymbolLimit))
        platform::logLine("speech", "text conversion ended with %d", result);
    return symbols.data();
}

std::string readingOf(const std::string& text) {
    const std::lock_guard lock(engineMutex);
    if (engineHolders == 0)
        return text;
    // Line by line, because the list of words ends at a line without any.
    std::istringstream lines(toSpokenJapanese(text));
    std::string kana;
    for (std::string line; std::getline(lines, line);) {
        std::erase(line, '\r');
        if (line.empty())
            continue;
        TtsMorpheme* list = nullptr;
        LS_tts_txt2morp(line.c_str(), &list);
        if (!list)
            return text;
        if (!kana.empty())
            kana += '\n';
        for (const TtsMorpheme* word = list; word->surface; ++word)
            kana += word->reading && *word->reading ? word->reading : word->surface;
        LS_tts_morp_free(&list);
    }
    return fromJapanese(kana);
}

} // namespace speech
