#include "tests/control/fake_link.h"

#include <algorithm>
#include <cstring>

#include "control/link_event.h"
#include "linkclient/lumex.h"

FakeLink& FakeLink::instance() {
    static FakeLink only;
    return only;
}

void FakeLink::notify(uint32_t message, int low, LPARAM lParam) {
    SendMessage(observer, message, WPARAM(kSlot) << 16 | WPARAM(low), lParam);
}

void FakeLink::report(int reportClass, int reported, int word) {
    semantics[0] = word;
    notify(kLinkSemantics, reportClass, reported);
}

void FakeLink::perceive(int what, std::vector<int> with, std::vector<int> more) {
    with.resize(4);
    more.resize(4);
    code = what;
    std::ranges::copy(with, values);
    std::ranges::copy(more, extra);
    notify(kLinkInputSemantics);
}

void FakeLink::answer() {
    while (!due.empty()) {
        const Due next = due.front();
        due.pop_front();
        semantics[0] = next.word;
        notify(next.message, next.low, next.lParam);
    }
}

bool FakeLink::ask(const char* name, std::initializer_list<int> words) {
    if (log) {
        *log += name;
        std::vector<int> shown = words;
        while (!shown.empty() && shown.back() == 0)
            shown.pop_back();
        for (size_t i = 0; i < shown.size(); ++i)
            *log += (i ? "," : ":") + std::to_string(shown[i]);
        *log += ' ';
    }
    if (const auto found = during.find(name); found != during.end())
        found->second();
    return !refused.contains(name);
}

int FakeLink::command(const char* name, std::initializer_list<int> words) {
    if (!ask(name, words))
        return -1;
    ++lastNumber;
    if (answersCommands)
        due.push_back({kLinkSemantics, kCommandReport, completion, lastNumber});
    return lastNumber;
}

// --- the class that the component calls --------------------------------------------------------

static FakeLink& fake() {
    return FakeLink::instance();
}

static int step(const char* name, int& state, int next) {
    if (!fake().ask(name))
        return -1;
    state = next;
    return 0;
}

CLUMEX::CLUMEX(HWND observer) {
    fake().observer = observer;
}
CLUMEX::~CLUMEX() = default;

int CLUMEX::Connect(const char* host, const char*, const char*) {
    fake().sensorState = kSensorIdle;
    fake().imageState = kImageClosed;
    fake().microphoneState = fake().speakerState = kAudioClosed;
    if (!fake().ask("Connect"))
        return kLumexNoServer;
    fake().due.push_back({kLinkConnect, 0, 0, 0});
    return FakeLink::kSlot;
}
int CLUMEX::Disconnect() {
    if (!fake().ask("Disconnect"))
        return -1;
    fake().due = {{kLinkDisconnect, 0, 0, 0}};
    return 0;
}
int CLUMEX::SetLock(int on) {
    return fake().ask("SetLock", {on}) ? 0 : -1;
}
int CLUMEX::IsRemote() {
    return fake().isRemote;
}
int CLUMEX::GetLastCmdID() {
    return fake().lastNumber;
}
int CLUMEX::GetSemInfo(int* out) {
    std::ranges::copy(fake().semantics, out);
    return 0;
}
void CLUMEX::GetInputSemantics(int* code, int* values, int* extra) {
    *code = fake().code;
    std::ranges::copy(fake().values, values);
    std::ranges::copy(fake().extra, extra);
}
int CLUMEX::RequestNetService(int service) {
    if (!fake().ask("RequestNetService", {service}))
        return 0;
    if (!fake().answersServices)
        return 1;
    for (const RobotService& each :
         {kSensorNetService, kImageNetService, kMicrophoneNetService, kSpeakerNetService}) {
        if (each.number != service)
            continue;
        const bool opens = fake().opensServices;
        fake().due.push_back({kLinkSemantics, opens ? kServiceOpened : kServiceRefused,
                              opens ? each.granted : each.refused[0], 0});
    }
    int* states[] = {&fake().sensorState, &fake().imageState, &fake().microphoneState,
                     &fake().speakerState};
    const int running[] = {kSensorGranted, kImageRunning, kAudioRunning, kAudioRunning};
    if (fake().opensServices)
        *states[service - 1] = running[service - 1];
    return 1;
}
void CLUMEX::SetBatteryLevelNotify(int on, int) {
    fake().asksForBattery = on;
}
bool CLUMEX::SetVolume(int level) {
    return fake().ask("SetVolume", {level});
}
bool CLUMEX::RequestVolume() {
    return fake().ask("RequestVolume");
}

