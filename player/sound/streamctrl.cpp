#include "player/sound/streamctrl.h"

#include "audio/pcm/level.h"
#include "base/folders.h"
#include "base/record.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"
#include "player/sound/sound_graph.h"
#include "player/speech/rss_player.h"

namespace STREAMCTRL1 {
namespace {

constexpr int kBits = 16, kDeviceBlocks = 4;
constexpr int kLookAheadMs = 4000;
constexpr int kRobotSoundLimit = 100 * STREAMCTRL::kCycleFrames;
constexpr uint32_t kSavedVersion = 4;

} // namespace

STREAMCTRL::STREAMCTRL()
    : playerFiles_(PathWorkTtsFolder(), 0),
      graphFiles_(PathWorkTtsFolder(), 1),
      feedPlayer_(std::make_unique<RSSPLAYER1::RSS_PLAYER>()) {
    CreateFolderTree(PathWorkTtsFolder());
    device_.SetCallback([](float** in, float** out, int frames,
                           void* self) { static_cast<STREAMCTRL*>(self)->Cycle(in, out, frames); },
                        this);
}

STREAMCTRL::~STREAMCTRL() {
    Close();
}

void STREAMCTRL::Init(FeedCallback callback, void* context, const CK_KOVA& robot) {
    Attach(robot);
    feedCallback_ = callback;
    feedContext_ = context;
}

bool STREAMCTRL::Open(HWND mainWindow) {
    Close();
    if (!device_.Open(mainWindow, kChannels, kChannels, kBits, kSampleRate, kDeviceBlocks,
                      kCycleFrames, DIRECTSOUNDHOST::Microphone::OnDemand))
        return false;
    prepare();
    if (!device_.Start())
        Close();
    return isOpen_;
}

void STREAMCTRL::OpenWithoutDevice() {
    Close();
    prepare();
}

void STREAMCTRL::prepare() {
    scratch_.fill(FLOAT_BUFFER(kCycleFrames));
    SetDelay(delayMs_);
    if (graph_)
        graph_->Run();
    wavePlayer_.SetOutputRate(kSampleRate);

    const WSTRING feedFolder = PathWorkRssFolder();
    CreateFolderTree(feedFolder);
    DeleteFilesMatching(feedFolder, u"*.wav");
    feedPlayer_->SetFolderAndRate(feedFolder, kSampleRate);
    isOpen_ = true;
}

void STREAMCTRL::Close() {
    if (!isOpen_)
        return;
    device_.Close();
    if (graph_)
        graph_->Stop();
    wavePlayer_.Close();
    isOpen_ = false;
}

/// The desktop shows a program that holds the microphone as one that listens.
void STREAMCTRL::updateMicrophone() {
    device_.SetCapturing(isRecording_ || levels().mixesCapture);
}

void STREAMCTRL::SetDelay(int milliseconds) {
    delayMs_ = std::clamp(milliseconds, 0, GetSoundDelayMax());
    // A cycle that finds no room pushes the oldest out, which settles the delay at twice `frames`
    // up to one cycle, and at one cycle more than `frames` above.
    const int frames = kSampleRate / 1000 * delayMs_;
    Rings lines;
    for (SAMPLE_BLOCK& line : lines)
        line.Reset(kCycleFrames + frames, frames);
    const std::lock_guard lock(mutex_);
    delayLines_.swap(lines);
}

// --- the cycle -----------------------------------------------------------------------------------

void STREAMCTRL::Cycle(const float* const* capture, float* const* output, int frames) {
    const Levels now = levels();
    pullSound(output, frames);
    recorder_.Feed(capture, kChannels, frames);
    wavePlayer_.Read(output, frames);
    feedPlayer_->Read(output, frames);
    feedRobot(now, capture, output, frames);

    delay(output, frames);
    const float localFactor = now.isLocalMuted ? 0 : float(now.localGain);
    for (int channel = 0; channel < kChannels; ++channel)
        for (int i = 0; i < frames; ++i)
            output[channel][i] *= localFactor;
    addRobotSound(float(now.localGain), output, frames);
}

void STREAMCTRL::pullSound(float* const* output, int frames) {
    const std::lock_guard lock(mutex_);
    if (graph_)
        graph_->Pull(output, frames);
    else
        WAVEFILEPLAYER1::WAVEFILEPLAYER::FillSilence(output, frames);
}

void STREAMCTRL::feedRobot(const Levels& levels, const float* const* capture, float* const* mix,
                           int frames) {
    if (!feedCallback_)
        return;
    const float factor = levels.isRobotMuted ? 0 : float(levels.robotGain);
    for (size_t channel = 0; channel < kChannels; ++channel) {
        float* feed = scratch_[channel].data();
        const float* own = levels.mixesCapture && capture ? capture[channel] : nullptr;
        for (int i = 0; i < frames; ++i)
            feed[i] = (mix[channel][i] + (own ? own[i] : 0)) * factor;
    }
    const float* const channels[] = {scratch_[0].data(), scratch_[1].data()};
    feedCallback_(channels, frames, feedContext_);
}

void STREAMCTRL::delay(float* const* output, int frames) {
    const std::lock_guard lock(mutex_);
    for (size_t channel = 0; channel < kChannels; ++channel) {
        delayLines_[channel].Write(output[channel], frames);
        delayLines_[channel].Read(output[channel], frames);
    }
}

void STREAMCTRL::addRobotSound(float gain, float* const* output, int frames) {
    const std::lock_guard lock(mutex_);
    float* heard = scratch_[0].data();
    for (size_t channel = 0; channel < kChannels; ++channel) {
        if (!robotSound_[channel].Read(heard, frames))
            return;
        for (int i = 0; i < frames; ++i)
            output[channel][i] += gain * heard[i];
    }
}

void STREAMCTRL::QueueRobotSound(int channels, int count, const float* const* samples) {
    const std::lock_guard lock(mutex_);
    if (channels < 1 || channels > kChannels || count <= 0 ||
        robotSound_[0].GetCount() >= kRobotSoundLimit)
        return;
    for (size_t channel = 0; channel < kChannels; ++channel) {
        SAMPLE_BLOCK& queue = robotSound_[channel];
        if (queue.GetFree() < count)
            queue.MakeRoom(count + kCycleFrames);
        queue.Write(samples[channels == 1 ? 0 : channel], count);
    }
}

// --- the sound -----------------------------------------------------------------------------------

Unawaited<SOUND_GRAPH> STREAMCTRL::NewGraph() {
    Unawaited<SOUND_GRAPH> graph(new SOUND_GRAPH);
    graph->Configure(kSampleRate, kCycleFrames, kLookAheadMs);
    return graph;
}

bool STREAMCTRL::StartGraph(Unawaited<SOUND_GRAPH> graph, RobotSound robot) {
    if (robot == RobotSound::Cancel)
        AudioOutCancel();
    if (graph && isOpen_ && !graph->Run())
        graph.reset();
    {
        const std::lock_guard lock(mutex_);
        graph_.swap(graph);
    }
    return graph_ != nullptr; // the old one ends outside the lock
}

void STREAMCTRL::StopSound(RobotSound robot) {
    StartGraph(nullptr, robot);
}

template <class OpenGraph>
bool STREAMCTRL::openAndStart(RobotSound robot, OpenGraph open) {
    StopSound(robot);
    auto graph = NewGraph();
    isStartingSound_ = true;
    const bool isOpen = open(*graph);
    isStartingSound_ = false;
    return isOpen && StartGraph(std::move(graph));
}

bool STREAMCTRL::StartSound(const char16_t* path, float gain, RobotSound robot) {
    return openAndStart(
        robot, [&](SOUND_GRAPH& graph) { return path && *path && graph.OpenFile(path, gain); });
}

bool STREAMCTRL::StartCdTrack(const CD_DRIVE_INFO& drive, int track) {
    return openAndStart(RobotSound::Keep,
                        [&](SOUND_GRAPH& graph) { return graph.OpenCd(drive, track, 1); });
}

bool STREAMCTRL::GetSoundState() const {
    return !graph_ || graph_->IsDrained();
}

bool STREAMCTRL::GetSoundDuration(int64_t* milliseconds) const {
    return graph_ && graph_->GetDurationMs(milliseconds);
}

bool STREAMCTRL::GetSoundPosition(int64_t* milliseconds) const {
    return graph_ && graph_->GetPositionMs(milliseconds);
}

bool STREAMCTRL::Seek(double fraction) {
    return graph_ && graph_->Seek(fraction);
}

SoundAnalysis STREAMCTRL::GetAnalysis() const {
    return graph_ ? graph_->GetAnalysis() : SoundAnalysis();
}

// --- speech --------------------------------------------------------------------------------------

bool STREAMCTRL::playSpeech(int id) {
    speechId_ = id;
    wavePlayer_.Open(playerFiles_.path());
    playerFiles_.advance();
    return true;
}

bool STREAMCTRL::SpeakText(int id, const char16_t* preset, const char16_t* text) {
    return voices_.MakeWaveWithPreset(preset, text, playerFiles_.path()) && playSpeech(id);
}

bool STREAMCTRL::SpeakTextWithVoice(int id, const char16_t* engine, const VOICE_PARAMS& params,
                                    const char16_t* text) {
    return voices_.MakeWaveWithVoice(engine, params, text, playerFiles_.path()) && playSpeech(id);
}

void STREAMCTRL::StopSpeech(int id) {
    if (id == speechId_)
        wavePlayer_.Close();
}

bool STREAMCTRL::SpeakThroughGraph(const char16_t* preset, const char16_t* text) {
    const WSTRING path = graphFiles_.path();
    if (!voices_.MakeWaveWithPreset(preset, text, path))
        return false;
    graphFiles_.advance();
    return StartSound(path);
}

bool STREAMCTRL::ReadFeedItems(const STRINGLIST& texts, const char16_t* preset) {
    VOICE_PRESET voice;
    return GetVoicePreset(preset, &voice.name, &voice.params) &&
           feedPlayer_->Start(texts, voice.name, voice.params);
}

bool STREAMCTRL::IsReadingFeed() const {
    return feedPlayer_->IsPlaying();
}

void STREAMCTRL::StopFeedPlayer() {
    feedPlayer_->Stop();
}

// --- volumes -------------------------------------------------------------------------------------

STREAMCTRL::Levels STREAMCTRL::levels() const {
    const std::lock_guard lock(mutex_);
    return levels_;
}

template <class Value>
void STREAMCTRL::setLevel(Value Levels::*field, Value value) {
    const std::lock_guard lock(mutex_);
    levels_.*field = value;
}

void STREAMCTRL::GetVolumes(double* robot, double* local) const {
    const Levels now = levels();
    setOut(robot, GainToVolumeFraction(now.robotGain, true));
    setOut(local, GainToVolumeFraction(now.localGain, true));
}

void STREAMCTRL::SetRobotVolume(double fraction) {
    setLevel(&Levels::robotGain, VolumeFractionToGain(fraction));
}

void STREAMCTRL::SetLocalVolume(double fraction) {
    setLevel(&Levels::localGain, VolumeFractionToGain(fraction));
}

void STREAMCTRL::GetMutes(bool* robot, bool* local) const {
    const Levels now = levels();
    setOut(robot, now.isRobotMuted);
    setOut(local, now.isLocalMuted);
}

void STREAMCTRL::SetLocalMute(bool isMuted) {
    setLevel(&Levels::isLocalMuted, isMuted);
}

void STREAMCTRL::SetMixCapture(bool on) {
    setLevel(&Levels::mixesCapture, on);
    updateMicrophone();
}

// --- recording -----------------------------------------------------------------------------------

bool STREAMCTRL::StartRecording(const char16_t* path) {
    constexpr int kMostFrames = GetStreamBufferSeconds() * kSampleRate;
    hasRecording_ = recorder_.Start(path, kChannels, kBits, kSampleRate, kMostFrames,
                                    kMostFrames); // a disk that wakes up late gets all of it
    isRecording_ = hasRecording_;
    hasRecordingFailed_ = !hasRecording_;
    updateMicrophone();
    return hasRecording_;
}

void STREAMCTRL::StopRecording() {
    hasRecordingFailed_ |= !recorder_.Stop();
    isRecording_ = false;
    updateMicrophone();
}

double STREAMCTRL::GetRecordingProgress() const {
    double progress = 0;
    if (hasRecording_)
        recorder_.GetProgress(&progress);
    return progress;
}

bool STREAMCTRL::CheckRecordingLimit(double* progress) {
    if (!recorder_.GetProgress(progress))
        return false;
    StopRecording();
    return true;
}

// --- the data file -------------------------------------------------------------------------------

bool STREAMCTRL::Save(FILEWRITER& writer) const {
    const Levels now = levels();
    return writeFields(writer, kSavedVersion, now.robotGain, now.localGain, now.isRobotMuted,
                       now.isLocalMuted, voices_.storedPresets());
}

bool STREAMCTRL::Load(FILEREADER& reader) {
    Levels read = levels();
    VOICE_PRESET_LIST presets;
    if (!readVersion(reader, kSavedVersion) ||
        !readFields(reader, read.robotGain, read.localGain, read.isRobotMuted, read.isLocalMuted,
                    presets))
        return false;
    for (double* gain : {&read.robotGain, &read.localGain})
        *gain = *gain >= 0 && *gain <= 1 ? *gain : 1;
    voices_.setStoredPresets(presets);
    const std::lock_guard lock(mutex_);
    levels_ = read;
    return true;
}

} // namespace STREAMCTRL1
