#include "speech/synth/voicedatabase.h"

#include "speech/synth/result.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <tuple>

namespace synth {

namespace {

enum BlockTag : uint32_t {
    GlobalValues = 0x12345678,
    Durations = 0x10023004,
    UnitNumbers = 0x20315404,
    Units = 0x32106543,
    Bursts = 0x50050550,
    Filters = 0x60070670,
    Waves = 0x70080780,
};

constexpr size_t kRowSize = 4;
constexpr size_t kUnitHeadSize = 20;
constexpr size_t kFrameSize = 3;
constexpr size_t kFilterSize = 2 * (1 + kFilterOrder);
constexpr size_t kOffsetTable = 8;
constexpr int kWaveRuns = 5;
constexpr int8_t kEndOfRun = -128;

/// Little-endian values of one block. Whoever reads past the end gets zeros and a bad state.
class Bytes {
public:
    Bytes() = default;
    explicit Bytes(std::span<const uint8_t> data) : data_(data) {}

    template <class Value>
    Value at(size_t offset) {
        Value value{};
        if (offset > data_.size() || data_.size() - offset < sizeof value)
            ok_ = false;
        else
            std::memcpy(&value, data_.data() + offset, sizeof value);
        return value;
    }
    std::span<const uint8_t> data() const { return data_; }
    size_t size() const { return data_.size(); }
    bool ok() const { return ok_; }

private:
    std::span<const uint8_t> data_;
    bool ok_ = true;
};

/// Each stored value fills two samples of the right half; the left half is its mirror image.
Wave decodeWave(Bytes& block, size_t offset) {
    constexpr int kHalf = kWaveLength / 2;
    std::array<int, kHalf> values{};
    for (int run = 0, scale = 256; run < kWaveRuns && offset < block.size(); ++run, scale /= 4) {
        for (int i = 0; offset < block.size(); ++i) {
            const auto value = block.at<int8_t>(offset++);
            if (value == kEndOfRun)
                break;
            if (i < kHalf)
                values[i] += value * scale;
        }
    }
    Wave wave;
    for (int i = 0; i < kHalf; ++i)
        wave[kHalf + i] = wave[kHalf - 1 - i] = clampSample(values[(i + 1) / 2]);
    return wave;
}

} // namespace

Wave smoothed(Wave wave) {
    int r = 0, a = 0, b = 0, c = 0;
    for (int16_t& sample : wave) {
        const int d = sample;
        const int e = c + 8 * a + 16 * d + 4 * r - b;
        sample = clampSample((3 * b + 2 * (e + c)) / 234);
        r = a;
        a = 3 * d;
        b = c;
        c = e / 2;
    }
    return wave;
}

/// Takes a voice file apart. Whatever points outside its block makes the whole file bad.
class VoiceFileReader {
public:
    explicit VoiceFileReader(std::vector<uint8_t> image) : image_(std::move(image)), in_(image_) {}

    bool read(VoiceDatabase& voice) {
        Bytes header, values, durations, numbers, units, bursts, noise, voicedNoise, waves;
        return takePart(header) && takeBlock(values, GlobalValues) &&
               takeBlock(durations, Durations) && takeBlock(numbers, UnitNumbers) &&
               takeBlock(units, Units) && takeBlock(bursts, Bursts) && takeBlock(noise, Filters) &&
               takeBlock(voicedNoise, Filters) && takeBlock(waves, Waves) && readCharacter(voice) &&
               readValues(values, voice) && readDurations(durations, voice) &&
               readFilters(noise, voice.noiseFilters_) &&
               readFilters(voicedNoise, voice.voicedNoiseFilters_) &&
               readUnits(numbers, units, voice) && readWaves(waves, voice) &&
               readBursts(bursts, voice);
    }

private:
    bool takePart(Bytes& part) {
        const auto size = in_.at<uint32_t>(position_);
        if (!in_.ok() || size > image_.size() - position_ - sizeof size)
            return false;
        part = Bytes(std::span(image_).subspan(position_ + sizeof size, size));
        position_ += sizeof size + size;
        return true;
    }

    bool takeBlock(Bytes& block, uint32_t tag) {
        return takePart(block) && block.at<uint32_t>(0) == tag && block.ok();
    }

