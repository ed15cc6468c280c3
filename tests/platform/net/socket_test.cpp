#include "platform/net/socket.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

#include "platform/core/messages.h"

using namespace platform;

namespace {

constexpr uint32_t kHere = 0x7F000001;

std::vector<uint8_t> bytesOf(std::string_view text) {
    return {text.begin(), text.end()};
}

class Tcp : public testing::Test {
protected:
    void SetUp() override {
        listener.onAccepted = [this](std::unique_ptr<TcpSocket> socket) {
            server = std::move(socket);
            listener.close();
        };
        ASSERT_EQ(listener.listen({kHere, 0}), 0);
        client.onConnected = [this](int error) { connected = error; };
        ASSERT_EQ(client.connect({kHere, listener.port()}), 0);
        ASSERT_TRUE(pumpUntil([this] { return server && connected == 0; }, 5000));
    }

    TcpListener listener;
    std::unique_ptr<TcpSocket> server;
    TcpSocket client;
    int connected = -1;
};

} // namespace

TEST(Address, TakesFourNumbersAndNothingElse) {
    EXPECT_EQ(parseAddress("127.0.0.2"), 0x7F000002u);
    EXPECT_EQ(parseAddress("255.255.255.255"), 0xFFFFFFFFu);
    EXPECT_EQ(addressText(0xC0A80102), "192.168.1.2");
    for (const char* wrong : {"", "1.2.3", "1.2.3.4.", "1.2.3.256", "1..2.3", " 1.2.3.4",
                              "1.2.3.4x", "-1.2.3.4", "robot", "1.2.3.0004"})
        EXPECT_FALSE(parseAddress(wrong)) << wrong;
}

TEST_F(Tcp, QueuesWhatTheNetworkDoesNotTakeAtOnce) {
    std::vector<uint8_t> sent(8'000'000);
    std::iota(sent.begin(), sent.end(), 0);
    std::vector<uint8_t> got;
    server->onBytes = [&](std::span<const uint8_t> bytes) -> size_t {
        if (bytes.size() < 3)
            return 0; // comes again with more behind it
        const size_t used = bytes.size() / 3 * 3;
        got.insert(got.end(), bytes.begin(), bytes.begin() + ptrdiff_t(used));
        return used;
    };
    bool left = false;
    client.onSent = [&] { left = true; };
    ASSERT_EQ(client.send(sent), 0);
    EXPECT_TRUE(client.isSending());
    ASSERT_TRUE(pumpUntil([&] { return left && got.size() >= sent.size() - 2; }, 20000));
    EXPECT_TRUE(std::equal(got.begin(), got.end(), sent.begin()));
}

TEST_F(Tcp, TellsAnOrderlyEndFromAReset) {
    int ended = -1;
    client.onClosed = [&](int error) { ended = error; };
    server->close();
    ASSERT_TRUE(pumpUntil([&] { return ended >= 0; }, 5000));
    EXPECT_EQ(ended, 0);
    EXPECT_FALSE(client.isOpen());
    EXPECT_NE(client.send(bytesOf("late")), 0);

    TcpSocket refused;
    int result = 0;
    refused.onConnected = [&](int error) { result = error; };
    const uint16_t nobody = 1;
    if (const int error = refused.connect({kHere, nobody}))
        result = error;
    ASSERT_TRUE(pumpUntil([&] { return result != 0; }, 5000));
    EXPECT_EQ(result, kConnectionRefused);
}

TEST_F(Tcp, MayBeDeletedInsideItsOwnCall) {
    server->onBytes = [&](std::span<const uint8_t> bytes) {
        server.reset();
        return bytes.size();
    };
    bool closed = false;
    client.onClosed = [&](int) { closed = true; };
    client.send(bytesOf("go"));
    EXPECT_TRUE(pumpUntil([&] { return closed; }, 5000));
    EXPECT_FALSE(server);
}

TEST(Udp, DropsWhatIsTooLongAndNamesTheSender) {
    UdpSocket one, two;
    ASSERT_EQ(one.open({kHere, 0}, 100), 0);
    ASSERT_EQ(two.open({kHere, 0}), 0);
    std::vector<size_t> sizes;
    Endpoint sender;
    one.onDatagram = [&](const Endpoint& from, std::span<const uint8_t> bytes) {
        sizes.push_back(bytes.size());
        sender = from;
    };
    for (const size_t size : {100, 101, 7})
        EXPECT_TRUE(two.send({kHere, one.port()}, std::vector<uint8_t>(size)));
    ASSERT_TRUE(pumpUntil([&] { return sizes.size() == 2; }, 5000));
    EXPECT_EQ(sizes, (std::vector<size_t>{100, 7}));
    EXPECT_EQ(sender, (Endpoint{kHere, two.port()}));
}

TEST(Datagrams, ReachAllMembersOfAGroup) {
    EXPECT_EQ(std::ranges::count(localAddresses(), kHere), 1);
    UdpSocket sender, first, second;
    ASSERT_EQ(first.joinGroup({*parseAddress("239.255.77.1"), 0}, kHere), 0);
    const Endpoint group{*parseAddress("239.255.77.1"), first.port()};
    ASSERT_EQ(second.joinGroup(group, kHere), 0);
    int arrived = 0;
    first.onDatagram =
        second.onDatagram = [&](const Endpoint& from, auto) { arrived += from.address == kHere; };
    ASSERT_EQ(sender.open({kHere, 0}), 0);
    EXPECT_FALSE(sender.sendGroupsFrom(*parseAddress("203.0.113.9")));
    ASSERT_TRUE(sender.sendGroupsFrom(kHere));
    ASSERT_TRUE(sender.send(group, std::vector<uint8_t>(5)));
    EXPECT_TRUE(pumpUntil([&] { return arrived == 2; }, 5000));
}
