#include "speech/voicebuilder/voicefile.h"

#include "speech/synth/moras.h"
#include "speech/synth/mulaw.h"
#include "speech/synth/voicedatabase.h"
#include "speech/voicebuilder/fft.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <numbers>
#include <set>
#include <stdexcept>

namespace voicebuilder {

namespace {

constexpr double kPi = std::numbers::pi;

constexpr float kLowestPitch = 130; // songs and fixed phrases are written for this one,
constexpr int kPauseStop = 28000;   // and for this pause
constexpr int kPauseComma = 8500;
constexpr int kPauseSemicolon = 4000;
constexpr float kDeclination = 1.6f; // Hz a mora

constexpr int kMostPulses = 380;
constexpr int kVowelGain = 140;    // of 255, for a frame as loud as a vowel
constexpr double kGainUnit = 0.02; // of a voiced frame
constexpr double kNoiseOfGainOne = 256 * 9459.5 / 8192 / 1260; // mean of the synthesizer's noise
constexpr double kUsualLevel = 74;

class Block {
public:
    explicit Block(uint32_t tag) { add(tag); }

    template <class Value>
    void add(Value value) {
        bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void add(const std::string& bytes) { bytes_ += bytes; }
    size_t size() const { return bytes_.size(); }

    void writeTo(std::ostream& out) const {
        const auto size = static_cast<uint32_t>(bytes_.size());
        out.write(reinterpret_cast<const char*>(&size), sizeof size);
        out << bytes_;
    }

private:
    std::string bytes_;
};

uint16_t offset(size_t value, const char* what) {
    if (value > 65535)
        throw std::runtime_error(std::string("too many ") + what +
                                 " for one voice file: " + std::to_string(value));
    return static_cast<uint16_t>(value);
}

/// A block that begins with a table of the places of its entries.
Block tableBlock(uint32_t tag, const std::vector<std::string>& entries, const char* what) {
    Block block(tag);
    block.add(static_cast<int32_t>(entries.size()));
    size_t at = 8 + 2 * entries.size();
    for (const std::string& entry : entries) {
        block.add(offset(at, what));
        at += entry.size();
    }
    for (const std::string& entry : entries)
        block.add(entry);
    return block;
}

/// What the synthesizer's smoothing leaves of each frequency.
const std::vector<double>& smoothingGain() {
    static const std::vector<double> gain = [] {
        synth::Wave impulse{};
        constexpr int16_t kHeight = 16000;
        impulse[64] = kHeight;
        const synth::Wave smooth = synth::smoothed(impulse);
        std::vector<double> power = powerSpectrum({smooth.begin(), smooth.end()}, 2 * (kBins - 1));
        for (double& value : power)
            value = std::sqrt(value) / kHeight;
        return power;
    }();
    return gain;
}

/// Half of a symmetrical pulse at half the sample rate, for pulses one mean period apart.
std::vector<double> pulseValues(const std::vector<double>& power, double period) {
    constexpr int kHalf = 128;
    std::vector<double> magnitude(kHalf + 1);
    for (int i = 1; i <= kHalf; ++i) {
        const double hold = 2 * std::cos(kPi * i / (2 * (kBins - 1)));
        const double rumble = std::min(1.0, i / 2.5); // no step when the voice begins
        magnitude[i] = std::sqrt(power[i] * period) / hold / smoothingGain()[i] * rumble;
    }
    std::vector<double> values(kHalf);
    double sum = 0, weight = 0;
    const auto taper = [](int k) {
        return k < 88 ? 1.0 : 0.5 + 0.5 * std::cos(kPi * (k - 88) / 40);
    };
    for (int k = 0; k < kHalf; ++k) {
        double value = magnitude[kHalf] * (k % 2 ? -1 : 1);
        for (int i = 1; i < kHalf; ++i)
            value += 2 * magnitude[i] * std::cos(kPi * i * k / kHalf);
        values[k] = value / (2 * kHalf) * taper(k);
        sum += values[k] * (k ? 2 : 1);
        weight += taper(k) * (k ? 2 : 1);
    }
    for (int k = 0; k < kHalf; ++k)
        values[k] -= sum / weight * taper(k);
    return values;
}

/// Coarse steps for the few large values, fine ones for all.
std::string encodePulse(const std::vector<double>& values) {
    constexpr int kScales[] = {256, 64, 16, 4, 1};
    double peak = 0;
    for (const double value : values)
        peak = std::max(peak, std::abs(value));
    int finest = 4;
    while (finest > 1 && kScales[finest] * 4 < peak / 500) // 54 dB
        --finest;

    std::vector<int> rest(values.size());
    std::transform(values.begin(), values.end(), rest.begin(),
                   [](double value) { return static_cast<int>(std::lround(value)); });
    std::string bytes;
    for (int run = 0; run < 5; ++run) {
        std::string codes;
        for (int& value : rest) {
            int code = 0;
            const bool last = run == finest;
            if (last || (run < finest && std::abs(value) > 120 * kScales[run + 1]))
                code = std::clamp(static_cast<int>(std::lround(double(value) / kScales[run])), -127,
                                  127);
            value -= code * kScales[run];
            codes += static_cast<char>(code);
        }
        codes.erase(codes.find_last_not_of('\0') + 1);
        bytes += codes + '\x80';
    }
    return bytes;
}

/// `level` is the mean square that the filter makes at a gain of 1.
std::string encodeFilter(std::vector<double> power, double gain) {
    double mean = 0;
    for (const double value : power)
        mean += value / static_cast<double>(power.size());
    constexpr double kOne = 8192, kLargest = 3.99;
    for (double floor = 1e-5;; floor *= 2) {
        for (double& value : power)
            value += mean * floor;
        const Predictor predictor = predictorOf(power, synth::kFilterOrder);
        if (std::any_of(predictor.coefficients.begin(), predictor.coefficients.end(),
                        [](double a) { return std::abs(a) > kLargest; }))
            continue;
        const double output = std::sqrt(predictor.excitation) * gain / kNoiseOfGainOne;
        std::string bytes;
        const auto add = [&](double value) {
            const auto word = static_cast<int16_t>(std::clamp(std::lround(value), -32767L, 32767L));
            bytes.append(reinterpret_cast<const char*>(&word), sizeof word);
        };
        add(output);
        for (const double a : predictor.coefficients)
            add(a * kOne);
        return bytes;
    }
}

uint8_t gainByte(double gain) {
    return static_cast<uint8_t>(std::clamp(std::lround(gain), 1L, 255L));
}

double amplitude(double level) {
    return std::pow(10, level / 20);
}

/// All symbols that texts and songs use.
std::set<std::pair<char, char>> neededSymbols() {
    constexpr std::string_view kVoices = "aiueox", kMarks = ".,;?!", kWhispered = "AIUEO";
    std::set<std::pair<char, char>> symbols = {{'Q', 'Q'}};
    std::string consonants;
    for (const synth::MoraRow& row : synth::kMoraRows) {
        consonants += row.consonant;
        for (const char vowel : row.vowels)
            symbols.insert({row.consonant, vowel});
    }
    for (const char first : std::string(kVoices) + std::string(kMarks))
        for (const char second : kVoices)
            symbols.insert({first, second});
    for (const char first :
         std::string(kVoices) + std::string(kMarks) + std::string(kWhispered) + 'Q')
        for (const char second : consonants)
            symbols.insert({first, second});
    for (const char voice : kVoices)
        for (const char end : {'Q', '.', ',', ';'})
            symbols.insert({voice, end});
    return symbols;
}

/// Symbols whose sound is the same are one unit.
char soundAlike(char c) {
    constexpr std::string_view kMarks = ",;?!", kWhispered = "AIUEO";
    return kMarks.find(c) != kMarks.npos ? '.' : kWhispered.find(c) != kWhispered.npos ? 'I' : c;
}

class VoiceWriter {
public:
    VoiceWriter(const VoiceSpec& spec)
        : spec_(spec), maker_(spec), codebook_(maker_, spec.stretch) {
        for (const auto& [first, second] : neededSymbols())
            addSymbol(first, second);
        codebook_.build(kMostPulses);
    }

