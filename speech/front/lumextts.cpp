#include "speech/front/lumextts.h"

#include "speech/front/installedvoices.h"
#include "speech/front/nativevoices.h"
#include "speech/front/userdictionary.h"

#include "linkclient/lumex.h"
#include "platform/files/files.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <thread>

using namespace speech;

namespace {

constexpr size_t kNameSize = 256;
constexpr unsigned kHighestSetting = 100;
constexpr const char* kEngineName = "Velt TTS";
constexpr const char* kInstalledParts[] = {"Noun", "Verb", "Modifier", "Function", "Interjection"};

/// Cut at the end of a character.
void copyName(char* out, const std::string& text) {
    platform::copyToField(out, kNameSize, text);
}

bool isPlain(const std::string& text) {
    return !text.empty() && std::none_of(text.begin(), text.end(), [](char c) {
        return static_cast<unsigned char>(c) < 0x20;
    });
}

/// What a Japanese voice can read without a dictionary.
bool isKana(const std::string& text) {
    const std::u16string wide = platform::toWide(text);
    return !wide.empty() && std::all_of(wide.begin(), wide.end(),
                                        [](char16_t c) { return c >= 0x3041 && c <= 0x30FF; });
}

} // namespace

class CLUMEXTTS::Front {
public:
    explicit Front(bool nativeFiles) : nativeFiles_(nativeFiles) {}

    int init() {
        settings_ = {};
        format_ = kTts16000x16;
        voice_ = 0;
        // Another program lists the installed voices, while our dictionaries load.
        std::jthread listing([this] { installed_.start(); });
        native_.start(settings_);
        listing.join();
        return isUp() ? kTtsOk : kTtsNoEngine;
    }

    void end() {
        native_.release();
        installed_.release();
    }

    bool isUp() const { return native_.isUp() || installed_.isUp(); }
    int voiceCount() const { return native_.count() + installed_.count(); }

    std::string voiceName(int index) const {
        if (index >= native_.count())
            return installed_.name(index - native_.count());
        return std::string(kEngineName) + "(" + native_.name(index) + ")";
    }

    E_LUMEXTTS_ENGINE kindOf(int index) const {
        if (index < 0 || index >= voiceCount())
            return kTtsEngineNone;
        return index < native_.count() ? kTtsEngineNative : kTtsEngineInstalled;
    }

    int set(unsigned VoiceSettings::*setting, unsigned value) {
        if (value > kHighestSetting)
            return kTtsRefused;
        settings_.*setting = value;
        native_.apply(settings_);
        return kTtsOk;
    }

    int speak(const std::string& text) {
        const OutputFormat& format = kFormats[format_];
        switch (kindOf(voice_)) {
        case kTtsEngineNative: {
            int result;
            const SoundSource sentences =
                native_.sentences(voice_, settings_, text, format, result);
            play(sentences, format);
            return result;
        }
        case kTtsEngineInstalled:
            return installed_.speak(voice_ - native_.count(), settings_, text, format);
        default:
            return kTtsRefused;
        }
    }

    int speakThrough(CLUMEX& robot, const std::string& text) {
        const int speaker = robot.IsConnect() ? robot.GetStateNetAudio() : 0;
        if (speaker != kAudioStopped && speaker != kAudioRunning)
            return kTtsRefused;
        const std::string path = platform::makeTemporaryFile("speech", ".wav");
        const bool sent = !path.empty() && makeWaveFile(text, path) == kTtsOk &&
                          robot.AudioSendWAVFile(path.c_str()) == 0;
        std::error_code ignored;
        std::filesystem::remove(path, ignored);
        return sent ? kTtsOk : kTtsRefused;
    }

    /// Samples in the output format, for files and buffers.
    int makeSamples(const std::string& text, std::string& bytes) {
        const OutputFormat& format = kFormats[format_];
        switch (kindOf(voice_)) {
        case kTtsEngineNative:
            return nativeFiles_ ? native_.speak(voice_, settings_, text, format, bytes)
                                : int{kTtsRefused};
        case kTtsEngineInstalled:
            return installed_.makeSamples(voice_ - native_.count(), settings_, text, format, bytes);
        default:
            return kTtsRefused;
        }
    }

