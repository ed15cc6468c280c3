// What the server does with a client's requests.

#include <algorithm>
#include <cstring>

#include "linkserver/control_policy.h"
#include "linkserver/main_frame.h"
#include "protocol/link/robot_commands.h"

namespace {

/// Copies a record of exactly that form, whose texts all end.
template <class Record>
bool take(Bytes bytes, Record& out) {
    if (bytes.size() != sizeof out)
        return false;
    memcpy(&out, bytes.data(), sizeof out);
    return true;
}

template <size_t Size>
bool ends(const char (&text)[Size]) {
    return memchr(text, 0, Size) != nullptr;
}

enum class Form { Short, Motion, Path, Connect, Unknown };

Form formOf(uint32_t kind) {
    if (kind == kConnectRequest)
        return Form::Connect;
    if (kind == kMotionRequest || kind == kMotion2Request)
        return Form::Motion;
    if (kind == kDisconnectRequest || kind == kServerSoundRequest ||
        kind == kTrainingImageRequest || (kind >= 301 && kind <= 304) ||
        (kind >= 307 && kind <= 310))
        return Form::Path;
    if ((kind >= 4 && kind <= 14) || (kind >= 101 && kind <= 105) || (kind >= 201 && kind <= 205) ||
        kind == kUploadReplaceRequest || kind == kUploadModeRequest || kind == kPatternImageRequest)
        return Form::Short;
    return Form::Unknown;
}

/// Closing what belongs to a connection that has gone is no mistake.
int refusalOf(uint32_t kind) {
    return kind == kImageCloseRequest || kind == kAudioCloseRequest ? 0 : kNotListed;
}

} // namespace

int CMainFrame::serve(HWND sender, uint32_t kind, Bytes record) {
    openRequests_.push_back({sender});
    const int result = serveOpen(sender, kind, record);
    openRequests_.pop_back();
    return result;
}

int CMainFrame::serveOpen(HWND sender, uint32_t kind, Bytes bytes) {
    ShortRequest words;
    MOTION_REQUEST moving;
    PathRequest path;
    ConnectRequest connecting;
    const auto mayMove = [&](int slot, const void* request) {
        return isAllowed(state.slot(slot), kind, request) || policyOff_;
    };
    switch (formOf(kind)) {
    case Form::Connect:
        if (!take(bytes, connecting) || !ends(connecting.host) || !ends(connecting.user) ||
            !ends(connecting.password))
            return kBadRequest;
        return connect(sender, connecting);
    case Form::Short:
        if (!take(bytes, words))
            return kBadRequest;
        if (!isListed(words.slot, sender))
            return refusalOf(kind);
        if ((kind == kCommandRequest || kind == kPlayMotionRequest) && !mayMove(words.slot, &words))
            return kRefusedByPolicy;
        if (kind != kPlayMotionRequest)
            return serveWatched(sender, kind, words);
        if (!admitMovement(words.slot, sender, movementKind(uint32_t(words.words[0]))))
            return kCannotStop;
        return serveShort(sender, kind, words);
    case Form::Motion: {
        if (!take(bytes, moving))
            return kBadRequest;
        if (!isListed(moving.slot, sender))
            return kNotListed;
        CLinkManager& manager = robot(moving.slot).manager();
        const MovementKind movement = movementKind(moving.record.type, moving.record.subtype);
        // Walks of the second form pass the policy, so their stop has to.
        const bool endsWalk = movement == MovementKind::Stop && manager.needsStop();
        if (kind == kMotionRequest && !endsWalk && !mayMove(moving.slot, &moving))
            return kRefusedByPolicy;
        if (!admitMovement(moving.slot, sender, movement))
            return kCannotStop;
        const int result = motion(moving.slot, moving,
                                  kind == kMotionRequest ? MotionForm::First : MotionForm::Second);
        if (endsWalk)
            manager.seeStopOff();
        return result;
    }
    case Form::Path:
        if (!take(bytes, path) || !ends(path.text))
            return kBadRequest;
        if (!isListed(path.slot, sender))
            return kNotListed;
        return kind == kDisconnectRequest ? disconnect(path.slot, sender)
                                          : serveText(kind, path.slot, path);
    case Form::Unknown:
        break;
    }
    return 0;
}

