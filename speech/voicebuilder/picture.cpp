#include "speech/voicebuilder/picture.h"

#include "speech/voicebuilder/fft.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <numbers>
#include <stdexcept>

namespace voicebuilder {

namespace {

constexpr int kWindow = 256; // 11.6 ms: shows formants rather than harmonics
constexpr int kSize = 512;

constexpr int kWidth = 1500;
constexpr int kRowsPerBin = 2;
constexpr int kTopBin = 190; // 8 kHz
constexpr int kGap = 8;      // white, between two strips
constexpr int kStripHeight = kTopBin * kRowsPerBin + kGap;

void append32(std::string& out, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8)
        out += static_cast<char>(value >> shift);
}

uint32_t crcOf(const std::string& bytes) {
    uint32_t crc = ~0u;
    for (const char byte : bytes) {
        crc ^= static_cast<uint8_t>(byte);
        for (int bit = 0; bit < 8; ++bit)
            crc = crc & 1 ? crc >> 1 ^ 0xEDB88320u : crc >> 1;
    }
    return ~crc;
}

void appendChunk(std::string& png, const std::string& type, const std::string& data) {
    append32(png, static_cast<uint32_t>(data.size()));
    png += type + data;
    append32(png, crcOf(type + data));
}

/// Stored, not compressed: these pictures are looked at once.
std::string zlibStream(const std::string& raw) {
    std::string out = "\x78\x01";
    uint32_t a = 1, b = 0;
    for (const char byte : raw) {
        a = (a + static_cast<uint8_t>(byte)) % 65521;
        b = (b + a) % 65521;
    }
    for (size_t at = 0; at < raw.size(); at += 65535) {
        const std::string part = raw.substr(at, 65535);
        const auto size = static_cast<uint16_t>(part.size());
        out += at + 65535 >= raw.size() ? '\1' : '\0';
        for (const uint16_t word : {size, static_cast<uint16_t>(~size)}) {
            out += static_cast<char>(word);
            out += static_cast<char>(word >> 8);
        }
        out += part;
    }
    append32(out, b << 16 | a);
    return out;
}

} // namespace

void writeSpectrogram(const std::string& path, const std::vector<double>& samples, int step) {
    const int columns = static_cast<int>(samples.size()) / step + 1;
    std::vector<std::vector<double>> spectra(columns);
    double loudest = 1e-9;
    for (int x = 0; x < columns; ++x) {
        std::vector<double> window(kWindow);
        for (int i = 0; i < kWindow; ++i) {
            const int at = x * step + i - kWindow / 2;
            if (at > 0 && at < static_cast<int>(samples.size())) // with the highs lifted
                window[i] = (samples[at] - 0.9 * samples[at - 1]) *
                            (0.5 - 0.5 * std::cos(2 * std::numbers::pi * i / kWindow));
        }
        spectra[x] = powerSpectrum(window, kSize);
        loudest = std::max(loudest, *std::max_element(spectra[x].begin(), spectra[x].end()));
    }
    const int strips = (columns + kWidth - 1) / kWidth;
    std::string raw;
    for (int row = 0; row < strips * kStripHeight; ++row) {
        raw += '\0';
        const int bin = (kStripHeight - kGap - 1 - row % kStripHeight) / kRowsPerBin;
        for (int column = 0; column < kWidth; ++column) {
            const int x = row / kStripHeight * kWidth + column;
            double below = 60; // dB
            if (x < columns && row % kStripHeight < kStripHeight - kGap)
                below = 10 * std::log10(loudest / (spectra[x][bin] + 1e-9));
            raw += static_cast<char>(std::clamp(static_cast<int>(below / 60 * 255), 0, 255));
        }
    }
    std::string png = "\x89PNG\r\n\x1a\n", header;
    append32(header, kWidth);
    append32(header, strips * kStripHeight);
    header += std::string("\x08\0\0\0\0", 5); // 8 bits of grey
    appendChunk(png, "IHDR", header);
    appendChunk(png, "IDAT", zlibStream(raw));
    appendChunk(png, "IEND", "");
    if (!(std::ofstream(path, std::ios::binary) << png))
        throw std::runtime_error("cannot write " + path);
}

} // namespace voicebuilder
