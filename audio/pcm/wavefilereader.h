#pragma once

#include "audio/pcm/float_buffer.h"
#include "base/filereader.h"
#include "base/wstring.h"

#include <string>

/// Reads WAVE files of 8 or 16 bits with one or two channels, from the first frame to the last.
class WAVEFILEREADER {
public:
    /// False, and closed, for anything that is no such file. A file that was cut off plays as far
    /// as it goes.
    bool Open(const WSTRING& path);
    void Close();
    bool IsOpen() const { return frameSize_ > 0; }

    /// Returns the bits; each out may be null.
    int GetFormat(int* channels, int* rate, int* bits) const;
    int64_t GetFrameCount() const;

    /// Exactly so many frames, one buffer for each channel of the file; false when fewer are left.
    bool ReadFrames(int frames, std::vector<FLOAT_BUFFER>& channels);
    /// As many frames as there are; the rest of the buffers, which hold at least `frames` values
    /// each, becomes silence. Returns the frames read.
    int ReadFramesPadded(int frames, std::vector<FLOAT_BUFFER>& channels);
    /// The bytes as they stand in the file.
    bool ReadRaw(int frames, std::string& bytes);

private:
    bool readHeader();
    bool readFormat(uint32_t size);
    bool readBytes(size_t count);
    void convert(int frames, std::vector<FLOAT_BUFFER>& channels) const;

    FILEREADER file_;
    int channels_ = 0, rate_ = 0, bits_ = 0;
    int frameSize_ = 0; ///< bytes; 0 while closed
    uint64_t dataSize_ = 0, dataRead_ = 0;
    std::vector<char> scratch_;
};
