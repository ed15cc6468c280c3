// Playing: what a cycle, the analysis and an idle step cost, how long the gap between two tracks
// is, and whether memory grows.
#include "bench/ratio.h"

#include <malloc.h>

#include "audio/playback/audiofile_graph.h"
#include "platform/core/messages.h"
#include "player/library/datactrl.h"
#include "player/play/playctrltrans.h"
#include "player/sound/kovafilter.h"
#include "tests/audio/playback/sound_files.h"
#include "tests/player/sound/mixer.h"
#include "tests/support/own_folders.h"
#include "ui/core/postmessagewnd1.h"
#include "ui/core/timerwnd1.h"

namespace {

thread_local long allocations = 0;

constexpr int kRate = STREAMCTRL1::STREAMCTRL::kSampleRate, kCycle = Mixer::kFrames;
constexpr double kCycleSeconds = double(kCycle) / kRate;

WSTRING wide(const std::string& text) {
    return WSTRING::ConstructFromAnsi(text.c_str());
}

struct Player {
    Player() {
        database->CreateSpecialFolders();
        robot.Register();
        hub.Init(nullptr, database, robot, stream, {}, nullptr);
    }
    void playFolderOf(int count, const WSTRING& path) {
        const int folder = database->GetSpecialFolder(SpecialFolder::Playlist);
        database->DeleteChildren(folder);
        KOVAMEDIA2::FILE_MEDIA file;
        file.SetPath(path);
        for (int i = 0; i < count; ++i)
            database->AddItem(folder, file);
        hub.PlaySequence(folder, folder, folder, false);
    }

    KOVACTRLMANAGER1::SilentKova robot;
    DATACTRL2::DataCtrlHandle database;
    StreamHandle stream;
    PLAYCTRLTRANS2::PLAYCTRL_TRANS hub;
};

void fullCycle(Player& player, const WSTRING& music) {
    STREAMCTRL1::STREAMCTRL& stream = *player.stream;
    stream.Init([](const float* const*, int, void*) {}, nullptr, player.robot);
    stream.OpenWithoutDevice();
    const WSTRING text = u"This sentence is long enough to go on for all of the cycles that count.";
    stream.ReadFeedItems({text}, nullptr);
    Mixer mixer;
    while (stream.IsReadingFeed() && std::ranges::count(mixer.output, 0.0f) == kCycle)
        mixer.cycle(stream);
    stream.StartSound(music);
    stream.SpeakText(1, nullptr, text);

    constexpr int kCycles = 20;
    FLOAT_BUFFER left(kCycle), right(kCycle);
    float* const out[] = {left.data(), right.data()};
    const float* const heard[] = {mixer.microphone.data()};
    double seconds = 0;
    long allocated = 0;
    for (int i = 0; i < kCycles; ++i) {
        stream.QueueRobotSound(1, kCycle, heard);
        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // for the decoder
        const long before = allocations;
        seconds += bench::seconds([&] { stream.Cycle(nullptr, out, kCycle); });
        allocated += allocations - before;
    }
    bench::report("one cycle with file, speech, feed and microphone: %.2f %% of its time, %ld "
                  "allocations\n",
                  100 * seconds / kCycles / kCycleSeconds, allocated);
    stream.StopFeedPlayer();
    stream.StopSpeech(1);
    stream.StopSound();
}

void readAll(const WSTRING& path, AUDIOFILE_GRAPH::Filter filter) {
    AUDIOFILE_GRAPH graph;
    graph.SetSampleRate(kRate);
    graph.SetBlockSize(kCycle);
    graph.Open(path, std::move(filter));
    graph.Run();
    FLOAT_BUFFER left(kCycle), right(kCycle);
    float* const out[] = {left.data(), right.data()};
    while (!graph.IsDrained()) {
        graph.Read(out, kCycle);
        std::this_thread::yield();
    }
}

void idleStep(Player& player, int rounds) {
    constexpr int kTimes = 10'000;
    XS_POSTMESSAGEWND_postmessagewnd1 window;
    window.Register(
        nullptr, [](void*) {}, nullptr);
    window.Create();
    bench::compare(
        "idle steps of the hub against posted messages", rounds,
        [&] {
            for (int i = 0; i < kTimes; ++i)
                player.hub.Step();
        },
        [&] {
            for (int i = 0; i < kTimes; ++i) {
                window.Post();
                platform::pumpWaiting();
            }
        });
}

/// In real time, with the hub on its timer.
void gapBetweenTracks(Player& player, const WSTRING& track, int tracks) {
    std::vector<float> mix;
    player.stream->Close();
    player.stream->Init(keepFeed, &mix, player.robot);
    player.stream->Open(0);
    XS_TIMERWND_timerwnd1 timer;
    timer.Register(
        nullptr, player.hub.kStepMs, [](void* it) { static_cast<Player*>(it)->hub.Step(); },
        &player, true);
    timer.Create();
    player.playFolderOf(tracks, track);
    platform::pumpUntil([&] { return player.hub.IsIdle(); });
    player.stream->Close();
    player.stream->Init(nullptr, nullptr, player.robot);

    ptrdiff_t longest = 0, last = -1;
    for (ptrdiff_t i = 0; i < std::ssize(mix); ++i) {
        if (std::abs(mix[size_t(i)]) < 0.01f)
            continue;
        longest = last < 0 ? 0 : std::max(longest, i - last);
        last = i;
    }
    bench::report("longest silence between two tracks: %.2f cycles\n", double(longest) / kCycle);
}

void memory(Player& player, const WSTRING& blip, int items) {
    player.stream->OpenWithoutDevice();
    Mixer mixer;
    const auto afterPlaying = [&](int folders) {
        for (int i = 0; i < folders; ++i)
            for (player.playFolderOf(10, blip); !player.hub.IsIdle(); player.hub.Step())
                mixer.cycle(*player.stream);
        return mallinfo2().uordblks + mallinfo2().hblkhd;
    };
    const size_t early = afterPlaying(items / 100), late = afterPlaying(items * 9 / 100);
    bench::report("memory after %d items: %zu bytes, after %d: %zu\n", items / 10, early, items,
                  late);
}

} // namespace

#pragma GCC diagnostic ignored "-Wmismatched-new-delete" // both are here

void* operator new(size_t size) {
    ++allocations;
    return std::malloc(std::max<size_t>(size, 1));
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

int main(int argc, char** argv) {
    const std::string own = moveToOwnFolders(argv);
    const bool isBrief = bench::isBrief(argc, argv);
    const int rounds = isBrief ? 1 : 7;
    {
        SoundFolder files;
        const WSTRING music = wide(files.make("music.mp3", isBrief ? 8 : 120));
        Player player;
        fullCycle(player, music);
        bench::compare(
            "an MP3 through the analysis against the plain filter", rounds,
            [&] { readAll(music, std::make_shared<KOVAFILTER>(4 * kRate)); },
            [&] { readAll(music, nullptr); });
        idleStep(player, rounds);
        gapBetweenTracks(player, wide(files.make("track.mp3", isBrief ? 0.3 : 5)), isBrief ? 2 : 5);
        memory(player, wide(files.make("blip.wav", 0.1)), isBrief ? 100 : 1000);
    }
    std::filesystem::remove_all(own);
}
