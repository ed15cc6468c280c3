// Camera, patterns, microphone, speaker and uploads.

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>

#include "linkclient/client_window.h"
#include "linkclient/recognition.h"
#include "platform/core/session.h"
#include "protocol/link/robot_commands.h"

using namespace lumex;

namespace {

constexpr int kMostShutter = 524, kMostExposure = 24;
constexpr int kPatternClass = 5;
constexpr int kMostModel = 255, kMostId = 65535;

bool isPattern(int model, int id) {
    return model >= 0 && model <= kMostModel && id >= 0 && id <= kMostId;
}

/// In the session folder, where nobody else can put a file in its place; gone with this.
struct TrainingPicture {
    ~TrainingPicture() { std::remove(path.c_str()); }
    const std::string path = platform::sessionFolder() + "/training-" +
                             std::to_string(platform::currentThreadNumber()) + ".bmp";
};

/// The server has another working folder.
std::string fullPath(const char* path) {
    std::error_code error;
    const auto full = std::filesystem::absolute(path ? path : "", error);
    return error ? std::string() : full.string();
}

} // namespace

// --- camera settings and patterns --------------------------------------------------------------

bool CLUMEX::CameraSetModeDefault() {
    return SendCmd(kCameraMode, kWait, kCameraDefault) == 0;
}

bool CLUMEX::CameraSetModeManual(int shutter, int exposure) {
    return shutter >= 0 && shutter <= kMostShutter && exposure >= 0 && exposure <= kMostExposure &&
           SendCmd(kCameraMode, kWait, kCameraByHand, shutter, exposure) == 0;
}

bool CLUMEX::CameraSetModeAEAWB() {
    return SendCmd(kCameraMode, kWait, kCameraAutomatic) == 0;
}

bool CLUMEX::CameraSetParamExposure(int exposure) {
    return exposure >= 0 && exposure <= kMostExposure &&
           SendCmd(kCameraParameter, kWait, kExposure, exposure) == 0;
}

bool CLUMEX::CameraSetParamShutterSpeed(int shutter) {
    return shutter >= 0 && shutter <= kMostShutter &&
           SendCmd(kCameraParameter, kWait, kShutter, shutter) == 0;
}

bool CLUMEX::VPRSetMode(EVPRMODE mode) {
    return mode >= 0 && mode <= 6 && SendCmd(kPatternMode, kWait, mode) == 0;
}

bool CLUMEX::VPRTrainModel(int model, int id, EVPRPOLICY policy) {
    constexpr int kPictureLimitMs = 10'000;
    if (!isPattern(model, id) || policy < 0 || policy > 1)
        return false;
    const TrainingPicture picture;
    if (window_->image == kImageResumed) {
        window_->camera.arm(picture.path);
        const auto saved = [window = window_] { return !window->camera.isArmed(); };
        if (!platform::pumpUntil(saved, kPictureLimitMs)) {
            window_->camera.disarm();
            return false;
        }
        if (window_->request(kTrainingImageRequest, picture.path) != 0)
            return false;
    }
    return SendCmd(kTeachPattern, kWait, kPatternClass, model, id, policy) == 0;
}

bool CLUMEX::VPRRemoveModel(int model, int id) {
    return isPattern(model, id) && SendCmd(kForgetPattern, kWait, kPatternClass, model, id) == 0;
}

bool CLUMEX::VPRQueryModel(int model) {
    return isPattern(model, 0) && SendCmd(kAskForPattern, kWait, kPatternClass, model) == 0;
}

bool CLUMEX::VPRGetImage(int model, int id, char* path) {
    if (!isPattern(model, id) || window_->request(kPatternImageRequest, {model, id}) != 0)
        return false;
    memcpy(path, window_->state()->patternImage, sizeof window_->state()->patternImage);
    return true;
}

// --- camera pictures ---------------------------------------------------------------------------

int CLUMEX::GetStateImageTP() {
    return window_->image;
}

int CLUMEX::ImageInit() {
    if (window_->image < kImageClosed)
        return kLumexImageAlready;
    const int answer = window_->request(kImageInitRequest);
    if (answer == 0)
        window_->image = kImageInitialised;
    return answer;
}

