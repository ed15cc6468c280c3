#pragma once
// The sound of media files and streams, decoded and brought to one sample rate.

#include <atomic>
#include <memory>
#include <string>

#include "platform/media/sound_source.h"

namespace platform {

/// Plays WAVE, MP3 and Windows Media files, and streams (also AAC and Ogg) from addresses of the
/// kinds http, https, mms and rtsp. Other files and addresses are refused, also where a playlist in
/// the place of a sound file names them.
class SoundFile : public SoundSource {
public:
    explicit SoundFile(int rate);
    ~SoundFile() override;

    /// True once the first sound is decoded. Ends early when interrupted, and gives up a server
    /// that has been silent for 15 s.
    bool open(const std::string& pathOrAddress);

    int rate() const override { return rate_; }
    int read(int16_t* frames, int max) override;
    bool seek(double seconds) override;
    void interrupt(bool isSet) override;
    double duration() const override;
    bool canSeek() const override;

private:
    struct Data;
    int rate_;
    std::unique_ptr<Data> data_;
};

} // namespace platform
