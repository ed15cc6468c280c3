#include "audio/pcm/wavefilewriter.h"

#include "audio/pcm/conversion.h"
#include "audio/pcm/wave_header.h"
#include "base/folders.h"
#include "platform/files/paths.h"

#include <algorithm>
#include <cstring>

namespace {

/// These files have the format record in its long form, which ends with a count of extra bytes: 0.
constexpr size_t kExtraCount = 2, kHeaderSize = sizeof(WaveHeader) + kExtraCount;
constexpr uint32_t kLongestData = UINT32_MAX - kHeaderSize;

} // namespace

bool WAVEFILEWRITER::Create(const WSTRING& path, int channels, int rate, int bits) {
    Close();
    if (channels < 1 || channels > 2 || rate < 1 || (bits != 8 && bits != 16))
        return false;
    file_.reset(std::fopen(platform::nativePath(path.view()).c_str(), "wbe"));
    if (!file_)
        return false;
    // Blocks arrive large enough, and an error is to be seen by the write that met it.
    std::setvbuf(file_.get(), nullptr, _IONBF, 0);

    WaveHeader plain(rate, bits, channels, 0);
    plain.formatSize += kExtraCount;
    plain.riffSize = 0; // until the file is closed
    std::string header(plain.bytes());
    header.insert(offsetof(WaveHeader, data), kExtraCount, '\0');
    channels_ = channels;
    bits_ = bits;
    dataSize_ = 0;
    hasFailed_ = false;
    if (put(header.data(), header.size()))
        return true;
    file_.reset();
    RemoveFile(path); // a full disk has taken its name alone
    return false;
}

bool WAVEFILEWRITER::put(const void* bytes, size_t length) {
    return std::fwrite(bytes, 1, length, file_.get()) == length;
}

bool WAVEFILEWRITER::Close() {
    if (!file_)
        return true;
    const uint32_t padding = dataSize_ % 2;
    if (padding)
        hasFailed_ |= !put("", 1);
    const uint32_t riffSize = uint32_t(kHeaderSize) - 8 + dataSize_ + padding;
    const auto putAt = [&](size_t offset, uint32_t value) {
        return std::fseek(file_.get(), long(offset), SEEK_SET) == 0 && put(&value, sizeof value);
    };
    hasFailed_ |= !putAt(offsetof(WaveHeader, riffSize), riffSize) ||
                  !putAt(offsetof(WaveHeader, dataSize) + kExtraCount, dataSize_);
    hasFailed_ |= std::fclose(file_.release()) != 0;
    return !hasFailed_;
}

bool WAVEFILEWRITER::WriteBytes(const void* bytes, size_t length) {
    if (!file_ || length > kLongestData - dataSize_)
        return false;
    const size_t written = std::fwrite(bytes, 1, length, file_.get());
    dataSize_ += uint32_t(written);
    hasFailed_ |= written != length;
    return written == length;
}

bool WAVEFILEWRITER::WriteFrames(const float* const* channels, int channelCount, int frames) {
    if (!file_ || channelCount != channels_ || frames < 0)
        return false;
    scratch_.resize(size_t(frames) * size_t(bits_ / 8 * channels_));
    char* out = scratch_.data();
    if (channels_ == 1 && bits_ == 8)
        FloatToU8Clip(reinterpret_cast<uint8_t*>(out), channels[0], frames);
    else if (channels_ == 1)
        FloatToS16ClipEx(out, channels[0], frames, false);
    else if (bits_ == 8)
        FloatToStereoU8Clip(reinterpret_cast<uint8_t*>(out), channels[0], channels[1], frames);
    else
        FloatToStereoS16Clip(reinterpret_cast<int16_t*>(out), channels[0], channels[1], frames);
    return WriteBytes(out, scratch_.size());
}

bool WAVEFILEWRITER::WriteChannels(const std::vector<FLOAT_BUFFER>& channels) {
    if (channels.empty() || channels.size() != size_t(channels_) ||
        channels.front().size() != channels.back().size())
        return false;
    const float* pointers[2] = {channels.front().data(), channels.back().data()};
    return WriteFrames(pointers, channels_, int(channels.front().size()));
}
