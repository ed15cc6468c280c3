#include "videowriter/recording.h"

#include "videowriter/picture.h"

#include <algorithm>
#include <cstring>

using Failure = platform::FilmWriter::Failure;

namespace {

constexpr int64_t kSecond = 10'000'000; ///< 100 ns
constexpr int kPictureQuality = 70;

int64_t divideUp(int64_t value, int64_t by) {
    return (value + by - 1) / by;
}

bool isWhole(const QZVW_PARAMS& params) {
    return params.video.position == POINT{} && params.video.size == params.video.outersize;
}

HRESULT resultOf(Failure failure) {
    switch (failure) {
    case Failure::None:
        return S_OK;
    case Failure::NoEncoder:
        return kWriterNoEncoder;
    case Failure::DiskFull:
        return kWriterDiskFull;
    case Failure::Other:
        break;
    }
    return E_FAIL;
}

} // namespace

Recording::Recording(const QZVW_PARAMS& params, Marker* marker)
    : params_(params),
      marker_(marker),
      isJpeg_(!(params.flags & (QZVWF_WRITEASF | QZVWF_DRAWMARKER | QZVWF_FEEDRGB24)) &&
              isWhole(params)),
      soundFrame_(params.audio.sampledepth / 8 * params.audio.channels) {
    const int64_t bytesPerSecond = int64_t(soundFrame_) * params.audio.samplerate;
    const int64_t tolerance = std::max<int64_t>(params.synctolerance, 0);
    const int64_t block = std::max<int64_t>(
        divideUp(bytesPerSecond * params.video.frametime / kSecond, soundFrame_), 1);
    soundBlock_ = size_t(block * soundFrame_);
    const auto buffers = [](int64_t count) { return size_t(2 * std::max<int64_t>(count, 1)); };
    room_[QZVW_STREAMID_AUDIO] = buffers(divideUp(
        int64_t(double(bytesPerSecond) * double(tolerance) / kSecond), int64_t(soundBlock_)));
    room_[QZVW_STREAMID_VIDEO] = buffers(divideUp(tolerance, params.video.frametime));
}

Recording::~Recording() {
    finish();
}

HRESULT Recording::start(const std::string& path) {
    const bool isAsf = params_.flags & QZVWF_WRITEASF;
    const Failure failure = film_.open(
        path, {.kind = isAsf ? platform::FilmFormat::Kind::Asf : platform::FilmFormat::Kind::Avi,
               .width = params_.video.outersize.cx,
               .height = params_.video.outersize.cy,
               .frameTime = params_.video.frametime,
               .channels = params_.audio.channels,
               .sampleRate = params_.audio.samplerate,
               .sampleBits = params_.audio.sampledepth,
               .tolerance = params_.synctolerance});
    if (failure == Failure::None)
        encoder_ = std::thread(&Recording::encode, this);
    return resultOf(failure);
}

bool Recording::finish() {
    if (!encoder_.joinable())
        return failure_ == Failure::None;
    {
        const std::scoped_lock lock(mutex_);
        isFinishing_ = true;
    }
    changed_.notify_all();
    encoder_.join();
    // Players refuse a film without any picture, and its sound with it.
    if (pictures_ == 0 && soundBytes_ > 0 && failure_ == Failure::None)
        failure_ = write({QZVW_STREAMID_VIDEO, blackPicture()});
    const Failure failure = film_.close();
    if (failure_ == Failure::None)
        failure_ = failure;
    return failure_ == Failure::None;
}

void Recording::refuse() {
    {
        const std::scoped_lock lock(mutex_);
        isRefusing_ = true;
    }
    changed_.notify_all();
}

// --- what is pushed ---

int64_t Recording::soundTime() const {
    // Whole seconds apart, so that long recordings do not overflow.
    const int64_t bytesPerSecond = int64_t(soundFrame_) * params_.audio.samplerate;
    return soundBytes_ / bytesPerSecond * kSecond +
           soundBytes_ % bytesPerSecond * kSecond / bytesPerSecond;
}

int64_t Recording::length() const {
    return std::min(soundTime(), pictureTime());
}

HRESULT Recording::push(QZVW_STREAMID stream, std::span<const uint8_t> bytes, bool isActive) {
    if (stream != QZVW_STREAMID_AUDIO && stream != QZVW_STREAMID_VIDEO)
        return E_INVALIDARG;
    // Without sound from outside, silence keeps pace with the pictures.
    const int64_t lead = isActive ? params_.synctolerance : 0;
    if (stream == QZVW_STREAMID_VIDEO) {
        const HRESULT result = pushPicture(bytes);
        return FAILED(result) ? result : fillSilence(pictureTime() - lead);
    }
    if (!isActive)
        return S_OK;
    const HRESULT result = pushSound(bytes);
    return FAILED(result) ? result : repeatPicture(soundTime() - lead);
}

HRESULT Recording::pushSound(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const size_t count = std::min(bytes.size(), soundBlock_);
        const Bytes buffer = freshBuffer(count);
        std::copy_n(bytes.begin(), count, buffer->begin());
        if (const HRESULT result = deliver(QZVW_STREAMID_AUDIO, buffer); FAILED(result))
            return result;
        soundBytes_ += int64_t(count);
        bytes = bytes.subspan(count);
    }
    return S_OK;
}