int CLUMEX::ImageOpen() {
    if (window_->image < kImageInitialised)
        return kLumexImageAlready;
    if (window_->image != kImageInitialised)
        return kLumexImageState;
    const int answer = window_->request(kImageOpenRequest);
    if (answer == 0)
        window_->image = kImageOpen;
    return answer;
}

int CLUMEX::ImagePause() {
    const int state = window_->image;
    if (state == kImagePaused)
        return kLumexImageAlready;
    if (state != kImageRunning && state != kImageResumed)
        return kLumexImageState;
    const int answer = window_->request(kImagePauseRequest, {window_->keepAliveIndex()});
    if (answer == 0)
        window_->image = kImagePaused;
    return answer;
}

int CLUMEX::ImageResume() {
    const int state = window_->image;
    if (state == kImageResumed)
        return kLumexImageAlready;
    if (state != kImageRunning && state != kImagePaused)
        return kLumexImageState;
    const int answer = window_->request(kImageResumeRequest, {window_->keepAliveIndex()});
    if (answer == 0)
        window_->image = kImageResumed;
    return answer;
}

int CLUMEX::ImageClose() {
    if (window_->image > kImageRunning)
        return kLumexImageState;
    const int answer = window_->request(kImageCloseRequest);
    if (answer == 0)
        window_->image = kImageClosed;
    return answer;
}

int CLUMEX::ImageGetData(unsigned char* out, int length) {
    if (window_->image > kImageRunning)
        return kLumexImageState;
    const uint8_t* picture = window_->block(SlotBlock::Image);
    if (!picture)
        return kLumexNoMemory;
    const size_t size = std::min(size_t(std::max(length, 0)), lumex::sizeOf(SlotBlock::Image));
    memcpy(out, picture, size);
    window_->image = kImageResumed;
    return 0;
}

int CLUMEX::ImageSetWindowHandle(HWND frame, HWND paint) {
    constexpr int kNoWindow = -12;
    if (!frame || !paint)
        return kNoWindow;
    window_->showPictures(frame, paint);
    return 0;
}

int CLUMEX::ImageOutputCaptureData(const char* path) {
    if (path)
        window_->camera.arm(path);
    else
        window_->camera.disarm();
    return 0;
}

int CLUMEX::ImageGetFrameRate() {
    return window_->screen.picturesPerSecond();
}

int CLUMEX::ImageGetInfo(int32_t* stamp, int* value, int* count, int* size) {
    const uint8_t* block = window_->block(SlotBlock::Recognition);
    const auto found = readRecognition({block, block ? lumex::sizeOf(SlotBlock::Recognition) : 0});
    const Recognition seen = found.value_or(Recognition());
    *stamp = seen.stamp;
    *value = seen.value;
    *count = seen.count;
    *size = seen.size;
    if (!found)
        return -1;
    window_->recognised.fill(0);
    std::ranges::copy(seen.list, window_->recognised.begin());
    return 0;
}

int CLUMEX::ImageGetRecogData(BlockInfo* info, unsigned char* out, int length) {
    *info = {26, 20, 68};
    if (!out)
        return kLumexNoMemory;
    const int size = std::clamp(length, 0, int(window_->recognised.size()));
    memcpy(out, window_->recognised.data(), size_t(size));
    return 0;
}

// --- microphone and speaker --------------------------------------------------------------------

int CLUMEX::GetStateAudioTP() {
    return window_->microphone;
}

int CLUMEX::GetStateNetAudio() {
    return window_->speaker;
}

int CLUMEX::AudioInit() {
    if (window_->microphone < kAudioClosed)
        return kLumexAudioAlready;
    const int answer = window_->request(kAudioInitRequest);
    if (answer == 0)
        window_->microphone = window_->speaker = kAudioInitialised;
    return answer;
}