    bool readCharacter(VoiceDatabase& voice) {
        if (position_ == image_.size())
            return true;
        Bytes block;
        if (!takePart(block) || block.size() < CCharacter::kBlockSize)
            return false;
        CCharacter character;
        if (character.SetDataBaseAdr(reinterpret_cast<const char*>(block.data().data())))
            return false;
        voice.character_ = character;
        return true;
    }

    static bool readValues(Bytes& block, VoiceDatabase& voice) {
        voice.lowestPitch_ = block.at<float>(4);
        voice.basePitch_ = block.at<float>(8);
        voice.pitchRange_ = block.at<float>(12);
        voice.declination_ = block.at<float>(16);
        return block.ok() && std::isfinite(voice.lowestPitch_) && std::isfinite(voice.basePitch_) &&
               std::isfinite(voice.pitchRange_) && std::isfinite(voice.declination_);
    }

    static bool readRows(Bytes& block, size_t countAt,
                         std::vector<VoiceDatabase::SymbolRow>& rows) {
        const auto count = block.at<int32_t>(countAt);
        const size_t start = countAt + sizeof count;
        if (!block.ok() || count < 0 ||
            static_cast<size_t>(count) > (block.size() - start) / kRowSize)
            return false;
        rows.resize(count);
        for (size_t i = 0; i < rows.size(); ++i) {
            const size_t at = start + i * kRowSize;
            rows[i] = {{block.at<char>(at), block.at<char>(at + 1)}, block.at<int16_t>(at + 2)};
        }
        // The first row of a name counts.
        std::stable_sort(rows.begin(), rows.end(),
                         [](const auto& a, const auto& b) { return a.name < b.name; });
        return true;
    }

    static bool readDurations(Bytes& block, VoiceDatabase& voice) {
        voice.pauseSemicolon_ = block.at<int32_t>(4);
        voice.pauseComma_ = block.at<int32_t>(8);
        voice.pauseStop_ = block.at<int32_t>(12);
        // Speed is measured by the pause after a full stop.
        return readRows(block, 16, voice.durations_) && voice.pauseStop_ > 0 &&
               voice.pauseComma_ >= 0 && voice.pauseSemicolon_ >= 0;
    }

    static bool readFilters(Bytes& block, std::vector<NoiseFilter>& filters) {
        filters.resize((block.size() - sizeof(uint32_t)) / kFilterSize);
        static_assert(sizeof(NoiseFilter) == kFilterSize);
        std::memcpy(filters.data(), block.data().data() + sizeof(uint32_t),
                    filters.size() * kFilterSize);
        return true;
    }

    static bool readUnits(Bytes& numbers, Bytes& block, VoiceDatabase& voice) {
        if (!readRows(numbers, 4, voice.unitNumbers_))
            return false;
        for (const auto& row : voice.unitNumbers_) {
            if (row.value < 0)
                return false;
            if (static_cast<size_t>(row.value) >= voice.units_.size())
                voice.units_.resize(row.value + 1);
            const auto offset = block.at<uint16_t>(kOffsetTable + 2 * row.value);
            if (!readUnit(block, offset, voice.units_[row.value]))
                return false;
        }
        return true;
    }

    static bool readUnit(Bytes& block, size_t at, Unit& unit) {
        const auto voicedCount = block.at<uint8_t>(at), noiseCount = block.at<uint8_t>(at + 1);
        unit.naturalLength = block.at<int16_t>(at + 2);
        unit.burstLength = block.at<int16_t>(at + 4);
        unit.noiseLength = block.at<int16_t>(at + 6);
        unit.voicedLength = block.at<int16_t>(at + 8);
        unit.burstStart = block.at<int16_t>(at + 10);
        unit.noiseStart = block.at<int16_t>(at + 12);
        unit.voicedStart = block.at<int16_t>(at + 14);
        unit.spreadsFrames = block.at<uint8_t>(at + 16) != 0;
        unit.burstGain = block.at<uint8_t>(at + 17);
        unit.burstOffset = block.at<int16_t>(at + 18);
        at += kUnitHeadSize;
        const auto readFrames = [&](std::vector<Unit::Frame>& frames, int count) {
            frames.clear();
            for (int i = 0; i < count; ++i, at += kFrameSize)
                frames.push_back({block.at<uint16_t>(at), block.at<uint8_t>(at + 2)});
        };
        readFrames(unit.noiseFrames, noiseCount);
        readFrames(unit.voicedFrames, voicedCount);
        return block.ok();
    }