HRESULT Recording::fillSilence(int64_t until) {
    while (soundTime() < until) {
        const Bytes buffer = freshBuffer(soundBlock_);
        std::ranges::fill(*buffer, params_.audio.sampledepth == 8 ? 0x80 : 0);
        if (const HRESULT result = deliver(QZVW_STREAMID_AUDIO, buffer); FAILED(result))
            return result;
        soundBytes_ += int64_t(soundBlock_);
    }
    return S_OK;
}

HRESULT Recording::pushPicture(std::span<const uint8_t> bytes) {
    const SIZE size = params_.video.size, outer = params_.video.outersize;
    const bool isRaw = params_.flags & QZVWF_FEEDRGB24;
    if (isRaw && bytes.size() < pictureBytes(size))
        return E_INVALIDARG;
    if (bytes.size() > pictureBytes(outer))
        return kWriterOverflow;

    Bytes buffer = freshBuffer(isJpeg_ ? bytes.size() : pictureBytes(outer));
    if (isJpeg_ || (isRaw && isWhole(params_))) {
        std::copy_n(bytes.begin(), buffer->size(), buffer->begin());
    } else if (isRaw) {
        placePicture(*buffer, outer, bytes, size, params_.video.position);
    } else if (const auto picture = pictureOfJpeg(bytes, size); !picture.empty()) {
        placePicture(*buffer, outer, picture, size, params_.video.position);
    } else {
        std::ranges::fill(*buffer, 0);
    }
    lastPicture_ = buffer;
    const HRESULT result = deliver(QZVW_STREAMID_VIDEO, std::move(buffer));
    pictures_ += SUCCEEDED(result);
    return result;
}

HRESULT Recording::repeatPicture(int64_t until) {
    while (pictureTime() < until) {
        if (!lastPicture_)
            lastPicture_ = blackPicture();
        if (const HRESULT result = deliver(QZVW_STREAMID_VIDEO, lastPicture_); FAILED(result))
            return result;
        ++pictures_;
    }
    return S_OK;
}

Recording::Bytes Recording::blackPicture() const {
    const SIZE size = params_.video.outersize;
    std::vector<uint8_t> black(pictureBytes(size));
    if (isJpeg_)
        black = jpegOfPicture(black, size, kPictureQuality);
    return std::make_shared<std::vector<uint8_t>>(std::move(black));
}

// --- the way to the encoder ---

/// A buffer that nobody uses any more, or a new one.
Recording::Bytes Recording::freshBuffer(size_t size) {
    Bytes buffer;
    {
        const std::scoped_lock lock(mutex_);
        const auto free = std::ranges::find_if(spare_, [&](const Bytes& each) {
            return each.use_count() == 1 && each->capacity() >= size &&
                   each->capacity() / 2 <= size;
        });
        if (free != spare_.end()) {
            buffer = std::move(*free);
            spare_.erase(free);
        }
    }
    if (!buffer)
        buffer = std::make_shared<std::vector<uint8_t>>();
    buffer->resize(size);
    return buffer;
}

HRESULT Recording::deliver(QZVW_STREAMID stream, Bytes bytes) {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] {
        return used_[stream] < room_[stream] || isRefusing_ || failure_ != Failure::None;
    });
    if (failure_ != Failure::None)
        return resultOf(failure_);
    if (isRefusing_ || !encoder_.joinable())
        return kWriterWrongState;
    ++used_[stream];
    waiting_.push_back({stream, std::move(bytes)});
    lock.unlock();
    changed_.notify_all();
    return S_OK;
}

void Recording::encode() {
    std::unique_lock lock(mutex_);
    for (;;) {
        changed_.wait(lock, [&] { return !waiting_.empty() || isFinishing_; });
        if (waiting_.empty())
            return;
        Item item = std::move(waiting_.front());
        waiting_.pop_front();
        lock.unlock();
        const Failure failure = failure_ == Failure::None ? write(item) : Failure::None;
        lock.lock();
        if (failure != Failure::None)
            failure_ = failure;
        --used_[item.stream];
        if (spare_.size() < room_[0] + room_[1] &&
            std::ranges::find(spare_, item.bytes) == spare_.end())
            spare_.push_back(std::move(item.bytes));
        changed_.notify_all();
    }
}

Failure Recording::write(const Item& item) {
    if (item.stream == QZVW_STREAMID_AUDIO)
        return film_.writeSound(*item.bytes);
    if (isJpeg_)
        return film_.writePicture(*item.bytes);
    // The kept picture stays as it was pushed: it may be shown again with a later time on it.
    std::vector<uint8_t> marked;
    std::span<const uint8_t> picture = *item.bytes;
    if (marker_) {
        marked = *item.bytes;
        marker_->draw(marked);
        picture = marked;
    }
    if (params_.flags & QZVWF_WRITEASF)
        return film_.writePicture(picture);
    const auto jpeg = jpegOfPicture(picture, params_.video.outersize, kPictureQuality);
    return jpeg.empty() ? Failure::Other : film_.writePicture(jpeg);
}
