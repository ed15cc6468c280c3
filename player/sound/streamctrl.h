#pragma once

#include <array>
#include <mutex>

#include "audio/playback/directsoundhost.h"
#include "audio/playback/wavefileplayer.h"
#include "audio/playback/wavefilerecoder.h"
#include "base/array.h"
#include "base/aside.h"
#include "player/robot/ck_kova.h"
#include "player/sound/sound_analyser.h"
#include "player/speech/speech_files.h"
#include "player/speech/speech_voices.h"

struct CD_DRIVE_INFO;
class SOUND_GRAPH;
namespace RSSPLAYER1 {
class RSS_PLAYER;
}

namespace STREAMCTRL1 {

/// What becomes of the sound that is still on its way to the robot when another one starts.
enum class RobotSound { Keep, Cancel };

/// The program's one sound engine: it mixes what is played, for the computer and for the robot.
/// One that nobody opened answers every call, and plays nothing. All operations but `Cycle` belong
/// to the user-interface thread.
class STREAMCTRL : public KOVACTRLMANAGER1::SilentKova {
public:
    static constexpr int kChannels = 2, kSampleRate = 48000;
    static constexpr int kCycleFrames = 6144; ///< 128 ms

    /// Gets the robot's share of each cycle, on the thread of the sound device. No lock is held.
    using FeedCallback = void (*)(const float* const* channels, int frames, void* context);

    STREAMCTRL();
    ~STREAMCTRL() override;

    /// Before `Open`. The callback may be null; what it uses has to live until `Close`.
    void Init(FeedCallback callback, void* context, const CK_KOVA& robot);
    /// A missing device is a silent one, and no failure.
    bool Open(HWND mainWindow);
    /// For an owner who calls `Cycle` at a pace of his own.
    void OpenWithoutDevice();
    void Close();
    /// Fills `output` with at most kCycleFrames; `capture` may be null.
    void Cycle(const float* const* capture, float* const* output, int frames);

    int GetSampleRate() const { return kSampleRate; }
    /// Of the computer's own output, so that it keeps time with the robot. 0 to 3000.
    void SetDelay(int milliseconds);

    // --- the one sound that plays through the graph; each start ends the one before ---
    /// Opens the file in the call. False, and silence, for what cannot be played.
    bool StartSound(const char16_t* path, float gain = 1, RobotSound robot = RobotSound::Keep);
    bool StartCdTrack(const CD_DRIVE_INFO& drive, int track);
    /// A graph for this mix, for those who open it on a worker; and its start. Null is silence.
    static Unawaited<SOUND_GRAPH> NewGraph();
    bool StartGraph(Unawaited<SOUND_GRAPH> graph, RobotSound robot = RobotSound::Keep);
    void StopSound(RobotSound robot = RobotSound::Keep);
    /// Only within `StartSound` and `StartCdTrack`; a worker does not count.
    bool IsStartingSound() const { return isStartingSound_; }
    /// True when the sound has played out, or there is none.
    bool GetSoundState() const;
    /// The sound, or a speech.
    bool IsPlaying() const { return !GetSoundState() || wavePlayer_.IsOpen(); }
    bool GetSoundDuration(int64_t* milliseconds) const;
    bool GetSoundPosition(int64_t* milliseconds) const;
    bool Seek(double fraction);
    SoundAnalysis GetAnalysis() const;

    // --- speech and feeds, on top of the sound; a null or unknown preset is the default one ---
    /// `id` is a number of the caller's, by which it knows its speech from those of others.
    bool SpeakText(int id, const char16_t* preset, const char16_t* text);
    bool SpeakTextWithVoice(int id, const char16_t* engine, const VOICE_PARAMS& params,
                            const char16_t* text);
    bool IsSpeaking(int id) const { return id == speechId_ && wavePlayer_.IsOpen(); }
    void StopSpeech(int id);
    /// As the sound, so that the robot can dance to it.
    bool SpeakThroughGraph(const char16_t* preset, const char16_t* text);
    bool PlayWaveFile(const char16_t* path) { return wavePlayer_.Open(path); }
    bool ReadFeedItems(const STRINGLIST& texts, const char16_t* preset);
    bool IsReadingFeed() const;
    void StopFeedPlayer();