    static bool readWaves(Bytes& block, VoiceDatabase& voice) {
        std::vector<bool> known;
        for (const Unit& unit : voice.units_) {
            for (const auto& frame : unit.noiseFrames)
                if (!voice.noiseFilter(frame.index))
                    return false;
            for (const auto& frame : unit.voicedFrames) {
                if (!voice.voicedNoiseFilter(frame.index))
                    return false;
                if (frame.index >= known.size()) {
                    known.resize(frame.index + 1);
                    voice.waves_.resize(frame.index + 1);
                    voice.smoothWaves_.resize(frame.index + 1);
                }
                if (known[frame.index])
                    continue;
                const auto offset = block.at<uint16_t>(kOffsetTable + 2 * frame.index);
                if (!block.ok() || offset >= block.size())
                    return false;
                voice.waves_[frame.index] = decodeWave(block, offset);
                voice.smoothWaves_[frame.index] = smoothed(voice.waves_[frame.index]);
                known[frame.index] = true;
            }
        }
        return true;
    }

    static bool readBursts(Bytes& block, VoiceDatabase& voice) {
        const auto samples = block.data().subspan(sizeof(uint32_t));
        voice.bursts_.assign(samples.begin(), samples.end());
        return true;
    }

    std::vector<uint8_t> image_;
    Bytes in_;
    size_t position_ = 0;
};

int16_t VoiceDatabase::load(const std::string& path, std::shared_ptr<const VoiceDatabase>& voice) {
    namespace fs = std::filesystem;
    // Every dialog that speaks loads all voices again.
    using Key = std::tuple<fs::path, fs::file_time_type, uintmax_t>;
    static std::mutex mutex;
    static std::map<Key, std::weak_ptr<const VoiceDatabase>> loaded;

    std::error_code error;
    const fs::path file = fs::canonical(path, error);
    if (error || !fs::is_regular_file(file, error))
        return FileNotReadable;
    const Key key = {file, fs::last_write_time(file, error), fs::file_size(file, error)};

    const std::lock_guard lock(mutex);
    std::erase_if(loaded, [](const auto& entry) { return entry.second.expired(); });
    if (const auto found = loaded.find(key); found != loaded.end()) {
        voice = found->second.lock();
        if (voice)
            return Ok;
    }
    std::ifstream in(file, std::ios::binary);
    std::vector<uint8_t> image{std::istreambuf_iterator<char>(in), {}};
    if (!in.is_open() || in.bad())
        return FileNotReadable;
    auto fresh = std::make_shared<VoiceDatabase>();
    if (!VoiceFileReader(std::move(image)).read(*fresh))
        return BadVoiceData;
    loaded[key] = fresh;
    voice = std::move(fresh);
    return Ok;
}

int32_t VoiceDatabase::pauseAfter(char mark) const {
    switch (mark) {
    case ';':
        return pauseSemicolon_;
    case ',':
        return pauseComma_;
    case '.':
    case '?':
    case '!':
        return pauseStop_;
    default:
        return 0;
    }
}

const VoiceDatabase::SymbolRow* VoiceDatabase::find(const std::vector<SymbolRow>& rows,
                                                    SymbolPair name) {
    const auto row = std::lower_bound(rows.begin(), rows.end(), name,
                                      [](const auto& a, SymbolPair b) { return a.name < b; });
    return row != rows.end() && row->name == name ? &*row : nullptr;
}

int VoiceDatabase::durationOf(SymbolPair symbol) const {
    const SymbolRow* row = find(durations_, symbol);
    return row ? row->value : 0;
}

const Unit* VoiceDatabase::unitOf(SymbolPair symbol) const {
    const SymbolRow* row = find(unitNumbers_, symbol);
    return row ? &units_[row->value] : nullptr;
}

std::span<const uint8_t> VoiceDatabase::burst(int offset) const {
    if (offset < 0 || offset >= static_cast<int>(bursts_.size()))
        return {};
    return std::span(bursts_).subspan(offset);
}

} // namespace synth