    void write(const std::string& notice, std::ostream& out) {
        const auto size = static_cast<uint32_t>(notice.size());
        out.write(reinterpret_cast<const char*>(&size), sizeof size);
        out << notice;
        for (const Block& block : {values(), durations(), unitNumbers(), units(), bursts(),
                                   noiseFilters(), voicedNoiseFilters(), pulses()})
            block.writeTo(out);
    }

private:
    struct StoredUnit {
        UnitSound sound;
        std::vector<int> frames; // of the codebook
        size_t burstOffset = 0;
    };

    void addSymbol(char first, char second) {
        const std::optional<UnitSound> sound = maker_.make(first, second);
        if (!sound)
            return;
        durations_.push_back({{first, second}, static_cast<int16_t>(sound->length)});
        if (sound->voiced.empty() && sound->noise.empty() && sound->burst.empty())
            return;
        const bool mora = synth::isKnownMora(first, second);
        const std::pair key = {soundAlike(first), mora ? second : soundAlike(second)};
        const auto [known, fresh] = numbers_.try_emplace(key, static_cast<int16_t>(units_.size()));
        unitNumbers_.push_back({{first, second}, known->second});
        if (!fresh)
            return;
        StoredUnit& unit = units_.emplace_back();
        unit.sound = *sound;
        for (const VoicedFrame& frame : sound->voiced)
            unit.frames.push_back(codebook_.add(frame));
        unit.burstOffset = burstBytes_.size();
        for (const double sample : sound->burst)
            burstBytes_ += static_cast<char>(synth::encodeMuLaw(static_cast<int16_t>(
                std::clamp(sample * amplitude(kUsualLevel - spec_.level), -32767.0, 32767.0))));
    }

