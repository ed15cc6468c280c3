// Reading the user's music again against reading it for the first time.
#include "bench/ratio.h"
#include "platform/media/music_library.h"

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

int main(int argc, char** argv) {
    const int count = bench::isBrief(argc, argv) ? 300 : 10'000;
    std::string folder = (fs::temp_directory_path() / "bench-music-XXXXXX").string();
    if (!mkdtemp(folder.data()) ||
        system(("ffmpeg -v quiet -f lavfi -i sine=duration=1 -metadata title=T -metadata album=A " +
                folder + "/0.mp3")
                   .c_str()) != 0)
        return 1;
    for (int i = 1; i < count; ++i)
        fs::copy_file(folder + "/0.mp3", folder + '/' + std::to_string(i) + ".mp3");

    const std::string memory = folder + "/memory.txt";
    bench::compare(
        "The music's second reading against the first", 3,
        [&] {
            if (platform::readMusic(folder, memory, platform::CodePage::Western).size() !=
                size_t(count))
                exit(1);
        },
        [&] {
            fs::remove(memory);
            platform::readMusic(folder, memory, platform::CodePage::Western);
        });
    fs::remove_all(folder);
    return 0;
}
