#include "linkclient/client_window.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <utility>

#include "linkclient/display.h"
#include "linkclient/motions.h"
#include "linkclient/movement_lock.h"
#include "platform/core/clock.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "protocol/link/robot_commands.h"

using lumex::SlotBlock;

namespace {

constexpr char16_t kClassName[] = u"LUMEXClient";
constexpr uint32_t kShowVersionError = WM_APP + 1;
constexpr uintptr_t kBatteryTimer = 100, kPictureRateTimer = 22, kMicrophoneTimer = 23;
constexpr int kStartLimitMs = 10'000;

const uint32_t kMessageSoundSent = RegisterWindowMessage("LUMEXClientAudioThreadExit");

/// Nothing posted is handled meanwhile, only what other threads send.
void sleepServingSent(int milliseconds) {
    platform::waitServingSent(-1, milliseconds);
}

} // namespace

CLUMEXClientWnd::CLUMEXClientWnd(HWND observer) : observer_(observer) {
    for (auto& number : pending_)
        number = -1;
    RegisterClass({.name = kClassName, .proc = windowProc});
    window_ = CreateWindowEx(0, kClassName, kClassName, WS_CHILD, 0, 0, 1, 1, observer, 0, nullptr,
                             nullptr);
    if (!window_)
        return;
    SetWindowLongPtr(window_, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    if (!ensureServer())
        lumexDisplay().showError("Server error.");
}

CLUMEXClientWnd::~CLUMEXClientWnd() {
    stream_.stop();
    if (serverWatch_)
        platform::unwatchDescriptor(serverWatch_);
    if (IsWindow(window_))
        DestroyWindow(window_); // says goodbye
}

// --- the server --------------------------------------------------------------------------------

/// A block without a living window behind it was left by a server that died.
bool CLUMEXClientWnd::findServer() {
    if (!state_.isOpen() && !state_.open(kStateBlockName, sizeof(StateBlock)))
        return false;
    const HWND found = state()->serverWindow;
    if (!IsWindow(found))
        return false;
    server_ = found;
    return true;
}

bool CLUMEXClientWnd::startServer() {
    const auto setting = lumex::settingText("ServerPath");
    const std::string program = setting && !setting->empty()
                                    ? platform::nativePath(*setting)
                                    : platform::shippedFolder() + "LUMEXServer";
    platform::Process server;
    if (!server.start(program, {}, {}, platform::Lifetime::OnItsOwn))
        return false;
    server.waitUntilIdle(kStartLimitMs);
    // When two clients start one each, the second server ends at once, with 0, and the first may
    // need another moment.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(kStartLimitMs);
    while (!findServer()) {
        if (server.exitCode() > 0 || std::chrono::steady_clock::now() > end)
            return false;
        sleepServingSent(10);
    }
    return true;
}

bool CLUMEXClientWnd::ensureServer() {
    if (IsWindow(server_))
        return true;
    if (!findServer() && !startServer())
        return false;
    greet();
    const HWND server = server_;
    uint32_t process = 0;
    GetWindowThreadProcessId(server, &process);
    if (serverWatch_)
        platform::unwatchDescriptor(serverWatch_);
    serverWatch_ = platform::watchProcess(process, [this, server] { onServerEnded(server); });
    return true;
}

void CLUMEXClientWnd::onServerEnded(HWND ended) {
    serverWatch_ = 0;
    if (server_ != ended)
        return;
    server_ = 0;
    if (std::exchange(linked_, false))
        tell(kLinkDisconnect, slotWord(), 0);
}

/// The number by which the server knows this client's signs of life.
void CLUMEXClientWnd::greet() {
    keepAliveIndex_ = int(SendMessage(server_, kLinkHello, 0, window_));
}

int CLUMEXClientWnd::send(uint32_t kind, const void* record, size_t size) {
    const HWND server = server_;
    if (!IsWindow(server))
        return kLumexNoServer;
    const COPYDATASTRUCT data{kind, uint32_t(size), record};
    const auto answer =
        sendForAnswer(server, WM_COPYDATA, window_, reinterpret_cast<LPARAM>(&data));
    return answer ? int(*answer) : kLumexNoServer;
}

int CLUMEXClientWnd::request(RequestKind kind, std::initializer_list<int> words) {
    ShortRequest record{};
    record.slot = slot_;
    std::copy(words.begin(), words.end(), record.words);
    return send(kind, &record, sizeof record);
}

int CLUMEXClientWnd::request(RequestKind kind, const MotionRecord& motion, int wait) {
    const MOTION_REQUEST record{slot_, wait, motion};
    return send(kind, &record, sizeof record);
}

int CLUMEXClientWnd::request(RequestKind kind, std::string_view text) {
    constexpr int kTooLong = -1;
    PathRequest record{};
    record.slot = slot_;
    if (kind == kDisconnectRequest)
        record.window = window_;
    if (text.size() >= sizeof record.text)
        return kTooLong;
    text.copy(record.text, text.size());
    return send(kind, &record, sizeof record);
}

int CLUMEXClientWnd::command(int id, int wait, int p1, int p2, int p3, int p4) {
    return request(kCommandRequest, {id, wait, p1, p2, p3, p4});
}

int CLUMEXClientWnd::playMotion(uint32_t code, int secondForm, int wait, int p4, uint32_t p5) {
    const MovementLock lock(*this);
    if (lock.isOvertaken(movementKind(code)))
        return kLumexOvertaken;
    const int answer = request(kPlayMotionRequest, {int(code), secondForm, wait, p4, int(p5)});
    expect(Pending::PlayMotion, wait, answer); // its end may be told while the lock is given back
    return answer;
}

void CLUMEXClientWnd::expect(Pending operation, int wait, int answer) {
    if (wait != 0)
        return;
    pending_[size_t(operation)] = answer;
    lastCommand = answer;
}

// --- a robot connection ------------------------------------------------------------------------

int CLUMEXClientWnd::connect(const char* host, const char* user, const char* password) {
    constexpr int kNoBlocks = -1;
    sensors = kSensorIdle;
    audioClose();
    microphone = speaker = kAudioClosed;
    image = kImageClosed;
    lastCommand = -1;
    std::ranges::fill(asked_, false);
    microphoneOpened_.reset();

    ConnectRequest record{};
    record.window = window_;
    record.observer = observer_;
    const auto fill = [](char(&field)[256], const char* text) {
        strncpy(field, text ? text : "(null)", sizeof field - 1);
    };
    fill(record.host, host ? host : "");
    fill(record.user, user);
    fill(record.password, password);
    if (!window_ || !ensureServer())
        return kLumexNoServer;
    greet();        // the server forgets a client that was frozen for long
    linked_ = true; // what the server tells from inside the request counts already
    const int answer = send(kConnectRequest, &record, sizeof record);
    slot_ = answer;
    if (answer < 0)
        linked_ = false;
    return answer >= 0 && !openBlocks() ? kNoBlocks : answer;
}

bool CLUMEXClientWnd::openBlocks() {
    const std::lock_guard lock(speakerMutex_);
    for (const SlotBlock kind : {SlotBlock::Image, SlotBlock::Recognition, SlotBlock::AudioReceive,
                                 SlotBlock::AudioSend}) {
        auto& shared = blocks_[size_t(kind)];
        shared.close();
        if (!shared.open(lumex::slotBlockName(kind, slot_), lumex::sizeOf(kind)))
            return false;
    }
    return true;
}

int CLUMEXClientWnd::disconnect() {
    if (!hasServer())
        return kLumexNoServer;
    if (!isConnected())
        return kLumexNoConnection;
    const int answer = request(kDisconnectRequest, std::string_view());
    sensors = kSensorIdle;
    audioClose();
    return answer;
}

/// Another program may still hold the robot when this one has left.
bool CLUMEXClientWnd::isConnected() const {
    const ClientRecord* own = record();
    if (!own || !hasServer())
        return false;
    // Backwards: the server may close the list up towards its start meanwhile.
    for (int place = std::clamp(own->windowCount, 0, kSlotWindows); place-- > 0;)
        if (own->windows[place] == window_)
            return true;
    return false;
}

bool CLUMEXClientWnd::isLocked() const {
    const ClientRecord* own = record();
    return own && own->lock && movementLocks == 0;
}

const StateBlock* CLUMEXClientWnd::state() const {
    return static_cast<const StateBlock*>(state_.data());
}

const ClientRecord* CLUMEXClientWnd::record() const {
    const int slot = slot_;
    return slot >= 0 && slot < kSlots && state_.isOpen() ? &state()->slots[slot] : nullptr;
}

const uint8_t* CLUMEXClientWnd::block(SlotBlock kind) const {
    return static_cast<const uint8_t*>(blocks_[size_t(kind)].data());
}

// --- services ----------------------------------------------------------------------------------

namespace {

struct ServiceStates {
    std::atomic<int> CLUMEXClientWnd::*transport;
    int from, to;
    int granted; ///< code of the report that the robot has opened it
    int refused[2];
};

constexpr ServiceStates kServices[] = {
    {nullptr, 0, 0, 1024, {33, 34}},
    {&CLUMEXClientWnd::sensors, kSensorIdle, kSensorGranted, 1280, {35, 36}},
    {&CLUMEXClientWnd::image, kImageOpen, kImageRunning, 256, {1, 2}},
    {&CLUMEXClientWnd::microphone, kAudioOpen, kAudioRunning, 512, {17, 18}},
    {&CLUMEXClientWnd::speaker, kAudioOpen, kAudioRunning, 1536, {21, 22}},
};
constexpr int kMicrophoneService = 3;
constexpr uint32_t kMicrophoneWarmUpMs = 1000;
constexpr uintptr_t kServiceTimer = 200; // the first of one for each service

} // namespace

int CLUMEXClientWnd::askService(int service) {
    if (service < 0 || service >= int(std::size(kServices)))
        return 0;
    const ServiceStates& states = kServices[service];
    if (states.transport && this->*states.transport != states.from)
        return 0;
    asked_[service] = true;
    if (service == kMicrophoneService)
        microphoneAskedAt_ = GetTickCount();
    const int answer = request(kServiceRequest, {service});
    if (answer != 1) {
        asked_[service] = false;
        return answer;
    }
    SetTimer(window_, kServiceTimer + uintptr_t(service), lumex::kAnswerLimitMs);
    if (states.transport)
        this->*states.transport = states.to;
    return answer;
}

/// A question that the robot leaves unanswered ends as refused.
void CLUMEXClientWnd::onServiceTimer(uintptr_t timer) {
    const size_t service = timer - kServiceTimer;
    KillTimer(window_, timer);
    if (service < std::size(kServices) && asked_[service] && isConnected())
        onReport({slot_, kServiceRefused, kServices[service].refused[0], {}, {}, {}});
}

/// The microphone needs a second from the request on. Its observer hears that it is open only then.
bool CLUMEXClientWnd::holdsBack(const LINK_NOTICE& report) {
    if (report.word4 != kServiceOpened || report.code != kServices[kMicrophoneService].granted ||
        !asked_[kMicrophoneService])
        return false;
    if (microphone == kAudioClosed) { // meanwhile
        asked_[kMicrophoneService] = false;
        return true;
    }
    const uint32_t warmedMs = GetTickCount() - microphoneAskedAt_;
    if (warmedMs >= kMicrophoneWarmUpMs)
        return false;
    microphoneOpened_ = report;
    SetTimer(window_, kMicrophoneTimer, kMicrophoneWarmUpMs - warmedMs);
    return true;
}

void CLUMEXClientWnd::onMicrophoneWarm() {
    KillTimer(window_, kMicrophoneTimer);
    if (const auto report = std::exchange(microphoneOpened_, {}); report && isConnected())
        onReport(*report);
}

void CLUMEXClientWnd::onServiceAnswer(const LINK_NOTICE& notice) {
    const bool granted = notice.word4 == kServiceOpened;
    for (size_t service = 0; service < std::size(kServices); ++service) {
        const ServiceStates& states = kServices[service];
        const bool meant = granted ? notice.code == states.granted
                                   : std::ranges::count(states.refused, notice.code) > 0;
        if (!meant)
            continue;
        if (granted)
            std::ranges::copy(notice.values, versions[service]);
        if (std::exchange(asked_[service], false) && !granted && states.transport)
            this->*states.transport = states.from;
    }
}

// --- sound -------------------------------------------------------------------------------------

int CLUMEXClientWnd::audioClose() {
    const auto runs = [](int state) { return state <= kAudioRunning; };
    if (!runs(microphone) && !runs(speaker))
        return kLumexAudioState;
    const int answer = request(kAudioCloseRequest);
    if (answer == 0) {
        microphone = speaker = kAudioClosed;
        microphoneOpened_.reset();
    }
    return answer;
}

int CLUMEXClientWnd::audioSendData(const char* data, int length) {
    constexpr int kFirst8BitMode = 8;
    if (speaker != kAudioPlaying)
        return kLumexAudioState;
    const size_t size = std::min(size_t(std::max(length, 0)), lumex::sizeOf(SlotBlock::AudioSend));
    {
        const std::lock_guard lock(speakerMutex_);
        auto* to = static_cast<uint8_t*>(blocks_[size_t(SlotBlock::AudioSend)].data());
        if (!to || size == 0)
            return 0;
        // The robot takes signed 8-bit samples, WAVE files have unsigned ones.
        const uint8_t flip = sendMode >= kFirst8BitMode ? 0x80 : 0;
        std::transform(data, data + size, to, [flip](char c) { return uint8_t(c) ^ flip; });
    }
    return request(kSpeakerDataRequest, {int(size)});
}

int CLUMEXClientWnd::audioSendStop() {
    constexpr int kStopSpeaker = 18;
    const int state = speaker;
    if (state == kAudioStopped)
        return kLumexAudioAlready;
    if (state != kAudioRunning && state != kAudioPlaying)
        return kLumexAudioState;
    if (const int answer = command(lumex::kSpeakerOff, lumex::kWait))
        return answer;
    const int answer = request(kContentsRequest, {kStopSpeaker, 0});
    if (answer != kLumexNoConnection)
        speaker = kAudioStopped;
    return answer;
}

bool CLUMEXClientWnd::streamSound(lumex::RobotSound sound) {
    return stream_.start(
        std::move(sound), [this](const char* data, int size) { audioSendData(data, size); },
        [window = window_] { PostMessage(window, kMessageSoundSent, 0, 0); });
}

void CLUMEXClientWnd::showPictures(HWND frame, HWND paint) {
    screen.attach(frame, paint);
    SetTimer(window_, kPictureRateTimer, 1000);
}

// --- notices -----------------------------------------------------------------------------------

void CLUMEXClientWnd::tell(uint32_t message, WPARAM wParam, LPARAM lParam) {
    SendMessage(observer_, message, wParam, lParam);
    if (observer2_)
        SendMessage(observer2_, message, wParam, lParam);
}

LRESULT CLUMEXClientWnd::windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    auto* self = reinterpret_cast<CLUMEXClientWnd*>(GetWindowLongPtr(window, GWLP_USERDATA));
    return self ? self->handle(message, wParam, lParam)
                : DefWindowProc(window, message, wParam, lParam);
}