    using Row = std::pair<std::pair<char, char>, int16_t>;
    static void addRows(Block& block, const std::vector<Row>& rows) {
        block.add(static_cast<int32_t>(rows.size()));
        for (const auto& [name, value] : rows) {
            block.add(name.first);
            block.add(name.second);
            block.add(value);
        }
    }

    Block values() const {
        Block block(0x12345678);
        block.add(kLowestPitch);
        block.add(static_cast<float>(spec_.basePitch));
        block.add(static_cast<float>(spec_.pitchRange));
        block.add(kDeclination);
        return block;
    }

    Block durations() const {
        Block block(0x10023004);
        block.add(kPauseSemicolon);
        block.add(kPauseComma);
        block.add(kPauseStop);
        addRows(block, durations_);
        return block;
    }

    Block unitNumbers() const {
        Block block(0x20315404);
        addRows(block, unitNumbers_);
        return block;
    }

    Block units() const {
        std::vector<std::string> records;
        for (const StoredUnit& unit : units_)
            records.push_back(record(unit));
        return tableBlock(0x32106543, records, "units");
    }

    std::string record(const StoredUnit& unit) const {
        const UnitSound& sound = unit.sound;
        std::string bytes;
        const auto addByte = [&](size_t value) { bytes += static_cast<char>(value); };
        const auto addWord = [&](size_t value) {
            addByte(value);
            addByte(value >> 8);
        };
        addByte(unit.frames.size());
        addByte(sound.noise.size());
        for (const size_t value :
             {size_t(sound.length), sound.burst.size(), size_t(sound.noiseLength),
              size_t(sound.voicedLength), size_t(sound.burstStart), size_t(sound.noiseStart),
              size_t(sound.voicedStart)})
            addWord(value);
        addByte(sound.spreads);
        addByte(std::lround(100 * amplitude(spec_.level - kUsualLevel)));
        if (unit.burstOffset > 32767)
            throw std::runtime_error("too many bursts for one voice file");
        addWord(unit.burstOffset);
        for (const NoiseFrame& frame : sound.noise) {
            addWord(UnitMaker::noiseNames().find(frame.name));
            addByte(gainByte(100 * amplitude(frame.level - spec_.level)));
        }
        for (size_t i = 0; i < unit.frames.size(); ++i) {
            addWord(codebook_.entryOf(unit.frames[i]));
            addByte(gainByte(kVowelGain * amplitude(sound.voiced[i].voice.level - spec_.level)));
        }
        return bytes;
    }

    Block bursts() const {
        Block block(0x50050550);
        block.add(burstBytes_);
        return block;
    }

    Block noiseFilters() const {
        Block block(0x60070670);
        for (const char name : UnitMaker::noiseNames())
            block.add(encodeFilter(maker_.noisePower(name), amplitude(spec_.level)));
        return block;
    }

    double voicedScale() const { return amplitude(spec_.level) / (kVowelGain * kGainUnit); }

    Block voicedNoiseFilters() const {
        Block block(0x60070670);
        for (const VoicedEntry& entry : codebook_.entries())
            block.add(encodeFilter(entry.noise, voicedScale()));
        return block;
    }

    Block pulses() const {
        std::vector<std::string> waves;
        for (const VoicedEntry& entry : codebook_.entries()) {
            std::vector<double> values = pulseValues(entry.pulse, 22050 / spec_.basePitch);
            for (double& value : values)
                value *= voicedScale();
            waves.push_back(encodePulse(values));
        }
        return tableBlock(0x70080780, waves, "pitch pulses");
    }

    const VoiceSpec& spec_;
    UnitMaker maker_;
    Codebook codebook_;
    std::vector<Row> durations_, unitNumbers_;
    std::map<std::pair<char, char>, int16_t> numbers_;
    std::vector<StoredUnit> units_;
    std::string burstBytes_;
};

} // namespace

void writeVoice(const VoiceSpec& spec, const std::string& notice, const std::string& path) {
    VoiceWriter writer(spec);
    std::ofstream out(path, std::ios::binary);
    writer.write(notice, out);
    if (!out.flush())
        throw std::runtime_error("cannot write " + path);
}

} // namespace voicebuilder
