#include "tests/speech/synth/listener.h"

#include "speech/voicebuilder/fft.h"
#include "speech/voicebuilder/sound.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <numeric>

namespace {

constexpr std::string_view kVowels = "aiueo";
constexpr int kWindow = 440, kStep = 110; // 20 ms, every 5 ms
constexpr double kFloor = -35;            // dB
constexpr double kBin = 22050.0 / 512;

std::vector<double> spectrumAt(const std::vector<double>& samples, int centre) {
    std::vector<double> window(kWindow);
    for (int i = 0; i < kWindow; ++i) {
        const int at = centre + i - kWindow / 2;
        if (at >= 0 && at < static_cast<int>(samples.size()))
            window[i] = samples[at] * (0.5 - 0.5 * std::cos(2 * std::numbers::pi * i / kWindow));
    }
    return voicebuilder::powerSpectrum(window, 512);
}

double bandPower(const std::vector<double>& power, double from, double to) {
    double sum = 0;
    for (int i = static_cast<int>(from / kBin); i <= static_cast<int>(to / kBin); ++i)
        sum += power[i] *
               std::max(0.0, std::min(to / kBin, i + 1.0) - std::max(from / kBin, double(i)));
    return sum;
}

} // namespace

double periodAt(const std::vector<double>& samples, int centre) {
    double best = -1;
    int period = 100;
    for (int shift = 61; shift < 275; ++shift) {
        double product = 0, a = 1, b = 1;
        for (int i = std::max(0, centre - 300);
             i + shift < std::min<int>(centre + 300, samples.size()); ++i) {
            product += samples[i] * samples[i + shift];
            a += samples[i] * samples[i];
            b += samples[i + shift] * samples[i + shift];
        }
        // Twice the period fits as well; take it only when it fits better.
        if (const double likeness = product / std::sqrt(a * b) - shift * 0.0005; likeness > best) {
            best = likeness;
            period = shift;
        }
    }
    return period;
}

char Listener::groupOf(char consonant) {
    constexpr std::string_view kGroups[] = {"pktpKLP", "ssSTchHfF", "bbdgzjJBDG", "nnmNMvV",
                                            "rrywR"};
    for (const std::string_view group : kGroups)
        if (group.substr(1).find(consonant) != group.npos)
            return group[0];
    return '?';
}

/// Of the vowel at the end of a mora, without its very end.
Listener::Colour Listener::colourOf(const std::vector<double>& mora) {
    constexpr int kBands = 24;
    constexpr int kVowelLength = 330;
    const int end = static_cast<int>(mora.size()) - 200;
    std::array<double, kBands> bands{};
    for (int at = end - kVowelLength; at <= end; at += kStep) {
        const auto power = voicebuilder::analyse(mora, at, periodAt(mora, at)).power();
        const double mean = bandPower(power, 100, 4500);
        for (int i = 0; i < kBands; ++i) {
            const auto frequency = [](double share) {
                return 700 * (std::exp(0.2 + share * 1.75) - 1);
            };
            bands[i] += std::log(
                bandPower(power, frequency((i - 0.5) / kBands), frequency((i + 1.5) / kBands)) /
                    mean +
                1e-5);
        }
    }
    Colour colour{};
    for (size_t k = 0; k < colour.size(); ++k)
        for (int i = 0; i < kBands; ++i)
            colour[k] += bands[i] * std::cos(std::numbers::pi * (k + 1) * (i + 0.5) / kBands);
    return colour;
}

std::array<Listener::Colour, 5> Listener::coloursOf(const Vowels& moras) {
    std::array<Colour, 5> colours{};
    for (size_t i = 0; i < colours.size(); ++i)
        for (const auto& mora : moras[i]) {
            const Colour colour = colourOf(mora);
            for (size_t k = 0; k < colour.size(); ++k)
                colours[i][k] += colour[k] / static_cast<double>(moras[i].size());
        }
    return colours;
}

Listener::Colour Listener::meanOf(const std::array<Colour, 5>& vowels) {
    Colour mean{};
    for (const Colour& vowel : vowels)
        for (size_t k = 0; k < mean.size(); ++k)
            mean[k] += vowel[k] / 5;
    return mean;
}

