#include "audio/pcm/wavefilereader.h"

#include "audio/pcm/conversion.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr uint16_t kPcm = 1, kExtensible = 0xFFFE;
/// The extensible form names its coding by an id that begins with the old tag.
constexpr size_t kCodingOffset = 24, kExtensibleSize = 40;
constexpr size_t kChunkHeader = 8;
/// Reads up to this size allocate nothing, which the sound thread relies on.
constexpr size_t kReservedBytes = 16 * 1024;

} // namespace

bool WAVEFILEREADER::Open(const WSTRING& path) {
    Close();
    scratch_.reserve(kReservedBytes);
    if (file_.OpenFile(path) && readHeader())
        return true;
    Close();
    return false;
}

void WAVEFILEREADER::Close() {
    file_.Close();
    channels_ = rate_ = bits_ = frameSize_ = 0;
    dataSize_ = dataRead_ = 0;
}

bool WAVEFILEREADER::readHeader() {
    char riff[12];
    if (!file_.Read(riff, 1, sizeof riff) || std::memcmp(riff, "RIFF", 4) != 0 ||
        std::memcmp(riff + 8, "WAVE", 4) != 0)
        return false;

    for (size_t position = sizeof riff;;) {
        char header[kChunkHeader];
        if (!file_.Seek(position) || !file_.Read(header, 1, sizeof header))
            return false;
        uint32_t size;
        std::memcpy(&size, header + 4, sizeof size);
        if (std::memcmp(header, "fmt ", 4) == 0 && frameSize_ == 0) {
            if (!readFormat(size))
                return false;
        } else if (std::memcmp(header, "data", 4) == 0 && frameSize_ > 0) {
            const uint64_t present = file_.GetBytesLeft();
            dataSize_ = std::min<uint64_t>(size, present - present % frameSize_);
            return size % frameSize_ == 0;
        }
        position += kChunkHeader + size + size % 2;
    }
}

bool WAVEFILEREADER::readFormat(uint32_t size) {
    char format[kExtensibleSize] = {};
    if (size < 16 || !file_.Read(format, 1, std::min<size_t>(size, sizeof format)))
        return false;
    ByteReader in(format, sizeof format);
    uint16_t tag = in.u16();
    channels_ = in.u16();
    rate_ = in.i32();
    in.skip(6); // bytes a second, bytes a frame
    bits_ = in.u16();
    if (tag == kExtensible && size >= kExtensibleSize && in.seek(kCodingOffset))
        tag = in.u16();
    if (tag != kPcm || channels_ < 1 || channels_ > 2 || rate_ < 1 || (bits_ != 8 && bits_ != 16))
        return false;
    frameSize_ = bits_ / 8 * channels_;
    return true;
}

int WAVEFILEREADER::GetFormat(int* channels, int* rate, int* bits) const {
    if (channels)
        *channels = channels_;
    if (rate)
        *rate = rate_;
    if (bits)
        *bits = bits_;
    return bits_;
}

int64_t WAVEFILEREADER::GetFrameCount() const {
    return IsOpen() ? int64_t(dataSize_ / frameSize_) : 0;
}

bool WAVEFILEREADER::readBytes(size_t count) {
    if (scratch_.size() < count)
        scratch_.resize(count);
    if (!file_.Read(scratch_.data(), 1, count))
        return false;
    dataRead_ += count;
    return true;
}

void WAVEFILEREADER::convert(int frames, std::vector<FLOAT_BUFFER>& channels) const {
    const char* data = scratch_.data();
    float* left = channels[0].data();
    if (channels_ == 1 && bits_ == 8)
        U8ToFloat(left, reinterpret_cast<const uint8_t*>(data), frames);
    else if (channels_ == 1)
        S16ToFloatEx(left, data, frames, false);
    else if (bits_ == 8)
        StereoU8ToFloat(left, channels[1].data(), reinterpret_cast<const uint8_t*>(data), frames);
    else
        StereoS16ToFloat(left, channels[1].data(), reinterpret_cast<const int16_t*>(data), frames);
}

bool WAVEFILEREADER::ReadFrames(int frames, std::vector<FLOAT_BUFFER>& channels) {
    if (frames == 0)
        return true;
    if (!IsOpen() || frames < 0 || uint64_t(frames) * frameSize_ > dataSize_ - dataRead_ ||
        !readBytes(size_t(frames) * frameSize_))
        return false;
    channels.resize(size_t(channels_));
    for (FLOAT_BUFFER& channel : channels)
        channel.resize(size_t(frames));
    convert(frames, channels);
    return true;
}

int WAVEFILEREADER::ReadFramesPadded(int frames, std::vector<FLOAT_BUFFER>& channels) {
    if (!IsOpen() || frames <= 0 || channels.size() < size_t(channels_))
        return 0;
    const uint64_t left = (dataSize_ - dataRead_) / frameSize_;
    const int count = int(std::min<uint64_t>(left, uint64_t(frames)));
    if (count == 0 || !readBytes(size_t(count) * frameSize_))
        return 0;
    convert(count, channels);
    for (int i = 0; i < channels_; ++i)
        std::fill(channels[size_t(i)].begin() + count, channels[size_t(i)].begin() + frames, 0.0f);
    return count;
}

bool WAVEFILEREADER::ReadRaw(int frames, std::string& bytes) {
    if (frames == 0)
        return true;
    if (!IsOpen() || frames < 0 || uint64_t(frames) * frameSize_ > dataSize_ - dataRead_)
        return false;
    bytes.resize(size_t(frames) * frameSize_);
    if (!file_.Read(bytes.data(), 1, bytes.size()))
        return false;
    dataRead_ += bytes.size();
    return true;
}
