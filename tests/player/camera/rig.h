#pragma once
// The real control component and link server, a stand-in robot, and the handles that the main
// window would own.

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "base/program.h"
#include "platform/core/clock.h"
#include "platform/core/messages.h"
#include "platform/core/process.h"
#include "platform/core/shared_block.h"
#include "platform/text/unicode.h"
#include "player/library/datactrl.h"
#include "player/robot/ck_kova.h"
#include "player/robot/dllcontrol.h"
#include "protocol/link/state_block.h"
#include "standin/robot.h"
#include "ui/core/timerwnd1.h"

/// Keeps up with the machine's clock, by which the robot sends its sound; it can also run faster
/// while the machine has time for that, and jump.
class QuickClock : public platform::ManualClock {
public:
    explicit QuickClock(uint64_t start = platform::clock().fileTime()) : ManualClock(start) {
        platform::setClock(this);
        runner_ = std::jthread([this](std::stop_token stop) {
            constexpr int64_t kStepMs = 2;
            for (int64_t last = platform::machineMicros() / 1000; !stop.stop_requested();) {
                std::this_thread::sleep_for(std::chrono::milliseconds(kStepMs));
                const int64_t now = platform::machineMicros() / 1000;
                advance(now - std::exchange(last, now) + kStepMs * (speed - 1));
            }
        });
    }
    ~QuickClock() override {
        runner_ = {};
        platform::setClock(nullptr);
    }

    std::atomic<int> speed = 1; ///< not while connecting: that has time limits

private:
    std::jthread runner_;
};

/// Calls a function every few milliseconds, also from the loop of a dialog.
class Meanwhile {
public:
    explicit Meanwhile(std::function<void()> work) : work_(std::move(work)) {
        timer_.Register(
            nullptr, 10, [](void* self) { static_cast<Meanwhile*>(self)->work_(); }, this, true);
        timer_.Create();
    }

private:
    std::function<void()> work_;
    XS_TIMERWND_timerwnd1 timer_;
};

class Rig {
public:
    class Host : public KOVACTRLMANAGER1::CK_KOVA {
    public:
        void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override {
            ++counts[event];
            if (onEvent)
                onEvent(event);
        }
        std::map<int, int> counts;
        std::function<void(int event)> onEvent;
    };

    Rig() {
        EXPECT_TRUE(robot.start());
        EXPECT_TRUE(LoadKovaControlDll(u"KovaControl.dll"));
        host.Register();
        database.EnsureCreated();
    }

    /// Asked after every message, and every few milliseconds.
    [[nodiscard]] static bool until(const std::function<bool()>& done, int limitMs = 20'000) {
        for (int waited = 0; waited < limitMs; waited += 10)
            if (platform::pumpUntil(done, 10))
                return true;
        return false;
    }
    /// Does something, and waits for the event that it causes.
    [[nodiscard]] bool causes(int event, const std::function<void()>& action) {
        const int before = host.counts[event];
        action();
        return until([&] { return host.counts[event] > before; });
    }
    [[nodiscard]] bool frames(int count) {
        const int wanted = host.counts[kKovaImageFrame] + count;
        return until([&] { return host.counts[kKovaImageFrame] >= wanted; });
    }
    /// By the clock in force.
    static void pass(uint32_t milliseconds) {
        const uint32_t start = GetTickCount();
        EXPECT_TRUE(until([&] { return GetTickCount() - start >= milliseconds; }, 60'000));
    }

    [[nodiscard]] bool connect() {
        const std::u16string address = platform::toWide(robot.address());
        return causes(kKovaConnected,
                      [&] { host.Connect(1, address.c_str(), u"owner", u"pass", nullptr); });
    }
    [[nodiscard]] bool takeControl() {
        return causes(kKovaRemoteGranted, [&] { host.RemoteStart(2); });
    }
    [[nodiscard]] bool startCamera(int mode) {
        return causes(kKovaImageOn, [&] { host.ImageStart(mode); });
    }
    [[nodiscard]] bool turnHead(int pan, int tilt) {
        return causes(kKovaMotionDone, [&] { host.ChangeHeadAngle(3, pan, tilt, 2); });
    }
    void change(const std::function<void(PLAYER_SETTINGS&)>& edit) {
        PLAYER_SETTINGS settings = database->GetPlayerSettings();
        edit(settings);
        database->SetPlayerSettings(settings);
    }

    ~Rig() {
        platform::SharedBlock state;
        if (state.open(kStateBlockName, sizeof(StateBlock)))
            GetWindowThreadProcessId(static_cast<const StateBlock*>(state.data())->serverWindow,
                                     &server_.id);
    }

private:
    /// The link server ends after its last client; the next rig must not meet it on its way out.
    struct ServerEnd {
        uint32_t id = 0;
        ~ServerEnd() {
            for (int i = 0; i < 500 && id && !platform::processName(id).empty(); ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    } server_;

public:
    standin::Robot robot{[] {
        standin::Options options;
        options.address.clear();
        options.pace = 10;
        options.picturesPerSecond = 30;
        return options;
    }()};
    Host host;
    DATACTRL2::DataCtrlHandle database;
};

inline std::string narrow(const WSTRING& text) {
    return platform::toUtf8(text.view());
}
