#pragma once

#include "speech/front/speechsound.h"
#include "speech/front/wordlist.h"

#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace speech {

/// The voices that are installed on the computer, spoken by a program of their own. Results are
/// those of the speech front; texts are UTF-8.
class InstalledVoices {
public:
    ~InstalledVoices() { release(); }

    int start();
    void release();
    bool isUp() const { return words_.has_value(); }

    int count() const { return static_cast<int>(voices_.size()); }
    const std::string& name(int index) const { return voices_[index].name; }

    /// Returns at once; what was being spoken stops.
    int speak(int voice, const VoiceSettings& settings, const std::string& text,
              const OutputFormat& format);
    /// Samples for files and the robot, louder than they are spoken here.
    int makeSamples(int voice, const VoiceSettings& settings, const std::string& text,
                    const OutputFormat& format, std::string& bytes);

    /// Null without a word list.
    WordList* words() { return words_ ? &*words_ : nullptr; }

private:
    struct Voice {
        std::string name, id;
        Language language;
    };

    static std::vector<Voice> listVoices();
    static void addVoices(const char* command, Language language, std::vector<Voice>& voices);
    int synthesize(int voice, const VoiceSettings& settings, const std::string& text,
                   const OutputFormat& format, std::string& bytes) const;

    std::vector<Voice> voices_;
    std::optional<WordList> words_;
    std::jthread speaker_;
};

} // namespace speech