    void GetVoicePresets(VOICE_PRESET_LIST* list) const { voices_.GetPresets(list); }
    void SetVoicePresets(const VOICE_PRESET_LIST& list) { voices_.SetPresets(list); }
    bool GetVoicePreset(const char16_t* name, WSTRING* foundName, VOICE_PARAMS* params) const {
        return voices_.GetPreset(name, foundName, params);
    }

    // --- volumes, as places of a volume control from 0 to 1; each out may be null ---
    void GetVolumes(double* robot, double* local) const;
    void SetRobotVolume(double fraction);
    void SetLocalVolume(double fraction);
    void GetMutes(bool* robot, bool* local) const;
    /// The robot's microphone is still heard.
    void SetLocalMute(bool isMuted);
    /// The computer's microphone goes to the robot too.
    void SetMixCapture(bool on);

    // --- recording the computer's microphone, 20 s at most ---
    bool StartRecording(const char16_t* path);
    double GetRecordingProgress() const;
    /// Of the last one: its file could not be made, or not be written to its end.
    bool HasRecordingFailed() const { return hasRecordingFailed_; }
    /// True, and the recorder is stopped, when the recording is complete or has failed.
    bool CheckRecordingLimit(double* progress);
    void StopRecording();

    /// Sound of the robot's microphones at our rate, one array for each of 1 or 2 channels.
    void QueueRobotSound(int channels, int count, const float* const* samples);

    /// Volumes, mutes and voices: its section of the data file. `Load` takes all or nothing.
    bool Save(FILEWRITER& writer) const;
    bool Load(FILEREADER& reader);

private:
    using Rings = std::array<SAMPLE_BLOCK, kChannels>;

    struct Levels {
        double robotGain = 1, localGain = 1;
        bool isRobotMuted = false, isLocalMuted = false, mixesCapture = false;
    };

    void prepare();
    void updateMicrophone();
    template <class OpenGraph>
    bool openAndStart(RobotSound robot, OpenGraph open);
    bool playSpeech(int id);
    Levels levels() const;
    template <class Value>
    void setLevel(Value Levels::*field, Value value);

    void pullSound(float* const* output, int frames);
    void feedRobot(const Levels& levels, const float* const* capture, float* const* mix,
                   int frames);
    void delay(float* const* output, int frames);
    void addRobotSound(float gain, float* const* output, int frames);

    DIRECTSOUNDHOST device_;
    bool isOpen_ = false, isStartingSound_ = false;
    int delayMs_ = 0;
    FeedCallback feedCallback_ = nullptr;
    void* feedContext_ = nullptr;
    std::array<FLOAT_BUFFER, kChannels> scratch_; ///< of the cycle

    SPEECH_VOICES voices_;
    SpeechFiles playerFiles_, graphFiles_;
    int speechId_ = -1;
    WAVEFILEPLAYER1::WAVEFILEPLAYER wavePlayer_;
    std::unique_ptr<RSSPLAYER1::RSS_PLAYER> feedPlayer_;
    WAVEFILERECODER1::WAVEFILERECODER recorder_;
    bool hasRecording_ = false; ///< else the recorder still tells of the one before
    bool isRecording_ = false, hasRecordingFailed_ = false;

    /// Guards what follows. Whatever takes time is made before and swapped in, so that the cycle
    /// neither waits nor drops out. The user-interface thread alone changes `graph_`.
    mutable std::mutex mutex_;
    Unawaited<SOUND_GRAPH> graph_; ///< its reader may hang in a file
    Levels levels_;
    Rings delayLines_, robotSound_;
};

} // namespace STREAMCTRL1

using StreamHandle = HANDLE_handle2<STREAMCTRL1::STREAMCTRL>;