    int makeWaveFile(const std::string& text, const std::string& path) {
        std::string bytes;
        if (const int result = makeSamples(text, bytes))
            return result;
        if (saveWave(path, bytes, kFormats[format_]))
            return kTtsOk;
        return kindOf(voice_) == kTtsEngineNative ? kTtsWaveFile : kTtsRefused;
    }

    int makePcmData(const std::string& text, char* buffer, int* length, int size) {
        std::string bytes;
        if (const int result = makeSamples(text, bytes))
            return result;
        if (size < 0 || bytes.size() > static_cast<size_t>(size))
            return kindOf(voice_) == kTtsEngineNative ? kTtsTooLarge : kTtsRefused;
        std::memcpy(buffer, bytes.data(), bytes.size());
        *length = static_cast<int>(bytes.size());
        return kTtsOk;
    }

    // --- words ---

    enum class Field { Word, Reading, Part };

    int wordCount(E_LUMEXTTS_LEXICON lexicon, int& count) {
        if (lexicon == kTtsLexiconNative)
            return dictionary().count(count);
        return withWords(lexicon, [&](WordList& words, Language language) {
            count = static_cast<int>(words.of(language).size());
            return kTtsOk;
        });
    }

    int wordField(E_LUMEXTTS_LEXICON lexicon, int index, Field field, std::string& text) {
        if (lexicon == kTtsLexiconNative) {
            const UserDictionary words = dictionary();
            return field == Field::Word      ? words.word(index, text)
                   : field == Field::Reading ? words.reading(index, text)
                                             : words.part(index, text);
        }
        return withWords(lexicon, [&](WordList& words, Language language) {
            const auto all = words.of(language);
            if (index < 0 || index >= static_cast<int>(all.size()))
                return kTtsNoWord;
            const WordList::Word& word = all[index];
            text = field == Field::Word      ? word.text
                   : field == Field::Reading ? word.reading
                                             : kInstalledParts[word.part];
            return kTtsOk;
        });
    }

    int addWord(E_LUMEXTTS_LEXICON lexicon, const std::string& word, const std::string& reading,
                int part) {
        if (lexicon == kTtsLexiconNative) {
            const int result = dictionary().add(word, reading, part);
            return result ? result : native_.restart(settings_);
        }
        return withWords(lexicon, [&](WordList& words, Language language) {
            if (part < 0 || part > kTtsPartInterjection)
                return kTtsWordPart;
            const bool readable =
                language == Language::Japanese ? isKana(reading) : isPlain(reading);
            return isPlain(word) && readable && words.add({word, reading, language, part})
                       ? kTtsOk
                       : kTtsWordReading;
        });
    }

    int deleteWord(E_LUMEXTTS_LEXICON lexicon, int index) {
        if (lexicon == kTtsLexiconNative) {
            const int result = dictionary().remove(index);
            return result ? result : native_.restart(settings_);
        }
        return withWords(lexicon, [&](WordList& words, Language language) {
            return words.remove(language, index) ? kTtsOk : kTtsNoWord;
        });
    }

    int voice_ = 0;
    int format_ = kTts16000x16;
    VoiceSettings settings_;

private:
    UserDictionary dictionary() const { return UserDictionary(EngineFolder().dictionaries()); }

    template <class Work>
    int withWords(E_LUMEXTTS_LEXICON lexicon, Work&& work) {
        if (lexicon != kTtsLexiconJapanese && lexicon != kTtsLexiconEnglish)
            return kTtsNoLexiconKind;
        WordList* words = installed_.words();
        if (!words)
            return kTtsNoWords;
        return work(*words,
                    lexicon == kTtsLexiconJapanese ? Language::Japanese : Language::English);
    }

    bool nativeFiles_;
    NativeVoices native_;
    InstalledVoices installed_;
};

CLUMEXTTS::CLUMEXTTS(int noNativeFiles) : front_(std::make_shared<Front>(noNativeFiles == 0)) {}
CLUMEXTTS::~CLUMEXTTS() = default;

int CLUMEXTTS::Init() {
    return front_->init();
}