LRESULT CLUMEXClientWnd::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == kLinkKeepAliveRequest) {
        const auto answer =
            sendForAnswer(server_, kLinkKeepAliveNotify, WPARAM(keepAliveIndex_), 0);
        return answer ? 0 : kLumexNoServer;
    }
    if (message == kMessageSoundSent) {
        stream_.stop();
        audioSendStop();
        return 0;
    }
    if (handleFromServer(message, wParam, lParam))
        return 0;
    switch (message) {
    case WM_COPYDATA:
        if (const auto& data = *reinterpret_cast<const COPYDATASTRUCT*>(lParam);
            data.cbData == sizeof(LINK_NOTICE)) {
            LINK_NOTICE notice;
            memcpy(&notice, data.lpData, sizeof notice);
            onNotice(uint32_t(data.dwData), notice);
        }
        return 0;
    case WM_TIMER:
        if (wParam == kBatteryTimer && isConnected())
            for (const int question : {2052, 3612}) // the answers come as semantics
                command(lumex::kAskForReport, lumex::kNoWait, question);
        else if (wParam == kPictureRateTimer)
            screen.tick();
        else if (wParam == kMicrophoneTimer)
            onMicrophoneWarm();
        else if (wParam >= kServiceTimer)
            onServiceTimer(wParam);
        return 0;
    case kShowVersionError:
        lumexDisplay().showError("LUMEXServer version isn't correct.");
        return 0;
    case WM_DESTROY:
        if (IsWindow(server_))
            SendMessage(server_, kLinkGoodbye, window_, slot_);
        server_ = 0;
        return 0;
    }
    return DefWindowProc(window_, message, wParam, lParam);
}

