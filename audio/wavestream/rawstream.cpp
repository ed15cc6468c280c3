#include "audio/wavestream/rawstream.h"

#include <cstring>

namespace {

struct Trailer {
    char tag[8] = {'A', 'U', 'D', 'I', 'O', 'R', 'A', 'W'};
    uint32_t version = 1;
    uint32_t rate = 0, channels = 0, frames = 0;
};
static_assert(sizeof(Trailer) == 24);

} // namespace

bool RAWSTREAMREADER::Open(const char16_t* path) {
    Close();
    Trailer trailer;
    const Trailer known;
    const bool isGood =
        file_.OpenFile(path) && file_.GetSize() >= sizeof trailer &&
        file_.Seek(file_.GetSize() - sizeof trailer) && file_.Read(&trailer, sizeof trailer, 1) &&
        memcmp(&trailer, &known, offsetof(Trailer, rate)) == 0 && trailer.channels > 0;
    // Dividing, since the product of what a file says could be anything.
    const uint64_t samples = isGood ? (file_.GetSize() - sizeof trailer) / sizeof(float) : 0;
    if (!isGood || (file_.GetSize() - sizeof trailer) % sizeof(float) != 0 ||
        samples % trailer.channels != 0 || samples / trailer.channels != trailer.frames) {
        Close();
        return false;
    }
    rate_ = trailer.rate;
    channels_ = trailer.channels;
    frames_ = trailer.frames;
    return true;
}

void RAWSTREAMREADER::Close() {
    file_.Close();
    rate_ = channels_ = frames_ = 0;
}

void RAWSTREAMREADER::GetInfo(uint32_t* rate, uint32_t* channels, uint32_t* frames) const {
    *rate = rate_;
    *channels = channels_;
    *frames = frames_;
}

const float* RAWSTREAMREADER::ReadInterleaved(int64_t first, int64_t count) {
    if (first < 0 || count < 0 || first > frames_ || count > int64_t(frames_) - first ||
        channels_ == 0)
        return nullptr;
    const size_t samples = size_t(count) * channels_;
    if (buffer_.size() < std::max<size_t>(samples, 1))
        buffer_.resize(std::max<size_t>(samples, 1));
    const bool isRead = samples == 0 || (file_.Seek(size_t(first) * channels_ * sizeof(float)) &&
                                         file_.Read(buffer_.data(), sizeof(float), samples));
    return isRead ? buffer_.data() : nullptr;
}

bool RAWSTREAMREADER::ReadFrames(int64_t first, int64_t count, float* const* channels) {
    const float* samples = ReadInterleaved(first, count);
    if (!samples)
        return false;
    for (uint32_t c = 0; c < channels_; ++c)
        for (int64_t i = 0; i < count; ++i)
            channels[c][i] = samples[size_t(i) * channels_ + c];
    return true;
}

bool RAWSTREAMREADER::ReadFrame(int64_t frame, float* samples) {
    const float* found = ReadInterleaved(frame, 1);
    if (found)
        std::copy_n(found, channels_, samples);
    return found != nullptr;
}

bool RAWSTREAMWRITER::Open(const char16_t* path, uint32_t rate, uint32_t channels,
                           uint32_t frames) {
    Finish();
    isOpen_ = channels > 0 && file_.OpenFile(path);
    rate_ = rate;
    channels_ = channels;
    frames_ = frames;
    written_ = 0;
    return isOpen_;
}

bool RAWSTREAMWRITER::WriteFrames(int count, const float* const* channels) {
    if (!isOpen_ || count < 0)
        return false;
    buffer_.resize(size_t(count) * channels_);
    for (uint32_t c = 0; c < channels_; ++c)
        for (int i = 0; i < count; ++i)
            buffer_[size_t(i) * channels_ + c] = channels[c][i];
    written_ += uint64_t(count);
    return count == 0 || file_.Write(buffer_.data(), sizeof(float), buffer_.size());
}

bool RAWSTREAMWRITER::Finish() {
    if (!isOpen_)
        return false;
    isOpen_ = false;
    Trailer trailer;
    trailer.rate = rate_;
    trailer.channels = channels_;
    trailer.frames = frames_ == kUnknownFrames ? uint32_t(written_) : frames_;
    if (written_ == trailer.frames && file_.Write(&trailer, sizeof trailer, 1))
        return file_.Close();
    file_.GiveUp();
    return false;
}
