#include "speech/voicebuilder/codebook.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace voicebuilder {

namespace {

// Stored pulses carry the voice up to here; above it noise takes over. It does so little by little,
// as in recordings: pulses alone buzz.
constexpr double kCrossover = 3900, kCrossoverWidth = 1600; // Hz
constexpr double kNoiseShare = 0.5; // steady noise is heard more than the pulses it stands for
constexpr double kNoiseFloor = 1e-7;
constexpr int kRounds = 12;

double frequencyOf(int bin) {
    return 11025.0 * bin / (kBins - 1);
}

double pulseShare(double frequency) {
    return 1 / (1 + std::exp((frequency - kCrossover) / (kCrossoverWidth / 4)));
}

/// Narrow at the bottom, where formants are told apart.
std::vector<std::pair<int, int>> bandEdges(int count) {
    const auto mel = [](double f) { return std::log(1 + f / 700); };
    std::vector<std::pair<int, int>> edges;
    for (int band = 0; band < count; ++band) {
        const auto binAt = [&](double share) {
            return (std::exp(mel(100) + share * (mel(10500) - mel(100))) - 1) * 700 /
                   frequencyOf(1);
        };
        const int from = static_cast<int>(binAt(double(band) / count));
        edges.push_back(
            {from, std::max(from + 1, static_cast<int>(binAt(double(band + 1) / count)))});
    }
    return edges;
}

} // namespace

int Codebook::add(const VoicedFrame& frame) {
    static const auto edges = bandEdges(kBands);
    Spectrum spectrum;
    Sound normal = frame.voice;
    normal.level = 0;
    VoicedEntry& entry = spectrum.power;
    entry.pulse = normal.power(stretch_);
    entry.noise.resize(kBins);
    for (int i = 0; i < kBins; ++i) {
        const double share = pulseShare(frequencyOf(i));
        entry.noise[i] = entry.pulse[i] * (1 - share) * kNoiseShare + kNoiseFloor;
        entry.pulse[i] *= share;
    }
    if (frame.hiss) {
        const std::vector<double> hiss = maker_.noisePower(frame.hiss);
        const double gain = std::pow(10, (frame.hissLevel - frame.voice.level) / 10);
        for (int i = 0; i < kBins; ++i)
            entry.noise[i] += hiss[i] * gain;
    }
    for (int band = 0; band < kBands; ++band) {
        double pulse = 1e-6, noise = 1e-5;
        for (int i = edges[band].first; i < edges[band].second; ++i) {
            pulse += entry.pulse[i] / (edges[band].second - edges[band].first);
            noise += entry.noise[i] / (edges[band].second - edges[band].first);
        }
        spectrum.bands[band] = static_cast<float>(10 * std::log10(pulse));
        spectrum.bands[kBands + band] = static_cast<float>(10 * std::log10(noise));
    }
    const auto same = std::find_if(spectra_.begin(), spectra_.end(), [&](const Spectrum& other) {
        return distance(other, spectrum.bands) < 0.01f;
    });
    const double weight = std::pow(10, (frame.voice.level - 60) / 40);
    if (same == spectra_.end()) {
        spectrum.weight = weight;
        spectra_.push_back(std::move(spectrum));
        spectrumOf_.push_back(static_cast<int>(spectra_.size()) - 1);
    } else {
        same->weight += weight;
        spectrumOf_.push_back(static_cast<int>(same - spectra_.begin()));
    }
    return static_cast<int>(spectrumOf_.size()) - 1;
}

float Codebook::distance(const Spectrum& a, const std::array<float, 2 * kBands>& bands) {
    float sum = 0;
    for (int i = 0; i < 2 * kBands; ++i) {
        const float difference = a.bands[i] - bands[i];
        sum += difference * difference;
    }
    return sum;
}

void Codebook::build(int entries) {
    const int count = static_cast<int>(spectra_.size());
    entries = std::min(entries, count);
    // The heaviest spectra are the shared middles of the vowels: they must come out unchanged.
    std::vector<int> order(count);
    for (int i = 0; i < count; ++i)
        order[i] = i;
    std::mt19937 random(1);
    std::shuffle(order.begin(), order.end(), random);
    std::stable_partition(order.begin(), order.end(),
                          [&](int i) { return spectra_[i].weight > 20; });
    std::vector<std::array<float, 2 * kBands>> centres(entries);
    for (int i = 0; i < entries; ++i)
        centres[i] = spectra_[order[i]].bands;

    std::vector<int> nearest(count);
    for (int round = 0; round < kRounds; ++round) {
        std::vector<std::array<double, 2 * kBands>> sums(entries);
        std::vector<double> weights(entries);
        for (int i = 0; i < count; ++i) {
            float best = 1e30f;
            for (int c = 0; c < entries; ++c)
                if (const float d = distance(spectra_[i], centres[c]); d < best) {
                    best = d;
                    nearest[i] = c;
                }
            weights[nearest[i]] += spectra_[i].weight;
            for (int k = 0; k < 2 * kBands; ++k)
                sums[nearest[i]][k] += spectra_[i].bands[k] * spectra_[i].weight;
        }
        for (int c = 0; c < entries; ++c)
            for (int k = 0; weights[c] > 0 && k < 2 * kBands; ++k)
                centres[c][k] = static_cast<float>(sums[c][k] / weights[c]);
    }

    // The mean of the logarithms keeps formants where most of the frames have them.
    entries_.assign(entries, {std::vector<double>(kBins), std::vector<double>(kBins)});
    std::vector<double> weights(entries);
    for (int i = 0; i < count; ++i) {
        const Spectrum& spectrum = spectra_[i];
        VoicedEntry& entry = entries_[nearest[i]];
        weights[nearest[i]] += spectrum.weight;
        for (int k = 0; k < kBins; ++k) {
            entry.pulse[k] += spectrum.weight * std::log(spectrum.power.pulse[k] + 1e-12);
            entry.noise[k] += spectrum.weight * std::log(spectrum.power.noise[k] + 1e-12);
        }
    }
    for (int c = 0; c < entries; ++c)
        for (int k = 0; k < kBins; ++k) {
            const double weight = std::max(weights[c], 1e-9);
            entries_[c].pulse[k] = std::exp(entries_[c].pulse[k] / weight);
            entries_[c].noise[k] = std::exp(entries_[c].noise[k] / weight);
        }
    chosen_.clear();
    for (const int spectrum : spectrumOf_)
        chosen_.push_back(nearest[spectrum]);
}

} // namespace voicebuilder
