#pragma once

#include "speech/front/enginefolder.h"
#include "speech/front/speechsound.h"
#include "speech/synth/vtrkp.h"

#include <memory>
#include <string>
#include <vector>

namespace speech {

/// Our own Japanese voices, over the one text engine of the process. Results are those of the
/// speech front.
class NativeVoices {
public:
    ~NativeVoices() { release(); }

    int start(const VoiceSettings& settings);
    void release();
    /// Makes the engine read its dictionaries again.
    int restart(const VoiceSettings& settings);
    bool isUp() const { return up_; }

    int count() const { return static_cast<int>(voices_.size()); }
    const std::string& name(int index) const { return voices_[index].name; }
    /// Reaches the voice that spoke last at once, and others when they speak.
    void apply(const VoiceSettings& settings);

    /// Refuses a sound longer than kLongestSound before any of it is made.
    int speak(int voice, const VoiceSettings& settings, const std::string& text,
              const OutputFormat& format, std::string& bytes);
    /// The same sentence by sentence, so that the first is heard while the next is made. The first
    /// failure ends the sound and is left in `result`.
    SoundSource sentences(int voice, const VoiceSettings& settings, const std::string& text,
                          const OutputFormat& format, int& result);

    const std::string& dictionaryFolder() const { return folder_->dictionaries(); }

private:
    struct Voice {
        std::string name;
        std::unique_ptr<CVtrKP> synthesizer;
    };

    int loadVoices();
    CVtrKP& use(int voice, const VoiceSettings& settings);

    bool up_ = false;
    bool holdsEngine_ = false;
    std::unique_ptr<EngineFolder> folder_;
    std::vector<Voice> voices_;
    int lastUsed_ = 0;
};

/// What the voices are given for a text: as much as could be converted. Empty for a text that the
/// engine has no room for, and while no engine is up.
std::string symbolsOf(std::string_view text);

/// The text in kana, for voices that know no kanji. The text itself while no engine is up.
std::string readingOf(const std::string& text);

} // namespace speech
