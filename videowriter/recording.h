#pragma once

#include "platform/media/film_writer.h"
#include "videowriter/marker.h"
#include "videowriter/qzvw.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <span>
#include <string>
#include <thread>
#include <vector>

/// One film in the making: gives the pushed buffers their times, keeps sound and pictures in step,
/// and encodes on a thread of its own. Room for waiting buffers is bounded by the tolerance between
/// the streams; a push waits when there is none.
class Recording {
public:
    /// `params` is sound and its outer size settled; `marker` may be null and outlives this.
    Recording(const QZVW_PARAMS& params, Marker* marker);
    ~Recording();

    HRESULT start(const std::string& path);
    /// Completes the film with all that waits. False when something could not be written.
    bool finish();
    /// Ends a push that waits for room; from any thread.
    void refuse();

    /// One thread at a time.
    HRESULT push(QZVW_STREAMID stream, std::span<const uint8_t> bytes, bool isActive);
    /// Length of the shorter stream, 100 ns.
    int64_t length() const;
    bool isEmpty() const { return soundBytes_ == 0 && pictures_ == 0; }

private:
    using Bytes = std::shared_ptr<std::vector<uint8_t>>;
    struct Item {
        QZVW_STREAMID stream;
        Bytes bytes;
    };

    int64_t soundTime() const;
    int64_t pictureTime() const { return pictures_ * params_.video.frametime; }
    HRESULT pushSound(std::span<const uint8_t> bytes);
    HRESULT pushPicture(std::span<const uint8_t> bytes);
    HRESULT fillSilence(int64_t until);
    HRESULT repeatPicture(int64_t until);
    Bytes blackPicture() const;
    HRESULT deliver(QZVW_STREAMID stream, Bytes bytes);

    Bytes freshBuffer(size_t size);
    void encode();
    platform::FilmWriter::Failure write(const Item& item);

    const QZVW_PARAMS params_;
    Marker* const marker_;
    const bool isJpeg_;     ///< pushed JPEG pictures go into the film as they are
    const int soundFrame_;  ///< bytes
    size_t soundBlock_ = 0; ///< bytes of the largest sound buffer
    size_t room_[2] = {};   ///< waiting buffers of each stream

    int64_t soundBytes_ = 0, pictures_ = 0;
    Bytes lastPicture_;

    platform::FilmWriter film_;
    std::thread encoder_;
    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<Item> waiting_;
    size_t used_[2] = {};
    std::vector<Bytes> spare_;
    bool isFinishing_ = false, isRefusing_ = false;
    platform::FilmWriter::Failure failure_ = platform::FilmWriter::Failure::None;
};
