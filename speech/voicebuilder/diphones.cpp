#include "speech/voicebuilder/diphones.h"

#include "speech/synth/mulaw.h"
#include "speech/synth/result.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <numbers>
#include <sstream>
#include <stdexcept>

namespace voicebuilder {

namespace {

constexpr std::string_view kEndOfHeader = "EST_Header_End\n";

/// Skips a text header and returns the number behind `field` in it.
int readHeader(std::string_view& in, std::string_view field) {
    const size_t end = in.find(kEndOfHeader), at = in.find(field);
    if (end == in.npos || at > end)
        throw std::runtime_error("not a diphone file");
    const int value = std::stoi(std::string(in.substr(at + field.size(), 16)));
    in.remove_prefix(end + kEndOfHeader.size());
    return value;
}

template <class Value>
Value readLittle(std::string_view in, size_t offset) {
    if (in.size() < offset + sizeof(Value))
        throw std::runtime_error("diphone file ends early");
    Value value;
    std::memcpy(&value, in.data() + offset, sizeof value);
    return value;
}

uint32_t readBig(std::string_view in, size_t offset) {
    return __builtin_bswap32(readLittle<uint32_t>(in, offset));
}

/// Band-limited to the lower of the two rates.
std::vector<double> resampled(const std::vector<double>& in, double ratio) {
    if (ratio == 1)
        return in;
    constexpr int kLobes = 16;
    const double cutoff = std::min(1.0, ratio) * 0.97;
    const double reach = kLobes / cutoff;
    std::vector<double> out(static_cast<size_t>(static_cast<double>(in.size()) * ratio));
    for (size_t n = 0; n < out.size(); ++n) {
        const double centre = static_cast<double>(n) / ratio;
        const int first = std::max(0, static_cast<int>(std::ceil(centre - reach)));
        const int last =
            std::min<int>(static_cast<int>(in.size()) - 1, static_cast<int>(centre + reach));
        for (int i = first; i <= last; ++i) {
            const double x = (i - centre) * cutoff, angle = std::numbers::pi * x;
            const double sinc = x == 0 ? 1 : std::sin(angle) / angle;
            out[n] += in[i] * sinc * cutoff * (0.5 + 0.5 * std::cos(angle / kLobes));
        }
    }
    return out;
}

/// The recordings are stored as what their own linear prediction left over.
struct StoredDiphone {
    std::vector<double> times; // of the frames, in seconds
    std::vector<std::vector<float>> predictors;
    std::vector<double> residual;
    int sampleRate;

    StoredDiphone(std::string_view track, std::string_view sound) {
        std::string_view numbers = track;
        const int frames = readHeader(track, "NumFrames ");
        const int channels = readHeader(numbers, "NumChannels ");
        const size_t frameSize = (2 + static_cast<size_t>(channels)) * sizeof(float);
        for (int i = 0; i < frames; ++i) {
            times.push_back(readLittle<float>(track, i * frameSize));
            auto& predictor = predictors.emplace_back();
            for (int k = 1; k < channels; ++k) // channel 0 is the power
                predictor.push_back(
                    readLittle<float>(track, i * frameSize + (2 + k) * sizeof(float)));
        }
        const uint32_t start = readBig(sound, 4), size = readBig(sound, 8);
        constexpr uint32_t kMuLaw = 1;
        if (!sound.starts_with(".snd") || readBig(sound, 12) != kMuLaw ||
            sound.size() < start + size)
            throw std::runtime_error("unknown sound in diphone file");
        sampleRate = static_cast<int>(readBig(sound, 16));
        for (const char code : sound.substr(start, size))
            residual.push_back(synth::decodeMuLaw(static_cast<uint8_t>(code)));
    }

    /// Each frame's predictor fills two periods that fade into their neighbours.
    std::vector<double> sound() const {
        std::vector<double> out(residual.size());
        const auto sampleOf = [&](size_t frame) {
            return std::min<int>(static_cast<int>(times[frame] * sampleRate + 0.5),
                                 static_cast<int>(out.size()));
        };
        for (size_t f = 0; f < times.size(); ++f) {
            const int centre = sampleOf(f);
            const int from = f ? sampleOf(f - 1) : 0;
            const bool last = f + 1 == times.size();
            const int to = last ? static_cast<int>(out.size()) : sampleOf(f + 1);
            std::vector<double> voice(out.size() - from);
            const auto& predictor = predictors[f];
            for (size_t n = 0; n < voice.size(); ++n) {
                const int at = from + static_cast<int>(n);
                double weight = 0;
                if (at < centre)
                    weight = f ? double(at - from) / (centre - from) : 1;
                else if (at < to)
                    weight = last ? 1 : double(to - at) / (to - centre);
                double value = residual[at] * weight;
                for (size_t k = 0; k < predictor.size() && k < n; ++k)
                    value += predictor[k] * voice[n - 1 - k];
                voice[n] = value;
                out[at] += value;
                if (at > to && std::abs(value) < 0.01)
                    break;
            }
        }
        return out;
    }
};

} // namespace

DiphoneVoice::DiphoneVoice(const std::string& groupFile) {
    std::ifstream file(groupFile, std::ios::binary);
    image_.assign(std::istreambuf_iterator<char>(file), {});
    if (image_.empty())
        throw std::runtime_error("cannot read " + groupFile);
    std::string_view in = image_;
    const int count = readHeader(in, "NumEntries ");
    for (int i = 0; i < count; ++i) {
        const size_t end = in.find('\n');
        std::istringstream line{std::string(in.substr(0, end))};
        std::string name;
        Entry entry;
        line >> name >> entry.track >> entry.sound >> entry.boundary;
        if (!line || end == in.npos)
            throw std::runtime_error("unknown entry in " + groupFile);
        entries_.try_emplace(name, entry);
        in.remove_prefix(end + 1);
    }
    image_.erase(0, image_.size() - in.size());
    for (const auto& [name, entry] : entries_)
        if (entry.track > entry.sound || entry.sound > image_.size())
            throw std::runtime_error("entry outside " + groupFile);
}

std::vector<std::string> DiphoneVoice::names() const {
    std::vector<std::string> names;
    for (const auto& [name, entry] : entries_)
        names.push_back(name);
    return names;
}

const Diphone* DiphoneVoice::find(const std::string& from, const std::string& to) const {
    return find(from + "-" + to);
}

const Diphone* DiphoneVoice::find(const std::string& name) const {
    const auto entry = entries_.find(name);
    if (entry == entries_.end())
        return nullptr;
    const auto [known, fresh] = decoded_.try_emplace(name);
    Diphone& diphone = known->second;
    if (fresh) {
        const std::string_view in = image_;
        const auto& [track, sound, boundary] = entry->second;
        const StoredDiphone stored(in.substr(track, sound - track), in.substr(sound));
        diphone.samples = resampled(stored.sound(), double(synth::kSampleRate) / stored.sampleRate);
        for (const double time : stored.times)
            diphone.marks.push_back(static_cast<int>(time * synth::kSampleRate + 0.5));
        diphone.boundary = std::min(boundary, diphone.marks.size() - 1);
    }
    return &diphone;
}

} // namespace voicebuilder