bool CLUMEXClientWnd::handleFromServer(uint32_t message, WPARAM wParam, LPARAM lParam) {
    const uint32_t ownSlotOnly[] = {kLinkBatteryLevel, kLinkRemoteNotify, kLinkAudioUpdate};
    const bool own = int(wParam >> 16) == slot_;
    if (message == kLinkConnect) {
        onConnected(wParam);
    } else if (message == kLinkDisconnect) {
        linked_ = linked_ && !own; // the goodbye of a robot before this one changes nothing
        tell(message, wParam, lParam);
    } else if (message == kLinkSensorData) {
        onSensorData(wParam);
    } else if (message == kLinkServerLock) {
        tell(message, wParam, lParam);
    } else if (message == kLinkClientUpdate) {
        if (HWND(lParam) == window_)
            tell(message, wParam, lParam);
    } else if (message == kLinkProductId) {
        if (own)
            tell(message, wParam, 0);
    } else if (message == kLinkUploading) {
        if (own)
            SendMessage(observer_, message, wParam, lParam);
    } else if (message == kLinkImageUpdate || message == kLinkImageUpdate2) {
        if (own)
            onPicture(slotWord() | (message == kLinkImageUpdate2 ? 1 : 0), lParam);
    } else if (std::ranges::find(ownSlotOnly, message) != std::end(ownSlotOnly)) {
        if (own)
            tell(message, wParam, lParam);
    } else {
        return false;
    }
    return true;
}

