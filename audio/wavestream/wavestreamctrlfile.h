#pragma once

#include "audio/wavestream/peaks.h"
#include "audio/wavestream/rawstream.h"

/// A long recording with its peak tables. Every answer is one PEAK for each channel, and false
/// where the file does not reach.
class WAVESTREAMCTRLFILE {
public:
    /// Level tables up to `memoryLimit` bytes each are kept in memory. False also when the tables
    /// do not belong to the recording and have to be built again.
    bool Open(const char16_t* path, size_t memoryLimit);
    void Close();
    void GetInfo(uint32_t* rate, uint32_t* channels, uint32_t* frames, uint32_t* ratio,
                 uint32_t* levels) const;

    bool ReadRawFrame(int64_t frame, float* samples) { return raw_.ReadFrame(frame, samples); }
    /// Level -1 is the sound itself.
    bool GetPeakAtFrame(int level, int64_t frame, Peak* peaks);
    bool GetPeakRange(int level, int64_t first, int64_t count, Peak* peaks);
    /// For one column of a picture: quick, with edges as exact as the column is wide. `last` is in
    /// it.
    bool GetPeakForSpan(int64_t first, int64_t last, Peak* peaks);
    /// Over exactly the frames from `first` to before `end`.
    bool QueryRangeExact(int64_t first, int64_t end, Peak* peaks);
    /// The same without the part blocks of level 0 at both ends, where there are whole ones.
    bool QueryRangeBlocks(int64_t first, int64_t end, Peak* peaks);

private:
    bool queryRange(int64_t first, int64_t end, bool withEdges, Peak* peaks);
    bool addBlocks(int level, int64_t first, int64_t count, Peak* peaks);

    RAWSTREAMREADER raw_;
    std::deque<PEAKLEVELREADER> levels_;
    uint32_t rate_ = 0, channels_ = 0, frames_ = 0, ratio_ = 0;
    std::vector<Peak> piece_;
};