Listener::Frames Listener::framesOf(const std::vector<double>& mora) {
    constexpr double kEdges[] = {80, 350, 800, 1500, 2400, 3500, 5000, 7500}; // Hz
    Frames frames;
    for (int at = 0; at < static_cast<int>(mora.size()) - 150; at += kStep) {
        const auto power = spectrumAt(mora, at);
        Frame& frame = frames.emplace_back();
        for (size_t i = 0; i < frame.size(); ++i)
            frame[i] = 10 * std::log10(bandPower(power, kEdges[i], kEdges[i + 1]) + 1);
    }
    const Frame vowel = frames[frames.size() - 3];
    const double loudness = std::accumulate(vowel.begin(), vowel.end(), 0.0) / vowel.size();
    for (Frame& frame : frames)
        for (double& band : frame)
            band = std::max(band - loudness, kFloor);
    return frames;
}

void Listener::learn(const voicebuilder::DiphoneVoice& voice, const std::string& phone,
                     char group) {
    for (const char* vowel : {"a", "i", "u", "e", "o"})
        if (const auto* diphone = voice.find(phone, vowel))
            examples_.push_back({framesOf(diphone->samples), group});
}

Listener::Listener(const std::vector<const voicebuilder::DiphoneVoice*>& voices) {
    const std::pair<char, std::vector<const char*>> phones[] = {
        {'p', {"k", "t", "p"}},
        {'s', {"s", "S", "s~", "c", "c~", "ts", "tS", "f", "h", "ch"}},
        {'b', {"g", "d", "b", "d~", "dz", "dZ", "z", "z~"}},
        {'n', {"n", "m", "J", "n~"}},
        {'r', {"r", "l", "j", "w"}},
    };
    for (const auto* voice : voices) {
        for (const auto& [group, names] : phones)
            for (const char* name : names)
                learn(*voice, name, group);
        Vowels moras;
        for (size_t i = 0; i < kVowels.size(); ++i)
            for (const char* before : {"t", "k", "p", "s", "n", "m", "l", "d"})
                moras[i].push_back(voice->find(before, std::string(1, kVowels[i]))->samples);
        const auto colours = coloursOf(moras);
        const Colour mean = meanOf(colours);
        for (size_t i = 0; i < colours.size(); ++i)
            for (size_t k = 0; k < mean.size(); ++k)
                vowels_[i][k] += (colours[i][k] - mean[k]) / static_cast<double>(voices.size());
    }
}

void Listener::getUsedTo(const Vowels& moras) {
    mean_ = meanOf(coloursOf(moras));
}

/// Both may be spoken faster or slower here and there.
double Listener::distance(const Frames& a, const Frames& b) {
    std::vector<double> costs(b.size(), 1e30);
    for (size_t i = 0; i < a.size(); ++i) {
        double diagonal = 1e30;
        for (size_t k = 0; k < b.size(); ++k) {
            double local = 0;
            for (size_t band = 0; band < a[i].size(); ++band)
                local += std::abs(a[i][band] - b[k][band]);
            const double best = std::min({diagonal, costs[k], k ? costs[k - 1] : 1e30});
            diagonal = costs[k];
            costs[k] = (i || k ? best : 0) + local;
        }
    }
    return costs.back() / static_cast<double>(a.size() + b.size());
}

Listener::Heard Listener::hear(const std::vector<double>& mora) const {
    Heard heard{};
    const Colour colour = colourOf(mora);
    double nearest = 1e30;
    for (size_t i = 0; i < vowels_.size(); ++i) {
        double squares = 0;
        for (size_t k = 0; k < colour.size(); ++k)
            squares += std::pow(colour[k] - mean_[k] - vowels_[i][k], 2);
        if (squares < nearest) {
            nearest = squares;
            heard.vowel = kVowels[i];
        }
    }

    const Frames frames = framesOf(mora);
    std::vector<std::pair<double, char>> likeness;
    for (const Example& example : examples_)
        likeness.emplace_back(distance(frames, example.frames), example.group);
    std::sort(likeness.begin(), likeness.end());
    std::map<char, double> votes; // of the five nearest
    for (size_t i = 0; i < 5; ++i)
        votes[likeness[i].second] += 1 / likeness[i].first;
    heard.group = std::max_element(votes.begin(), votes.end(), [](const auto& a, const auto& b) {
                      return a.second < b.second;
                  })->first;
    return heard;
}
