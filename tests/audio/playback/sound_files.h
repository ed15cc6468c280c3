#pragma once
// Sound files made by FFmpeg's own program, and what it decodes them to.

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

/// Gone with the object.
class SoundFolder {
public:
    SoundFolder() {
        std::string name = std::filesystem::temp_directory_path() / "sound-XXXXXX";
        folder_ = mkdtemp(name.data());
    }
    ~SoundFolder() { std::filesystem::remove_all(folder_); }

    std::string path(const std::string& name) const { return folder_ + "/" + name; }

    /// A tone that rises, so that every place sounds different; `options` name rate, codec and so
    /// on.
    std::string make(const std::string& name, double seconds, const std::string& options = "") {
        run("-f lavfi -i 'aevalsrc=0.3*sin(2*PI*(200*t+40*t*t))|0.2*sin(2*PI*700*t):s=44100:d=" +
            std::to_string(seconds) + "' " + options + " " + path(name));
        return path(name);
    }
    /// Left and right in turn; one channel is heard on both sides as it is.
    std::vector<int16_t> decode(const std::string& file, int rate, int channels = 2) {
        const std::string raw = path("decoded.raw");
        run("-i " + file + " -vn -f s16le -ar " + std::to_string(rate) + " -ac " +
            std::to_string(channels) + " " + raw);
        std::ifstream in(raw, std::ios::binary);
        const std::vector<char> bytes{std::istreambuf_iterator<char>(in), {}};
        const auto* samples = reinterpret_cast<const int16_t*>(bytes.data());
        std::vector<int16_t> sides(bytes.size() / sizeof(int16_t) * 2 / size_t(channels));
        for (size_t i = 0; i < sides.size(); ++i)
            sides[i] = samples[channels == 1 ? i / 2 : i];
        return sides;
    }

private:
    static void run(const std::string& arguments) {
        if (std::system(("ffmpeg -nostdin -loglevel error -y " + arguments).c_str()) != 0)
            throw std::runtime_error("ffmpeg " + arguments);
    }

    std::string folder_;
};
