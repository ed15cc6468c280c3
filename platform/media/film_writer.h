#pragma once
// Writes one film with a picture and a sound stream, encoding as it goes.

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace platform {

struct FilmFormat {
    enum class Kind {
        Asf, ///< WMV2 pictures, WMA sound
        Avi, ///< JPEG pictures, plain sound
    };
    Kind kind = Kind::Avi;
    int width = 0, height = 0;
    int64_t frameTime = 0; ///< 100 ns
    int channels = 0, sampleRate = 0;
    int sampleBits = 0;    ///< 8 (unsigned) or 16
    int64_t tolerance = 0; ///< how far one stream may lead the other, 100 ns
};

/// One thread at a time.
class FilmWriter {
public:
    FilmWriter();
    ~FilmWriter();

    enum class Failure {
        None,
        NoEncoder, ///< missing, or it does not take such pictures or sound
        DiskFull,
        Other,
    };

    Failure open(const std::string& path, const FilmFormat& format);
    /// The next picture: for `Asf` rows of blue, green, red from the bottom up, each filled up to
    /// 4 bytes; for `Avi` a JPEG picture.
    Failure writePicture(std::span<const uint8_t> picture);
    /// The next sound, in whole frames.
    Failure writeSound(std::span<const uint8_t> samples);
    /// Completes the film. What was written stays playable without it.
    Failure close();

    /// Grows with whatever this process writes into films: a slow disk is not one that stands
    /// still.
    static uint64_t written();

private:
    struct Data;
    std::unique_ptr<Data> data_;
};

} // namespace platform
