#pragma once
// Long recordings as plain samples: 32-bit floating point, the channels of one frame side by side,
// and 24 bytes behind them that say what they are.

#include "base/filereader.h"
#include "base/filewriter.h"

#include <vector>

class RAWSTREAMREADER {
public:
    /// False, and closed, for a file that is damaged or something else.
    bool Open(const char16_t* path);
    void Close();
    void GetInfo(uint32_t* rate, uint32_t* channels, uint32_t* frames) const;

    /// All `count` frames or none.
    bool ReadFrames(int64_t first, int64_t count, float* const* channels);
    /// The same as they stand in the file; valid until the next read.
    const float* ReadInterleaved(int64_t first, int64_t count);
    bool ReadFrame(int64_t frame, float* samples);

private:
    FILEREADER file_;
    uint32_t rate_ = 0, channels_ = 0, frames_ = 0;
    std::vector<float> buffer_;
};

/// The file appears once it is complete.
class RAWSTREAMWRITER {
public:
    static constexpr uint32_t kUnknownFrames = 0xFFFFFFFF; ///< counted as they come

    ~RAWSTREAMWRITER() { Finish(); }

    bool Open(const char16_t* path, uint32_t rate, uint32_t channels, uint32_t frames);
    bool WriteFrames(int count, const float* const* channels);
    /// What the last write has put into the file.
    const std::vector<float>& GetWritten() const { return buffer_; }
    /// False when frames are missing or too many.
    bool Finish();

private:
    FILEWRITER file_;
    bool isOpen_ = false;
    uint32_t rate_ = 0, channels_ = 0, frames_ = 0;
    uint64_t written_ = 0;
    std::vector<float> buffer_;
};