int CLUMEX::SendCmd(int id, int wait, int p1, int p2, int p3, int p4) {
    return fake().command("SendCmd", {id, p1, p2, p3, p4});
}
int CLUMEX::PlayMotion(int32_t code, int flag, int wait, int p4, unsigned int p5) {
    const int number = fake().command("PlayMotion", {code, flag, wait, p4, int(p5)});
    if (number >= 0 && p4)
        fake().due.push_back(fake().due.back()); // the start and the end
    return number;
}
int CLUMEX::ChangeHeadAngle(int pan, int tilt, int speed, int wait) {
    return fake().command("ChangeHeadAngle", {pan, tilt, speed, wait});
}
int CLUMEX::DoKick(int kind, int wait) {
    return fake().command("DoKick", {kind, wait});
}
int CLUMEX::DoHeader(int kind, int wait) {
    return fake().command("DoHeader", {kind, wait});
}
int CLUMEX::DoWalking(int pattern, int angle, int distance, int wait) {
    return fake().command("DoWalking", {pattern, angle, distance, wait});
}
int CLUMEX::DoApproach(int pattern, unsigned int p, int wait) {
    return fake().command("DoApproach", {pattern, int(p), wait});
}
int CLUMEX::SetPosture(unsigned short posture, int wait) {
    return fake().command("SetPosture", {posture, wait});
}
int CLUMEX::TurnBody(int angle, int now) {
    return fake().command("TurnBody", {angle, now});
}
bool CLUMEX::ExternalControl(int wait) {
    if (fake().command("ExternalControl", {wait}) < 0)
        return false;
    fake().isRemote = true;
    fake().due.push_back({kLinkRemoteNotify, 0, 1, 0});
    return true;
}
bool CLUMEX::InternalControl(int wait) {
    if (fake().command("InternalControl", {wait}) < 0)
        return false;
    fake().due.push_back({kLinkRemoteNotify, 0, 0, 0});
    return true;
}
int CLUMEX::DoRobotFunction(E_ROBOTFUNCTION function, int wait) {
    return fake().command("DoRobotFunction", {function, wait});
}
bool CLUMEX::StopRobotFunction() {
    return fake().ask("StopRobotFunction");
}
bool CLUMEX::SetRobotObjectMode(E_ROBOTOBJECT object, E_ROBOTOBJECTMODE mode, int wait) {
    return fake().command("SetRobotObjectMode", {object, mode, wait}) >= 0;
}

bool CLUMEX::CameraSetModeAEAWB() {
    return fake().ask("CameraSetModeAEAWB");
}
bool CLUMEX::VPRTrainModel(int model, int id, EVPRPOLICY policy) {
    return fake().ask("VPRTrainModel", {model, id, policy});
}
bool CLUMEX::VPRRemoveModel(int model, int id) {
    return fake().ask("VPRRemoveModel", {model, id});
}
bool CLUMEX::VPRQueryModel(int model) {
    return fake().ask("VPRQueryModel", {model});
}
bool CLUMEX::VPRGetImage(int, int, char* path) {
    strcpy(path, "/patterns/1.bmp");
    return fake().ask("VPRGetImage");
}

int CLUMEX::GetStateImageTP() {
    return fake().imageState;
}
int CLUMEX::ImageInit() {
    return step("ImageInit", fake().imageState, kImageInitialised);
}
int CLUMEX::ImageOpen() {
    return step("ImageOpen", fake().imageState, kImageOpen);
}
int CLUMEX::ImagePause() {
    return step("ImagePause", fake().imageState, kImagePaused);
}
int CLUMEX::ImageResume() {
    return step("ImageResume", fake().imageState, kImageResumed);
}
int CLUMEX::ImageGetData(unsigned char* out, int length) {
    std::copy_n(fake().picture.data(), std::min(size_t(length), fake().picture.size()), out);
    return fake().refused.contains("ImageGetData") ? -1 : 0;
}
int CLUMEX::ImageSetWindowHandle(HWND, HWND) {
    return 0;
}
int CLUMEX::ImageOutputCaptureData(const char*) {
    return 0;
}
int CLUMEX::ImageGetInfo(int32_t* stamp, int* value, int* count, int* size) {
    *stamp = fake().pictureStamp;
    *value = 0;
    *count = fake().recognised;
    *size = int(fake().recognition.size());
    return 0;
}
int CLUMEX::ImageGetRecogData(BlockInfo* info, unsigned char* out, int length) {
    *info = {26, 20, 68};
    std::copy_n(fake().recognition.data(), length, out);
    return 0;
}

int CLUMEX::GetStateSensorTP() {
    return fake().sensorState;
}
int CLUMEX::SensorTransferStart() {
    return step("SensorTransferStart", fake().sensorState, kSensorTransferring);
}
int CLUMEX::SensorTransferStop() {
    return step("SensorTransferStop", fake().sensorState, kSensorStopped);
}
void CLUMEX::SensorSetSkipRate(int) {}

int CLUMEX::GetStateAudioTP() {
    return fake().microphoneState;
}
int CLUMEX::GetStateNetAudio() {
    return fake().speakerState;
}
int CLUMEX::AudioInit() {
    if (!fake().ask("AudioInit"))
        return -1;
    fake().microphoneState = fake().speakerState = kAudioInitialised;
    return 0;
}
int CLUMEX::AudioGetOpen(int mode) {
    return step("AudioGetOpen", fake().microphoneState, kAudioOpen);
}
int CLUMEX::AudioGetData(unsigned char* out, int length) {
    std::copy_n(fake().microphone.data(), length, out);
    return 0;
}
int CLUMEX::AudioSendOpen(int mode) {
    return step("AudioSendOpen", fake().speakerState, kAudioOpen);
}
int CLUMEX::AudioSendSetMode(int mode) {
    return fake().ask("AudioSendSetMode", {mode}) && fake().speakerState != kAudioPlaying ? 0 : -1;
}
int CLUMEX::AudioSendPlay(int loop) {
    if (!fake().ask("AudioSendPlay", {loop}) || fake().speakerState == kAudioPlaying)
        return -1;
    fake().speakerState = kAudioPlaying;
    return 0;
}
int CLUMEX::AudioSendStop() {
    return step("AudioSendStop", fake().speakerState, kAudioStopped);
}
int CLUMEX::AudioSendData(char* data, int length) {
    if (fake().refused.contains("AudioSendData"))
        return -1;
    fake().speaker.insert(fake().speaker.end(), data, data + length);
    fake().packets.push_back(length);
    return 0;
}
int CLUMEX::AudioClose() {
    return 0;
}
