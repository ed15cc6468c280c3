// Playing: how fast a file can be read through a graph, and what one block of the mix costs.
#include "bench/ratio.h"

#include "audio/playback/audiofile_graph.h"
#include "audio/playback/wavefileplayer.h"
#include "tests/audio/playback/sound_files.h"

#include "platform/text/unicode.h"

#include <thread>

namespace {

constexpr int kRate = 48000, kBlock = 6144;

struct Output {
    FLOAT_BUFFER left = FLOAT_BUFFER(kBlock), right = FLOAT_BUFFER(kBlock);
    float* channels[2] = {left.data(), right.data()};
};

void open(AUDIOFILE_GRAPH& graph, const std::string& file) {
    graph.SetSampleRate(kRate);
    graph.SetBlockSize(kBlock);
    if (!graph.Open(platform::toWide(file).c_str()) || !graph.Run())
        std::exit(1);
}

/// As fast as it comes.
void readAll(const std::string& file) {
    AUDIOFILE_GRAPH graph;
    open(graph, file);
    Output output;
    int64_t read = 0, position = 0;
    while (!graph.IsDrained()) {
        graph.GetPositionMs(&position);
        if ((position + 1) * kRate / 1000 < read + kBlock) {
            std::this_thread::yield();
            continue;
        }
        graph.Read(output.channels, kBlock);
        read += kBlock;
    }
}

} // namespace

int main(int argc, char** argv) {
    const bool isBrief = bench::isBrief(argc, argv);
    SoundFolder folder;
    const std::string song = folder.make("song.mp3", isBrief ? 60 : 1800, "-b:a 128k");
    bench::compare(
        "MP3 through the graph, against ffmpeg's own program", isBrief ? 1 : 3,
        [&] { readAll(song); },
        [&] {
            const std::string command = "ffmpeg -nostdin -loglevel error -i " + song +
                                        " -ar 48000 -ac 2 -c:a pcm_s16le -f null -";
            if (std::system(command.c_str()) != 0)
                std::exit(1);
        });

    // What the thread that plays has to do for one block, with everything sounding.
    const int blocks = isBrief ? 50 : 400;
    const double seconds = blocks * double(kBlock) / kRate + 2;
    const std::string music = folder.make("music.mp3", seconds);
    const std::string talk = folder.make("talk.wav", seconds, "-ar 22050 -ac 1");
    AUDIOFILE_GRAPH graph;
    open(graph, music);
    WAVEFILEPLAYER1::WAVEFILEPLAYER players[2];
    for (auto& player : players) {
        player.SetOutputRate(kRate);
        if (!player.Open(platform::toWide(talk)))
            return 1;
    }
    Output output;
    std::vector<double> times;
    for (int i = 0; i < blocks; ++i) {
        times.push_back(bench::seconds([&] {
            graph.Read(output.channels, kBlock);
            for (auto& player : players)
                player.Read(output.channels, kBlock);
        }));
        std::this_thread::sleep_for(std::chrono::milliseconds(isBrief ? 1 : 5));
    }
    std::ranges::sort(times);
    const double worst = times[times.size() * 99 / 100], length = double(kBlock) / kRate;
    bench::report("%-56s %8.3f times (%.3f ms against %.3f ms)\n",
                  "Mixing a file and two speeches, against playing it", worst / length, worst * 1e3,
                  length * 1e3);
}
