#pragma once
// The hidden window behind a CLUMEX: finds or starts the link server, sends it requests, and turns
// its notices into those of the observers.

#include <array>
#include <atomic>
#include <mutex>
#include <optional>
#include <string>

#include "linkclient/camera_saver.h"
#include "linkclient/camera_screen.h"
#include "linkclient/lumex.h"
#include "linkclient/sound_stream.h"
#include "platform/core/process.h"
#include "platform/core/shared_block.h"
#include "protocol/link/link_records.h"
#include "protocol/link/link_settings.h"
#include "protocol/link/movement_kind.h"
#include "protocol/link/state_block.h"

/// Operations whose end is told to the observers; only the latest of each kind.
enum class Pending {
    Command,
    Head,
    Kick,
    Header,
    Walk,
    Posture,
    PlayMotion,
    Turn,
    Clock,
    Command2,
    SpeakerPlay,
    Count,
};

class CLUMEXClientWnd {
public:
    explicit CLUMEXClientWnd(HWND observer);
    ~CLUMEXClientWnd();
    CLUMEXClientWnd(const CLUMEXClientWnd&) = delete;
    CLUMEXClientWnd& operator=(const CLUMEXClientWnd&) = delete;

    // --- requests; from any thread ---
    /// The server's answer, or kLumexNoServer.
    int request(RequestKind kind, std::initializer_list<int> words = {});
    int request(RequestKind kind, const MotionRecord& motion, int wait);
    int request(RequestKind kind, std::string_view text);
    /// Command request without any check.
    int command(int id, int wait, int p1 = 0, int p2 = 0, int p3 = 0, int p4 = 0);
    int playMotion(uint32_t code, int secondForm, int wait, int p4, uint32_t p5);

    /// A service of the robot, by number.
    int askService(int service);
    int connect(const char* host, const char* user, const char* password);
    int disconnect();
    bool isConnected() const;
    /// Movements are locked, and not just for one that this client is asking for.
    bool isLocked() const;
    bool hasServer() const { return IsWindow(server_); }
    /// This client's record, null while it has none.
    const ClientRecord* record() const;
    const StateBlock* state() const;
    const uint8_t* block(lumex::SlotBlock kind) const;

    void expect(Pending operation, int wait, int answer);
    void setSecondObserver(HWND observer) { observer2_ = observer; }
    void setBatteryTimer(bool on, int seconds);

    // Transport states, as the GetState methods answer them.
    std::atomic<int> image{kImageClosed};
    std::atomic<int> microphone{kAudioClosed};
    std::atomic<int> speaker{kAudioClosed};
    std::atomic<int> sensors{kSensorIdle};
    std::atomic<int> sendMode{15};
    std::atomic<int> lastCommand{-1}; ///< the latest that this client did not wait for

    // For `MovementLock`.
    std::atomic<int> movementLocks{0};
    std::atomic<unsigned> stopsSent{0};

    // What the last notices said.
    int32_t lastCode = 0;
    std::array<int32_t, 4> lastValues{};
    std::array<int32_t, 4> lastExtra{};
    int32_t versions[5][4]{};

    int audioClose();
    int audioSendData(const char* data, int length);
    int audioSendStop();
    bool streamSound(lumex::RobotSound sound);
    void showPictures(HWND frame, HWND paint);
    int keepAliveIndex() const { return keepAliveIndex_; }

    CameraSaver camera;
    CameraScreen screen;
    std::array<uint8_t, 1024> recognised{}; ///< list of the last ImageGetInfo

private:
    static LRESULT windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam);
    bool handleFromServer(uint32_t message, WPARAM wParam, LPARAM lParam);
    void onNotice(uint32_t kind, const LINK_NOTICE& notice);
    void onReport(const LINK_NOTICE& notice);
    bool holdsBack(const LINK_NOTICE& report);
    void onMicrophoneWarm();
    void onServiceTimer(uintptr_t timer);
    void onCommandDone(int number, int code);
    void onServiceAnswer(const LINK_NOTICE& notice);
    void onConnected(WPARAM wParam);
    void onSensorData(WPARAM wParam);
    void onPicture(WPARAM wParam, LPARAM length);
    void tell(uint32_t message, WPARAM wParam, LPARAM lParam);

    int send(uint32_t kind, const void* record, size_t size);
    bool findServer();
    bool startServer();
    bool ensureServer();
    void greet();
    void onServerEnded(HWND ended);
    bool openBlocks();
    WPARAM slotWord() const { return WPARAM(slot_) << 16; }

    HWND window_ = 0, observer_, observer2_ = 0;
    std::atomic<HWND> server_{0};
    uint32_t serverWatch_ = 0;
    std::atomic<int> slot_{-1};
    bool linked_ = false; ///< the observers think that a connection stands
    int keepAliveIndex_ = 0;
    platform::SharedBlock state_;
    SoundStream stream_;
    std::array<platform::SharedBlock, 4> blocks_;
    std::array<std::atomic<int>, size_t(Pending::Count)> pending_;
    std::mutex speakerMutex_;                    ///< sound may come from another thread
    bool asked_[5] = {};                         ///< services that this client waits for, by number
    std::atomic<uint32_t> microphoneAskedAt_{0}; ///< ticks
    std::optional<LINK_NOTICE> microphoneOpened_; ///< held back while it warms up
};