/// The robot tells only those who ask.
void CLUMEXClientWnd::onConnected(WPARAM wParam) {
    if (isConnected()) {
        command(lumex::kStartReports, lumex::kWait);
        for (const int semantics : {2052, 3608, 3612})
            command(lumex::kAskForReport, lumex::kWait, semantics);
    }
    tell(kLinkConnect, wParam, 0);
}

void CLUMEXClientWnd::onSensorData(WPARAM wParam) {
    static_assert(sizeof(SensorAreaRecord) == sizeof(SensorRec));
    const ClientRecord* own = record();
    if (!own)
        return;
    std::array<SensorAreaRecord, kSensorArea> records; // the original may change meanwhile
    std::ranges::copy(own->sensors, records.begin());
    tell(kLinkSensorData, wParam, reinterpret_cast<LPARAM>(records.data()));
}

void CLUMEXClientWnd::onPicture(WPARAM wParam, LPARAM length) {
    tell(kLinkImageUpdate, wParam, length);
    const uint8_t* picture = block(SlotBlock::Image);
    const bool running = image <= kImageRunning;
    if (!picture || !running || length <= 0 || size_t(length) > lumex::sizeOf(SlotBlock::Image))
        return;
    const std::span bytes(picture, size_t(length));
    if (screen.isAttached() || camera.isArmed())
        image = kImageResumed;
    screen.onPicture(bytes);
    camera.onPicture(bytes);
}

