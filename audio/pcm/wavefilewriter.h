#pragma once

#include "audio/pcm/float_buffer.h"
#include "base/wstring.h"

#include <cstdint>
#include <cstdio>
#include <memory>

/// Writes a WAVE file of 8 or 16 bits with one or two channels. It is written in place, because a
/// recording may be too large to keep twice; its lengths are right only after `Close`.
class WAVEFILEWRITER {
public:
    ~WAVEFILEWRITER() { Close(); }

    bool Create(const WSTRING& path, int channels, int rate, int bits);
    /// Completes the file. False when that, or any write before, has failed.
    bool Close();
    bool IsOpen() const { return file_ != nullptr; }

    /// Values beyond -1 to 1 are clipped. Each is false unless all of it was written.
    bool WriteFrames(const float* const* channels, int channelCount, int frames);
    bool WriteChannels(const std::vector<FLOAT_BUFFER>& channels);
    bool WriteBytes(const void* bytes, size_t length);

private:
    struct CloseFile {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    bool put(const void* bytes, size_t length);

    std::unique_ptr<std::FILE, CloseFile> file_;
    int channels_ = 0, bits_ = 0;
    uint32_t dataSize_ = 0;
    bool hasFailed_ = false;
    std::vector<char> scratch_;
};
