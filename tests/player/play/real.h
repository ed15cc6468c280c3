#pragma once

#include "platform/core/messages.h"
#include "platform/core/process.h"
#include "platform/core/shared_block.h"
#include "player/robot/dllcontrol.h"
#include "protocol/link/state_block.h"
#include "standin/robot.h"
#include "tests/player/play/engine.h"

/// The machine's time, but for the jumps that a test makes over waits in which nothing sounds.
class JumpingClock : public platform::Clock {
public:
    int64_t steadyMicros() const override { return platform::machineMicros() + jumped_; }
    uint64_t fileTime() const override { return start_ + uint64_t(steadyMicros()) * 10; }
    void jump(int64_t milliseconds) { jumped_ += milliseconds * 1000; }

private:
    std::atomic<int64_t> jumped_ = 0;
    uint64_t start_ = platform::toUtc(platform::toFileTime({2003, 6, 2, 9})) -
                      uint64_t(platform::machineMicros()) * 10;
};

struct RealWorld {
    /// The link server ends with its last client, and the next test must not meet it on its way.
    ~RealWorld() {
        for (int i = 0; i < 500 && server && !platform::processName(server).empty(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }

    JumpingClock clock;
    standin::Robot robot{{.address = "", .userId = "owner", .password = "pass", .pace = 10}};
    uint32_t server = 0;
};

/// The engine with the real component, link server and sound thread, and the stand-in as its robot.
class Real : protected RealWorld, public Engine {
protected:
    static constexpr int kRobotRate = 16000;

    void SetUp() override {
        ASSERT_TRUE(robot.start());
        ASSERT_TRUE(LoadKovaControlDll(PathControlDll()));
        platform::setClock(&clock);
        startEngine();
        setRobotAddress(robot.address());
        hub->SetDance(false);
        stream->Init(
            [](const float* const* channels, int frames, void* context) {
                auto* self = static_cast<Real*>(context);
                self->root.AudioOutSendData(2, channels, frames);
                const std::lock_guard lock(self->mutex_);
                self->mix_.insert(self->mix_.end(), channels[0], channels[0] + frames);
            },
            this, root);
        ASSERT_TRUE(stream->Open(0));
        events_.Attach(root);
    }
    void TearDown() override {
        platform::SharedBlock state;
        if (state.open(kStateBlockName, sizeof(StateBlock)))
            GetWindowThreadProcessId(static_cast<const StateBlock*>(state.data())->serverWindow,
                                     &server);
        Engine::TearDown();
    }
    void tick() override {
        platform::pumpWaiting();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }

    AssertionResult await(KOVA_EVENT event) {
        return runUntil([&] { return std::erase(events_.seen, event) > 0; });
    }
    void connect() {
        ASSERT_TRUE(events_.Connect(1, wide(robot.address()), u"owner", u"pass", nullptr));
        ASSERT_TRUE(await(kKovaConnected));
    }
    void takeControl() {
        connect();
        ASSERT_TRUE(events_.RemoteStart(2));
        ASSERT_TRUE(await(kKovaRemoteOn));
        ASSERT_TRUE(root.AudioOutStart(7, stream->GetSampleRate(), false));
        ASSERT_TRUE(await(kKovaSoundOutPlaying));
    }

    std::vector<float> heardByRobot() {
        const std::vector<uint8_t> bytes = robot.seen().sound;
        std::vector<float> sound;
        for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            sound.push_back(float(int16_t(bytes[i] | bytes[i + 1] << 8)) / 32768);
        return sound;
    }
    /// The sound is seconds on its way.
    AssertionResult robotHears(const std::vector<int>& pitches) {
        std::vector<int> heard;
        const AssertionResult result = runUntil(
            [&] {
                runFor(100);
                return (heard = pitchesIn(heardByRobot(), kRobotRate)) == pitches;
            },
            20);
        return result ? result : AssertionFailure() << PrintToString(heard);
    }
    AssertionResult robotHearsAtLeast(int milliseconds) {
        return runUntil([&] {
            runFor(100);
            return audibleMs(heardByRobot(), kRobotRate) >= milliseconds;
        });
    }
    /// Since the last call.
    std::vector<float> takeMix() {
        const std::lock_guard lock(mutex_);
        return std::exchange(mix_, {});
    }
    /// The lines of the stand-in's log that begin so.
    std::vector<std::string> logged(const std::string& start) {
        std::vector<std::string> lines = robot.seen().log;
        std::erase_if(lines, [&](const std::string& line) { return !line.starts_with(start); });
        return lines;
    }
    AssertionResult runToLine(const std::string& start) {
        AssertionResult result = runUntil([&] { return !logged(start).empty(); });
        return result << PrintToString(robot.seen().log);
    }
    /// Of the motions that it was sent, those that the table has.
    std::vector<int> motionsOf(int table) {
        std::vector<int> ids;
        for (const std::string& line : logged("motion ")) {
            const auto id = uint32_t(std::stoul(line.substr(7), nullptr, 16));
            if (GetMotionTable(table).FindMotion(id, 0, 0) >= 0)
                ids.push_back(int(id));
        }
        return ids;
    }

private:
    struct : KOVACTRLMANAGER1::CK_KOVA {
        void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override {
            seen.push_back(event);
        }
        std::vector<int> seen;
    } events_;
    std::mutex mutex_;
    std::vector<float> mix_;
};
