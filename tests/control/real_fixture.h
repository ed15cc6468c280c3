#pragma once
// Nothing is played here: the plug-in as its host loads it, the link server, and a robot.

#include <gtest/gtest.h>

#include <thread>

#include "base/dll.h"
#include "control/kovacontrol.h"
#include "platform/core/messages.h"
#include "platform/core/process.h"
#include "platform/core/shared_block.h"
#include "platform/text/unicode.h"
#include "protocol/link/state_block.h"
#include "standin/robot.h"

struct Seen {
    int event, code, value;
    intptr_t data;
    std::array<int32_t, 4> values, extra;
};

class Control : public testing::Test {
protected:
    explicit Control(const standin::Options& wanted = options()) : robot(wanted) {}

    static standin::Options options() {
        standin::Options wanted;
        wanted.address.clear(); // whichever is free
        wanted.userId = "owner";
        wanted.password = "pass";
        wanted.pace = 20;
        wanted.picturesPerSecond = 30;
        return wanted;
    }
    void SetUp() override {
        ASSERT_TRUE(robot.start());
        address = platform::toWide(robot.address());
        ASSERT_TRUE(plugin.Load(u"KovaControl.dll"));
        host = plugin.GetProc<KovaCreateInstance>(u"CreateInstance")();
        host->Initialize(20, onEvent, this);
    }
    void TearDown() override {
        if (!host)
            return;
        const uint32_t server = serverProcess();
        EXPECT_TRUE(plugin.GetProc<KovaDeleteInstance>(u"DeleteInstance")(host));
        awaitEndOf(server);
    }

    /// 0 when none runs.
    static uint32_t serverProcess() {
        uint32_t server = 0;
        platform::SharedBlock state;
        if (state.open(kStateBlockName, sizeof(StateBlock)))
            GetWindowThreadProcessId(static_cast<const StateBlock*>(state.data())->serverWindow,
                                     &server);
        return server;
    }
    static void awaitEndOf(uint32_t server) {
        for (int i = 0; i < 500 && server && !platform::processName(server).empty(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }

    /// Runs the message loop until the event has come once more since the last wait for it.
    testing::AssertionResult await(int event, int code = -1, int value = 0) {
        const auto isIt = [=](const Seen& seen) { return seen.event == event; };
        const bool came =
            platform::pumpUntil([&] { return std::ranges::any_of(seen, isIt); }, 10'000);
        if (!came)
            return testing::AssertionFailure() << "event " << event << " did not come";
        const auto found = std::ranges::find_if(seen, isIt);
        const Seen last = *found;
        seen.erase(found);
        if (last.code == code && last.value == value)
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "code " << last.code << ", value " << last.value;
    }
    void connectAndTakeControl() {
        ASSERT_TRUE(host->Connect(1, address.c_str(), u"owner", u"pass", nullptr));
        ASSERT_TRUE(await(kKovaConnected, 1));
        ASSERT_TRUE(host->StartRemoteControl(2));
        ASSERT_TRUE(await(kKovaRemoteGranted, 2));
    }
    standin::Robot robot;
    std::u16string address;
    XS_DLL_dllcontrol1 plugin;
    KOVACONTROL_DLL1::KOVA_INTERFACE* host = nullptr;
    std::vector<Seen> seen;
    std::function<void()> onHostEvent; ///< runs within the callback

private:
    static void onEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                        const int32_t* extra, void* user) {
        Seen told{event, code, value, data, {}, {}};
        if (values)
            std::copy_n(values, 4, told.values.begin());
        if (extra)
            std::copy_n(extra, 4, told.extra.begin());
        auto& self = *static_cast<Control*>(user);
        self.seen.push_back(told);
        if (self.onHostEvent)
            self.onHostEvent();
    }
};