int CLUMEX::AudioGetOpen(int mode) {
    if (window_->microphone == kAudioClosed)
        AudioInit();
    if (window_->microphone < kAudioInitialised)
        return kLumexAudioAlready;
    if (window_->microphone != kAudioInitialised)
        return kLumexAudioState;
    const int answer = window_->request(kMicrophoneOpenRequest, {mode});
    if (answer == 0)
        window_->microphone = kAudioOpen;
    return answer;
}

int CLUMEX::AudioGetData(unsigned char* out, int length) {
    const int state = window_->microphone;
    if (state != kAudioRunning && state != kAudioPlaying)
        return kLumexAudioState;
    const uint8_t* sound = window_->block(SlotBlock::AudioReceive);
    if (!sound)
        return kLumexNoSoundMemory;
    const size_t most = lumex::sizeOf(SlotBlock::AudioReceive);
    memcpy(out, sound, std::min(size_t(std::max(length, 0)), most));
    return 0;
}

int CLUMEX::AudioSendOpen(int mode) {
    if (window_->speaker == kAudioClosed)
        AudioInit();
    if (window_->speaker < kAudioInitialised)
        return kLumexAudioAlready;
    if (window_->speaker != kAudioInitialised)
        return kLumexAudioState;
    const int answer = window_->request(kSpeakerOpenRequest, {mode});
    if (answer == 0) {
        window_->speaker = kAudioOpen;
        AudioSendSetMode(mode);
    }
    return answer;
}

int CLUMEX::AudioSendSetMode(int mode) {
    constexpr int kModes = 16;
    const int state = window_->speaker;
    const bool open = state <= kAudioOpen && state >= kAudioStopped;
    if (mode < 0 || mode >= kModes || !open)
        return kLumexAudioState;
    window_->sendMode = mode;
    return SendCmd(kSpeakerFormat, kWait, mode);
}

int CLUMEX::AudioSendPlay(int loop) {
    constexpr int kPlayLoop = 16, kPlayOnce = 17;
    const int state = window_->speaker;
    if (state == kAudioPlaying)
        return kLumexAudioAlready;
    if (state != kAudioRunning && state != kAudioStopped)
        return kLumexAudioState;
    if (const int answer = window_->command(kSpeakerOn, kWait))
        return answer;
    const int answer = window_->request(kContentsRequest, {loop ? kPlayLoop : kPlayOnce, 0});
    if (answer >= 0) {
        window_->speaker = kAudioPlaying;
        window_->expect(Pending::SpeakerPlay, 0, answer);
    }
    return answer;
}

int CLUMEX::AudioSendStop() {
    return window_->audioSendStop();
}

int CLUMEX::AudioSendData(char* data, int length) {
    return window_->audioSendData(data, length);
}

int CLUMEX::AudioSendWAVFile(const char* path) {
    const int state = window_->speaker;
    if (state == kAudioPlaying)
        return kLumexAudioAlready;
    if (state != kAudioRunning && state != kAudioStopped)
        return kLumexAudioState;
    auto sound = lumex::readRobotSound(path ? path : "");
    if (!sound)
        return kLumexSoundFile;
    if (const int answer = AudioSendSetMode(sound->mode))
        return answer;
    if (const int answer = AudioSendPlay(0); answer < 0)
        return answer;
    if (!window_->streamSound(std::move(*sound))) {
        AudioSendStop();
        return kLumexNoSoundMemory;
    }
    return 0;
}

int CLUMEX::AudioClose() {
    return window_->audioClose();
}

// --- uploads -----------------------------------------------------------------------------------

int CLUMEX::FTPMMSendWAVFile(const char* path) {
    return window_->request(kUploadSoundRequest, fullPath(path));
}

int CLUMEX::FTPMMSendMWCFile(const char* path) {
    return window_->request(kUploadMwcRequest, fullPath(path));
}

int CLUMEX::FTPMMSendMOTIONFile(const char* path) {
    return window_->request(kUploadMotionRequest, fullPath(path));
}

int CLUMEX::FTPMMSendAUDIOFile(const char* path) {
    return window_->request(kUploadAudioRequest, fullPath(path));
}

int CLUMEX::FTPMMSendLEDFile(const char* path) {
    return window_->request(kUploadLedRequest, fullPath(path));
}
