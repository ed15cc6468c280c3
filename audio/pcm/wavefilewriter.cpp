#include "audio/pcm/wavefilewriter.h"

#include "audio/pcm/conversion.h"
#include "platform/files/paths.h"

#include <algorithm>
#include <cstring>

namespace {

struct [[gnu::packed]] Header {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t riffSize = 0; ///< of all that follows
    char wave[4] = {'W', 'A', 'V', 'E'};
    char fmt[4] = {'f', 'm', 't', ' '};
    uint32_t formatSize = 18;
    uint16_t tag = 1;
    uint16_t channels = 0;
    uint32_t rate = 0;
    uint32_t bytesPerSecond = 0;
    uint16_t bytesPerFrame = 0;
    uint16_t bits = 0;
    uint16_t extraSize = 0;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataSize = 0;
};
static_assert(sizeof(Header) == 46);

constexpr uint32_t kLongestData = UINT32_MAX - sizeof(Header);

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

    Header header;
    header.channels = uint16_t(channels);
    header.rate = uint32_t(rate);
    header.bits = uint16_t(bits);
    header.bytesPerFrame = uint16_t(bits / 8 * channels);
    header.bytesPerSecond = header.bytesPerFrame * header.rate;
    channels_ = channels;
    bits_ = bits;
    dataSize_ = 0;
    hasFailed_ = false;
    if (put(&header, sizeof header))
        return true;
    file_.reset();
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
    const uint32_t riffSize = uint32_t(sizeof(Header)) - 8 + dataSize_ + padding;
    const auto putAt = [&](size_t offset, uint32_t value) {
        return std::fseek(file_.get(), long(offset), SEEK_SET) == 0 && put(&value, sizeof value);
    };
    hasFailed_ |= !putAt(offsetof(Header, riffSize), riffSize) ||
                  !putAt(offsetof(Header, dataSize), dataSize_);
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
