#pragma once
// How loud a long recording is, at several degrees of detail, so that a picture of any part of it
// needs few numbers. Level 0 tells the peaks of every `ratio` frames, level 1 those of every
// `ratio` blocks of level 0, and so on. Frames behind the last whole block of a level are not in
// it.

#include "base/filereader.h"
#include "base/filewriter.h"

#include <deque>
#include <vector>

/// Of one channel.
struct Peak {
    float min, max;
    /// Takes no place in any range.
    static constexpr Peak none() { return {10000, -10000}; }
    void add(const Peak& other) {
        min = other.min < min ? other.min : min;
        max = other.max > max ? other.max : max;
    }
    bool operator==(const Peak&) const = default;
};
static_assert(sizeof(Peak) == 8);

/// What "song.tbh" beside "song.raw" says.
struct PeakHeader {
    uint32_t ratio = 0, channels = 0, frames = 0;

    bool read(const char16_t* path);
    bool write(const char16_t* path) const;
    int levels() const;
    static WSTRING pathOf(const char16_t* rawPath);
    /// "song_0.tbl" for level 0.
    static WSTRING levelPath(const char16_t* rawPath, int level);
};

class PEAKLEVELREADER {
public:
    /// A file no larger than `memoryLimit` is kept in memory.
    bool Open(const char16_t* path, uint64_t blockSize, uint32_t channels, uint32_t frames,
              size_t memoryLimit);
    /// One for each channel, over all the blocks.
    bool ReadBlocks(int64_t first, int64_t count, Peak* peaks);
    bool ReadBlockAt(int64_t frame, Peak* peaks);
    /// Over every block that the range touches.
    bool ReadFrameRange(int64_t first, int64_t count, Peak* peaks);

private:
    FILEREADER file_;
    uint64_t blockSize_ = 1;
    uint32_t channels_ = 0, frames_ = 0;
    int64_t blocks_ = 0;
    std::vector<Peak> buffer_;
};

/// Writes one level. The file appears in `Close`, when it is complete.
class PEAKLEVELWRITER {
public:
    bool Create(const char16_t* path, uint32_t inputsPerBlock, uint32_t channels, uint64_t blocks);
    /// The next frames, as they stand side by side.
    void AddFrames(const float* samples, uint64_t count);
    /// The next blocks of the level below.
    void AddPeaks(const Peak* peaks, size_t count);
    /// Writes the blocks that were completed since the last call, and hands them over.
    bool Flush(std::vector<Peak>* completed);
    bool Close();

private:
    void complete();

    FILEWRITER file_;
    uint32_t inputsPerBlock_ = 1, channels_ = 0, inputs_ = 0;
    uint64_t blocks_ = 0, written_ = 0;
    std::vector<float> low_, high_; ///< several frames side by side, which is faster
    std::vector<Peak> completed_;
};

/// All tables of one recording.
class PeakTableWriter {
public:
    bool Create(const char16_t* rawPath, const PeakHeader& header);
    bool AddFrames(const float* samples, size_t count);
    /// False when frames are missing. The header comes last, so that tables which were not
    /// completed are none.
    bool Finish();
    void GiveUp();

private:
    WSTRING path_;
    PeakHeader header_;
    std::deque<PEAKLEVELWRITER> levels_;
    bool isOpen_ = false;
};
