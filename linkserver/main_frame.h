#pragma once
// The server's hidden window. Clients say hello to it, send it their requests, and share the robot
// connections that it keeps, one a slot.

#include <array>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "linkserver/client_list.h"
#include "linkserver/pattern_store.h"
#include "linkserver/robot_api.h"

/// Results of requests that never reach a robot.
enum RequestResult : int {
    kNoRoom = -1,     ///< 16 robots or 10 windows of one, or no address
    kBadRequest = -2, ///< a record of another size or with an open text
    kNotListed = -3,  ///< the sender has no part in that slot
    kNoRobotObject = -12,
    kStillAnnouncing = -23,
    kLockedClock = -36,
    kCannotStop = -40, ///< a movement of a client that is leaving, or a walk of one that is held up
};

class CMainFrame : public ServerContext {
public:
    explicit CMainFrame(ServerDialogs& userDialogs);
    ~CMainFrame() override;

    /// False when window or shared memory cannot be had.
    bool create();
    HWND window() const { return window_; }

    /// A request of a client window, any bytes.
    int serve(HWND sender, uint32_t kind, Bytes record);

    /// Stops the robots, ends their connections, and then the message loop.
    void quit();

private:
    static constexpr uintptr_t kFirstRequestTimer = 5000; ///< one for each open request
    static constexpr uintptr_t kWalkersTimer = 101;

    struct Slot {
        std::unique_ptr<CRobotAPI> robot;
        std::optional<lumex::RobotLogin> login;
        bool ready = true; ///< no joining, leaving, connecting under way
        HWND lockOwner = 0;
        std::string trainingImage;
    };
    /// A client that has sent its robot walking.
    struct Walker {
        int slot = 0;
        std::vector<uint32_t> walks;           ///< by number; they may have ended
        uint32_t waitedMs = 0, answeredAt = 0; ///< its latest row of waits; ticks
        bool wasCutOff = false;  ///< its latest walk was stopped for such a wait, or for silence
        int unansweredSigns = 0; ///< in a row
    };
    /// A window that joins or leaves is announced half a second later.
    struct Announcement {
        int slot;
        HWND window;
        bool joins;
    };

    /// A request that is not answered yet. Its sender reads no key meanwhile.
    struct OpenRequest {
        HWND sender;
        std::optional<uint32_t> dueAt = {}; ///< ticks; movements may take their time
        bool isOverdue = false;
    };

    // ServerContext
    const lumex::RobotLogin* ownerLogin(int slot) override;
    void slotReady(int slot) override;
    void releaseSlot(int slot, DisconnectReason reason) override;
    void startKeepAlive(int slot, bool on) override;
    void limitConnecting(int slot, bool on) override;
    void later(std::function<void()> work) override;

    static LRESULT windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam);
    void onTimer(uintptr_t id);
    LRESULT onHello(HWND client);
    void onClientsRound();
    void announceNext(uintptr_t timer);
    void runLater();

    // clients of slots
    int connect(HWND sender, const ConnectRequest& request);
    int slotFor(const std::string& host);
    int join(int slot, HWND client, HWND observer, const std::string& host);
    int disconnect(int slot, HWND client);
    void announce(const Announcement& announcement);
    void takeOut(int slot, HWND client);
    void forget(HWND client);
    void closeWhenIdle();
    bool isListed(int slot, HWND client);
    bool isLeaving(HWND client) const;

    // a walk does not outlast the attention of who asked for it
    bool admitMovement(int slot, HWND sender, MovementKind kind);
    Walker* walkerOf(HWND client);
    bool isWalking(HWND client);
    void stopWalkOf(HWND client);
    void cutOff(HWND client, const char* why);
    void stopAllWalks();
    void awaitStops(int first, int end);
    int serveWatched(HWND sender, uint32_t kind, const ShortRequest& request);
    void onOverdue(uintptr_t timer);
    void askWalkers(HWND slowClient = 0);
    void onSign(HWND client);
    void onSlowClient(HWND client, bool hangs);

    // requests
    int serveOpen(HWND sender, uint32_t kind, Bytes record);
    int serveShort(HWND sender, uint32_t kind, const ShortRequest& request);
    int serveMedia(uint32_t kind, int slot, HWND sender, const ShortRequest& request);
    int serveText(uint32_t kind, int slot, const PathRequest& request);
    int command(int slot, const ShortRequest& request);
    int motion(int slot, const MOTION_REQUEST& request, MotionForm form);
    int lock(int slot, HWND sender, int value);
    int pauseImage(int slot, HWND sender, bool pause);
    int playSound(int slot, const std::string& path);
    int patternImage(int slot, int model, int id);
    CRobotAPI& robot(int slot) { return *slots_[size_t(slot)].robot; }

    ServerDialogs& userDialogs_;
    HWND window_ = 0;
    ClientList clients_;
    std::array<Slot, kSlots> slots_;
    std::map<HWND, Walker> walkers_;
    std::map<uintptr_t, Announcement> announcements_; ///< by timer
    uintptr_t nextAnnouncement_;
    std::vector<OpenRequest> openRequests_; ///< one inside the other
    bool areWalkersAsked_ = false;          ///< the timer for it runs
    uint32_t walkersAskedAt_ = 0;           ///< ticks
    std::deque<std::function<void()>> later_;
    bool policyOff_ = false;
    bool closing_ = false;
};
