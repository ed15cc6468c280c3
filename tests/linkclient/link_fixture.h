#pragma once
// A stand-in robot, a client with its observer, and whatever server they start.

#include <gtest/gtest.h>

#include "linkclient/client_window.h"
#include "platform/core/process.h"
#include "platform/core/shared_block.h"
#include "platform/files/paths.h"
#include "protocol/link/state_block.h"
#include "standin/robot.h"
#include "tests/linkclient/observer.h"

constexpr uint32_t kService = 2, kUploaded = 3, kOperation = 3, kCommand = 5; // report classes

class Link : public testing::Test {
protected:
    Link() : robot(options()) {}

    static standin::Options options() {
        standin::Options wanted;
        wanted.address.clear(); // whichever is free
        wanted.userId = "owner";
        wanted.password = "pass";
        wanted.pace = 10;
        wanted.picturesPerSecond = 30;
        return wanted;
    }
    const char* address() const { return robot.address().c_str(); }
    void SetUp() override { ASSERT_TRUE(robot.start()); }
    void TearDown() override {
        link.reset(); // the server ends with its last client
        if (server) {
            for (int i = 0; i < 500 && !platform::processName(server).empty(); ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            EXPECT_TRUE(platform::processName(server).empty()) << "the server stayed";
        }
    }

    void open() {
        link = std::make_unique<CLUMEX>(observer.window);
        connect();
    }
    void connect() {
        ASSERT_GE(link->Connect(address(), "owner", "pass"), 0);
        ASSERT_TRUE(observer.waitFor(kLinkConnect));
        ASSERT_TRUE(state.isOpen() || state.open(kStateBlockName, sizeof(StateBlock)));
        GetWindowThreadProcessId(block().serverWindow, &server);
    }
    const StateBlock& block() { return *static_cast<const StateBlock*>(state.data()); }
    /// For what no message tells of.
    static bool until(const std::function<bool()>& isDone, int limitMs = 10'000) {
        constexpr int kStepMs = 10;
        for (int left = limitMs; left > 0 && !platform::pumpUntil(isDone, kStepMs);)
            left -= kStepMs;
        return isDone();
    }
    int stops() const { return int(std::ranges::count(robot.seen().log, "stop")); }
    bool waitForClients(int count) {
        return platform::pumpUntil([&] { return block().slots[0].windowCount == count; }, 10'000);
    }
    void startCamera() {
        ASSERT_EQ(link->ImageInit(), 0);
        ASSERT_EQ(link->ImageOpen(), 0);
        ASSERT_EQ(link->RequestNetService(2), 1);
        ASSERT_TRUE(observer.waitForReport(kService, 256));
        ASSERT_EQ(link->SendCmd(33, 1), 0);
        ASSERT_EQ(link->SendCmd(35, 1, 1, 3), 0);
        ASSERT_TRUE(observer.waitFor(kLinkImageUpdate));
    }
    platform::Process startPeer(const char* what) {
        platform::Process peer;
        EXPECT_TRUE(peer.start(platform::shippedFolder() + "link_peer", {robot.address(), what}));
        return peer;
    }

    standin::Robot robot;
    Observer observer;
    std::unique_ptr<CLUMEX> link;
    platform::SharedBlock state;
    uint32_t server = 0;
};