int CMainFrame::serveShort(HWND sender, uint32_t kind, const ShortRequest& request) {
    const int32_t* w = request.words;
    const int slot = request.slot;
    CLinkManager& manager = robot(slot).manager();
    switch (kind) {
    case kCommandRequest:
        return command(slot, request);
    case kContentsRequest:
        return robot(slot).Contents(uint32_t(w[0]), w[1] != 0);
    case kServiceRequest:
        return robot(slot).NetService(w[0]);
    case kPlayMotionRequest:
        return manager.PlayMotion(uint32_t(w[0]), w[1] != 0, w[2] != 0, w[3] != 0, uint32_t(w[4]));
    case kSystemValueRequest:
        return manager.SendCommandRecord(systemValueRecord(uint32_t(w[0])), w[1] != 0);
    case kClockRequest:
        if (state.slot(slot).lock)
            return kLockedClock;
        return manager.SendCommandRecord(clockRecord(uint32_t(w[0]), uint32_t(w[1])), w[2] != 0);
    case kSensorStopRequest:
        return robot(slot).SensorStop();
    case kSensorStartRequest:
        return robot(slot).SensorStart();
    case kSkipRateRequest:
        state.slot(slot).sensorSkipRate = w[0];
        return 0;
    case kLockRequest:
        return lock(slot, sender, w[0]);
    case kUploadReplaceRequest:
        return manager.UploadReplaceOn();
    case kUploadModeRequest:
        manager.SetUploadMode(w[0]);
        return 0;
    case kPatternImageRequest:
        return patternImage(slot, w[0], w[1]);
    }
    return serveMedia(kind, slot, sender, request);
}

int CMainFrame::serveMedia(uint32_t kind, int slot, HWND sender, const ShortRequest& request) {
    CRobotAPI& api = robot(slot);
    switch (kind) {
    case kImageInitRequest:
        return api.ImageInit();
    case kImageOpenRequest:
        return api.ImageOpen();
    case kImageCloseRequest:
        return api.ImageClose();
    case kImagePauseRequest:
    case kImageResumeRequest:
        return pauseImage(slot, sender, kind == kImagePauseRequest);
    case kAudioInitRequest:
        return api.AudioInit();
    case kMicrophoneOpenRequest:
        return api.MicrophoneOpen();
    case kAudioCloseRequest:
        return api.AudioClose();
    case kSpeakerOpenRequest:
        return api.SpeakerOpen();
    case kSpeakerDataRequest: {
        const Bytes sound = state.speakerData(slot, size_t(uint32_t(request.words[0])));
        return sound.empty() ? kBadRequest : api.SpeakerData(sound);
    }
    }
    return 0;
}

int CMainFrame::pauseImage(int slot, HWND sender, bool pause) {
    ClientRecord& record = state.slot(slot);
    const auto place = std::ranges::find(record.windows, sender) - record.windows;
    record.imagePaused[place] = pause;
    return robot(slot).hasImageChannel() ? 0 : kNoImageChannel;
}

int CMainFrame::lock(int slot, HWND sender, int value) {
    state.slot(slot).lock = value;
    slots_[size_t(slot)].lockOwner = value ? sender : 0;
    notifier.send(slot, kLinkServerLock, WPARAM(slot) << 16, value, IfHung::Wait);
    return 0;
}

int CMainFrame::motion(int slot, const MOTION_REQUEST& request, MotionForm form) {
    constexpr uint8_t kObjectOff = 0x91, kObjectOn = 0x92;
    const int result =
        robot(slot).manager().SendCommandRecord(motionRecord(request.record, form), request.wait);
    const bool done = request.wait ? result == 0 : result >= 0;
    const MotionRecord& motion = request.record;
    if (done && form == MotionForm::Second && motion.type == 0x60 && motion.subtype == 0xA2 &&
        (motion.pattern == kObjectOff || motion.pattern == kObjectOn))
        state.slot(slot).objectModes[6] = motion.pattern == kObjectOn;
    return result;
}