void CLUMEXClientWnd::onNotice(uint32_t kind, const LINK_NOTICE& notice) {
    const bool own = notice.slot == slot_;
    switch (kind) {
    case kReportNotice:
        std::ranges::copy(notice.values, lastValues.begin());
        if (own && !holdsBack(notice))
            onReport(notice);
        return;
    case kInputSemanticsNotice: {
        constexpr int kBattery = 2052, kRobotSaysGoodbye = 1;
        lastCode = notice.code;
        std::ranges::copy(notice.values, lastValues.begin());
        std::ranges::copy(notice.further, lastExtra.begin());
        if (!own)
            return;
        tell(kLinkInputSemantics, slotWord(), 0);
        if ((notice.code & 0xFFFF) == kBattery && notice.further[1] == kRobotSaysGoodbye)
            disconnect();
        return;
    }
    case kSensorNotice:
        tell(notice.code == 1 ? kLinkSensorEnable : kLinkSensorDisable, WPARAM(notice.word4),
             notice.code);
        return;
    case kVersionNotice:
        if (strncmp(notice.text, kLinkVersion, sizeof notice.text) != 0) // answer the server first
            PostMessage(window_, kShowVersionError, 0, 0);
        return;
    }
}

void CLUMEXClientWnd::onReport(const LINK_NOTICE& notice) {
    const int kind = notice.word4;
    if (kind == kServiceOpened || kind == kServiceRefused)
        onServiceAnswer(notice);
    if (kind == kCommandReport)
        onCommandDone(notice.values[0], notice.code);
    std::ranges::copy(notice.values, lastValues.begin()); // an observer may have asked for more
    tell(kLinkSemantics, slotWord() | (kind & 0xFFFF), notice.code);
}

void CLUMEXClientWnd::onCommandDone(int number, int code) {
    // What the observers are told, by kind of operation.
    constexpr int kOperations[] = {0, 1, 2, 3, 4, 5, 8, -1, 11, 7, 12};
    constexpr int kPlayingBegins = 1, kOperationEnded = 3;
    for (size_t kind = 0; kind < pending_.size(); ++kind) {
        if (number < 0 || pending_[kind] != number)
            continue;
        const auto operation = Pending(kind);
        if (operation == Pending::SpeakerPlay && code == kPlayingBegins)
            continue;
        pending_[kind] = -1;
        if (operation == Pending::Turn) {
            playMotion(motions::kAfterTurn, 0, 0, 0, 0);
            continue;
        }
        if (operation == Pending::SpeakerPlay)
            speaker = kAudioStopped;
        tell(kLinkSemantics, slotWord() | kOperationEnded, kOperations[kind]);
    }
}

void CLUMEXClientWnd::setBatteryTimer(bool on, int seconds) {
    if (on)
        SetTimer(window_, kBatteryTimer, uint32_t(std::max(seconds, 1)) * 1000);
    else
        KillTimer(window_, kBatteryTimer);
}
