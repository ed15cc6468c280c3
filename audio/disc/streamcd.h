#pragma once

#include "audio/disc/accesscd.h"
#include "base/thread.h"

#include <condition_variable>
#include <mutex>

/// Reads a track ahead of its player, so that a slow drive is not heard. What asks about drives and
/// tracks uses an access of its own, and never waits for the reader.
class XS_STREAMCD_streamcd1 : public THREAD_thread1 {
public:
    ~XS_STREAMCD_streamcd1() override { Stop(); }

    bool Open(uint32_t kind, int32_t sectorsPerBlock, int32_t blockCount, uint32_t timeout);
    void Close();
    bool Start();
    void Stop();

    void StartTrack(const CD_DRIVE_INFO& drive, int32_t track, uint32_t startFrame);
    void Seek(uint32_t frame);
    struct Status {
        uint32_t capacity = 0, available = 0; ///< frames
        bool ended = false; ///< of the reading; what is in the ring can still be had
        uint32_t trackFrames = 0, position = 0;
    };
    Status GetStatus() const;

    /// As many frames as there are; false once the reader has come to the end.
    bool ReadAvailable(uint32_t frames, int16_t* out, uint32_t* got);
    /// All frames, with silence for those that are missing; false when they will never come.
    bool Read(uint32_t frames, int16_t* out);
    bool ReadFloatAvailable(uint32_t frames, float* const* channels, int32_t channelCount,
                            uint32_t* got);
    bool ReadFloat(uint32_t frames, float* const* channels, int32_t channelCount);

    XS_ACCESSCD_accesscd1& GetQuery() { return query_; }

private:
    struct Request {
        CD_DRIVE_INFO drive;
        int32_t track = -1, sector = 0;
        bool isNewTrack = false;
    };

    void Run() override;
    void fill();
    bool nextRequest(Request* request);
    bool readBlock(const Request& request, uint32_t* trackFrames);
    void deliver(bool isRead, uint32_t trackFrames);
    uint32_t take(uint32_t frames, int16_t* out);

    XS_ACCESSCD_accesscd1 query_;

    // The reader's own.
    XS_ACCESSCD_accesscd1 reader_;
    std::vector<uint8_t> block_;
    uint32_t timeout_ = 5;

    std::atomic<bool> stop_ = false;

    mutable std::mutex mutex_; // guards what follows
    std::condition_variable stopped_;
    std::vector<int16_t> ring_; ///< whole blocks; block n lies at n modulo their number
    int64_t blockSamples_ = 0;
    int32_t sectorsPerBlock_ = 0, blockCount_ = 0;
    int32_t filled_ = 0;   ///< blocks, from the one with the read position on
    int64_t position_ = 0; ///< samples from the track's start
    CD_DRIVE_INFO drive_;
    int32_t track_ = -1;
    bool isNewTrack_ = false;
    bool restartPending_ = false; ///< what is being read belongs to an earlier request
    bool ended_ = false;
    uint32_t trackFrames_ = 0;
    std::vector<int16_t> scratch_; ///< for the float forms
};