int CMainFrame::command(int slot, const ShortRequest& request) {
    const int32_t* w = request.words;
    const int id = w[0];
    const bool wait = w[1] != 0;
    const int result = robot(slot).manager().BuildCommandRecord(
        id, wait, uint32_t(w[2]), uint32_t(w[3]), uint32_t(w[4]), uint32_t(w[5]));
    // Without waiting there is no better answer than that the robot was asked.
    if (wait ? result != 0 : result < 0)
        return result;

    int32_t* modes = state.slot(slot).objectModes;
    const std::string mac = state.slot(slot).mac;
    std::string& training = slots_[size_t(slot)].trainingImage;
    switch (id) {
    case lumex::kObject0Off:
    case lumex::kObject0Off + 1:
        modes[0] = id != lumex::kObject0Off;
        break;
    case lumex::kObject1Off:
    case lumex::kObject1Off + 1:
        modes[1] = id != lumex::kObject1Off;
        break;
    case lumex::kObject2Off:
    case lumex::kObject2Off + 1:
        modes[2] = modes[3] = id != lumex::kObject2Off;
        break;
    case lumex::kObject3Off:
    case lumex::kObject3Off + 1:
        modes[3] = id != lumex::kObject3Off;
        break;
    case lumex::kObject4Off:
    case lumex::kObject4Off + 1:
        modes[4] = id != lumex::kObject4Off;
        break;
    case lumex::kSwitchObject5:
        modes[5] = w[3] == 0;
        break;
    case lumex::kObject7Off:
    case lumex::kObject7Off + 1:
        modes[7] = id != lumex::kObject7Off;
        break;
    case lumex::kTeachPattern:
        if (const std::string path = patterns::imagePath(mac, w[3], w[4]);
            !path.empty() && patterns::isFile(training))
            patterns::keep(training, path);
        training.clear();
        break;
    case lumex::kForgetPattern:
        if (const std::string path = patterns::imagePath(mac, w[3], w[4]); !path.empty())
            patterns::remove(path);
        break;
    }
    return result;
}

int CMainFrame::patternImage(int slot, int model, int id) {
    constexpr int kNoPattern = -60;
    const std::string path = patterns::imagePath(state.slot(slot).mac, model, id);
    if (path.empty() || !patterns::isFile(path))
        return kNoPattern;
    char(&out)[256] = state.block().patternImage;
    memset(out, 0, sizeof out);
    path.copy(out, sizeof out - 1);
    return 0;
}

int CMainFrame::serveText(uint32_t kind, int slot, const PathRequest& request) {
    constexpr size_t kSecondText = 256; // behind the first
    constexpr int kPlain = CMMFTPClient::PlainFtp, kMultiMedia = CMMFTPClient::MultiMedia;
    CLinkManager& manager = robot(slot).manager();
    const std::string text = request.text;
    switch (kind) {
    case kTrainingImageRequest:
        slots_[size_t(slot)].trainingImage = text;
        return 0;
    case kServerSoundRequest:
        return playSound(slot, text);
    case kUploadSoundRequest:
        return manager.SendPlayFile(text);
    case kUploadToFolderRequest:
        if (text.size() >= kSecondText)
            return kBadRequest;
        return manager.SendFileToFolder(text, request.text + kSecondText, kMultiMedia);
    case kUploadExtractRequest:
        return manager.UploadExtract(text);
    case kUploadMakeFolderRequest:
        return manager.UploadMakeDir(text);
    case kUploadMwcRequest:
        return manager.SendFileToFolder(text, "VT_NETMWC", kPlain);
    case kUploadMotionRequest:
        return manager.SendFileToFolder(text, "VT_NETMOTION", kPlain);
    case kUploadAudioRequest:
        return manager.SendFileToFolder(text, "VT_NETAUDIO", kPlain);
    case kUploadLedRequest:
        return manager.SendFileToFolder(text, "VT_NETLED", kPlain);
    }
    return 0;
}