int CLUMEXTTS::End() {
    front_->end();
    return kTtsOk;
}

int CLUMEXTTS::GetTTSEngineNum(int& count) {
    count = front_->voiceCount();
    return front_->isUp() ? kTtsOk : kTtsNoEngine;
}

int CLUMEXTTS::GetTTSEngineName(int index, char* name) {
    if (!front_->isUp())
        return kTtsNoEngine;
    if (index < 0 || index >= front_->voiceCount())
        return kTtsRefused;
    copyName(name, front_->voiceName(index));
    return kTtsOk;
}

int CLUMEXTTS::GetTTSEngineKind(int index) {
    return front_->kindOf(index);
}

int CLUMEXTTS::GetVoiceEngine(int* index) {
    *index = front_->voice_;
    return kTtsOk;
}

int CLUMEXTTS::SetVoiceEngine(int index) {
    if (index < 0 || index >= front_->voiceCount())
        return kTtsRefused;
    front_->voice_ = index;
    return kTtsOk;
}

int CLUMEXTTS::SetVoiceSpeed(unsigned value) {
    return front_->set(&VoiceSettings::speed, value);
}
int CLUMEXTTS::SetVoicePitch(unsigned value) {
    return front_->set(&VoiceSettings::pitch, value);
}
int CLUMEXTTS::SetVoiceAccent(unsigned value) {
    return front_->set(&VoiceSettings::accent, value);
}
int CLUMEXTTS::SetVoiceVolume(unsigned value) {
    return front_->set(&VoiceSettings::volume, value);
}
unsigned CLUMEXTTS::GetVoiceSpeed() {
    return front_->settings_.speed;
}
unsigned CLUMEXTTS::GetVoicePitch() {
    return front_->settings_.pitch;
}
unsigned CLUMEXTTS::GetVoiceAccent() {
    return front_->settings_.accent;
}
unsigned CLUMEXTTS::GetVoiceVolume() {
    return front_->settings_.volume;
}

int CLUMEXTTS::SetOutputFormat(int format) {
    if (format < kTts22050x16 || format > kTts8000x8)
        return kTtsRefused;
    front_->format_ = format;
    return kTtsOk;
}

int CLUMEXTTS::GetOutputFormat() {
    return front_->format_;
}

int CLUMEXTTS::Speak(CLUMEX* robot, const char* text) {
    return robot ? front_->speakThrough(*robot, text) : front_->speak(text);
}

int CLUMEXTTS::MakeWaveFile(const char* text, const char* path) {
    return front_->makeWaveFile(text, path);
}

int CLUMEXTTS::MakePcmData(const char* text, char* buffer, int* length, int size) {
    return front_->makePcmData(text, buffer, length, size);
}

int CLUMEXTTS::GetWordNumInLexicon(E_LUMEXTTS_LEXICON lexicon, int& count) {
    return front_->wordCount(lexicon, count);
}

int CLUMEXTTS::GetWordInLexicon(E_LUMEXTTS_LEXICON lexicon, int index, char* word) {
    std::string text;
    const int result = front_->wordField(lexicon, index, Front::Field::Word, text);
    copyName(word, text);
    return result;
}

int CLUMEXTTS::GetPronunciationInLexicon(E_LUMEXTTS_LEXICON lexicon, int index, char* reading) {
    std::string text;
    const int result = front_->wordField(lexicon, index, Front::Field::Reading, text);
    copyName(reading, text);
    return result;
}

int CLUMEXTTS::GetPartInLexicon(E_LUMEXTTS_LEXICON lexicon, int index, char* part) {
    std::string text;
    const int result = front_->wordField(lexicon, index, Front::Field::Part, text);
    copyName(part, text);
    return result;
}

int CLUMEXTTS::AddWordInLexicon(E_LUMEXTTS_LEXICON lexicon, char* word, char* reading,
                                E_LUMEXTTS_PART part) {
    return front_->addWord(lexicon, word, reading, part);
}

int CLUMEXTTS::DeleteWordInLexicon(E_LUMEXTTS_LEXICON lexicon, int index) {
    return front_->deleteWord(lexicon, index);
}
