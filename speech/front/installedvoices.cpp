#include "speech/front/installedvoices.h"

#include "speech/front/lumextts.h"
#include "speech/front/nativevoices.h"

#include "platform/core/process.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <memory>
#include <sstream>
#include <utility>

namespace speech {

namespace {

constexpr const char* kProgram = "espeak-ng";
constexpr double kFileGain = 2.5;
/// The program's own 100 uses the full scale; this leaves room for the gain of files.
constexpr double kAmplitudePerVolume = 0.36;
constexpr size_t kLongestText = 130'000; // bytes: about as much as the longest sound can say
constexpr unsigned kHighestPitch = 99;
constexpr size_t kWaveHeader = 44;
constexpr int kUsualWordsPerMinute = 175;

/// The program's own file, so that no shell takes part.
std::string findProgram() {
    const char* path = std::getenv("PATH");
    std::istringstream folders(path ? path : "");
    for (std::string folder; std::getline(folders, folder, ':');) {
        const std::string file = platform::joinPath(folder, kProgram);
        if (!folder.empty() && platform::isFile(file))
            return file;
    }
    return {};
}

/// A file that nobody else reads, gone with this object.
class TemporaryFile {
public:
    explicit TemporaryFile(const char* extension)
        : path_(platform::makeTemporaryFile("speech", extension)) {}
    ~TemporaryFile() {
        std::error_code ignored;
        std::filesystem::remove(path_, ignored);
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    const std::string& path() const { return path_; }

private:
    std::string path_;
};

bool writeText(const std::string& path, const std::string& text) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "wb"),
                                                               std::fclose);
    return file && std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
           std::fflush(file.get()) == 0;
}

/// A full stop that stands alone asks for a pause. Before a small letter the program would say
/// "dot", unless the line ends there.
std::string withPauses(std::string text) {
    constexpr std::string_view kLoneStop = " . ";
    for (size_t at = 0; (at = text.find(kLoneStop, at)) != text.npos;)
        text[at + kLoneStop.size() - 1] = '\n';
    return text;
}

/// Converts the program's wave file block by block.
bool readWave(const std::string& path, const OutputFormat& format, std::string& bytes) {
    constexpr size_t kBlock = 16384;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "rbe"),
                                                               std::fclose);
    char header[kWaveHeader];
    if (!file || std::fread(header, sizeof header, 1, file.get()) != 1 ||
        std::memcmp(header, "RIFF", 4) != 0)
        return false;
    std::error_code failed;
    const auto length = (std::filesystem::file_size(path, failed) - kWaveHeader) / sizeof(int16_t);
    FormatConverter converter(format);
    if (failed || length > kLongestSound || !converter.isReady())
        return false;
    bytes.clear();
    try {
        converter.reserve(static_cast<long>(length), bytes);
    } catch (const std::bad_alloc&) {
        return false;
    }
    std::vector<int16_t> block(kBlock);
    while (const size_t count = std::fread(block.data(), sizeof(int16_t), kBlock, file.get()))
        converter.append(std::span(block).first(count), bytes);
    converter.finish(bytes);
    return true;
}

} // namespace

/// Rows of "priority language age/gender name file (others)".
void InstalledVoices::addVoices(const char* command, Language language,
                                std::vector<Voice>& voices) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> list(popen(command, "re"), pclose);
    char row[512];
    while (list && std::fgets(row, sizeof row, list.get())) {
        std::istringstream fields(row);
        std::string priority, code, gender;
        Voice voice{.language = language};
        fields >> priority >> code >> gender >> voice.name >> voice.id;
        // "mb/" voices need data that is not free, "!v/" are colours of others.
        if (!fields || !std::isdigit(static_cast<unsigned char>(priority[0])) ||
            voice.id.starts_with("mb/") || voice.id.starts_with("!v/"))
            continue;
        std::replace(voice.name.begin(), voice.name.end(), '_', ' ');
        voices.push_back(voice);
    }
}

std::vector<InstalledVoices::Voice> InstalledVoices::listVoices() {
    std::vector<Voice> voices;
    addVoices("espeak-ng --voices=en 2>/dev/null", Language::English, voices);
    addVoices("espeak-ng --voices=ja 2>/dev/null", Language::Japanese, voices);
    return voices;
}

int InstalledVoices::start() {
    release();
    if (!findProgram().empty()) {
        // Each dialog that speaks has voices of its own, and asking takes a while.
        static const std::vector<Voice> installed = listVoices();
        voices_ = installed;
    }
    if (voices_.empty())
        return kTtsInstalledStart;
    words_.emplace(platform::joinPath(platform::dataFolder(), "VELTTTS/words.txt"));
    return kTtsOk;
}

void InstalledVoices::release() {
    speaker_ = {};
    voices_.clear();
    words_.reset();
}

int InstalledVoices::synthesize(int voice, const VoiceSettings& settings, const std::string& text,
                                const OutputFormat& format, std::string& bytes) const {
    if (!isUp())
        return kTtsInstalledDown;
    if (text.size() > kLongestText)
        return kTtsInstalledOutput;
    const Voice& chosen = voices_[voice];
    std::string spoken = words_->replaceIn(text, chosen.language);
    if (chosen.language == Language::Japanese)
        spoken = readingOf(spoken); // it reads no kanji
    else
        spoken = withPauses(spoken);
    // The range of the pitch has no option, only a command in the text.
    if (settings.accent != VoiceSettings().accent)
        spoken.insert(0, '\x01' + std::to_string(settings.accent) + 'R');

    const TemporaryFile words(".txt"), wave(".wav");
    // From a third to three times the usual speed.
    const double rate = static_cast<double>(settings.speed) / 5 - 10;
    const int wordsPerMinute = static_cast<int>(kUsualWordsPerMinute * std::pow(3, rate / 10));
    // Rounded up, because its 0 is silence.
    const int amplitude = static_cast<int>(std::ceil(settings.volume * kAmplitudePerVolume));
    platform::Process program;
    if (!writeText(words.path(), spoken) ||
        !program.start(findProgram(),
                       {"-v", chosen.id, "-s", std::to_string(std::clamp(wordsPerMinute, 80, 450)),
                        "-p", std::to_string(std::min(settings.pitch, kHighestPitch)), "-a",
                        std::to_string(amplitude), "-b", "1", "-f", words.path(), "-w",
                        wave.path()}) ||
        !program.waitForEnd() || program.exitCode() != 0)
        return kTtsInstalledOutput;
    return readWave(wave.path(), format, bytes) ? kTtsOk : kTtsInstalledOutput;
}

int InstalledVoices::speak(int voice, const VoiceSettings& settings, const std::string& text,
                           const OutputFormat& format) {
    speaker_ = {};
    std::string bytes;
    if (const int result = synthesize(voice, settings, text, format, bytes))
        return result;
    speaker_ = std::jthread([bytes = std::move(bytes), format](std::stop_token stop) mutable {
        play(
            [&](std::string& out) {
                out = std::exchange(bytes, {});
                return !out.empty();
            },
            format, stop);
    });
    return kTtsOk;
}

int InstalledVoices::makeSamples(int voice, const VoiceSettings& settings, const std::string& text,
                                 const OutputFormat& format, std::string& bytes) {
    if (const int result = synthesize(voice, settings, text, format, bytes))
        return result;
    // Files exist in the two formats that the robot plays.
    if (format.rate == kFormats[kTts22050x16].rate)
        return kTtsRefused;
    amplify(bytes, format, kFileGain);
    return kTtsOk;
}

} // namespace speech
