// What goes over the wire to the robot, byte by byte.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <fstream>

#include "linkserver/control_policy.h"
#include "linkserver/robot/command_records.h"
#include "linkserver/robot/command_socket.h"
#include "linkserver/robot/mmftp_client.h"
#include "linkserver/robot/session_socket.h"
#include "linkserver/server_state.h"
#include "platform/core/messages.h"
#include "platform/files/paths.h"
#include "protocol/wire/login_digest.h"

namespace {

std::string hexOf(const uint8_t (&digest)[16]) {
    std::string text;
    for (const uint8_t byte : digest) {
        char pair[3];
        snprintf(pair, sizeof pair, "%02x", byte);
        text += pair;
    }
    return text;
}

std::string digestOf(const std::string& key, const std::vector<uint8_t>& data) {
    uint8_t out[16];
    LoginDigest({}, reinterpret_cast<const uint8_t*>(key.data()), int(key.size()), data.data(),
                int(data.size()), out);
    return hexOf(out);
}

} // namespace

TEST(LoginDigest, IsWhatTheRobotComputes) {
    std::vector<uint8_t> data(48);
    for (size_t i = 0; i < data.size(); ++i)
        data[i] = uint8_t(i);
    // Computed by an independent program.
    EXPECT_EQ(digestOf("secret", data), "6b73120007c45dd952c5f8d4d6fe5305");
    EXPECT_EQ(digestOf("secret", {}), "6fb597495760a0fa9c3997a86aad7b81");

    auto other = data;
    other[7] ^= 1; // the key stands there instead
    EXPECT_EQ(digestOf("secret", other), digestOf("secret", data));
    other[8] ^= 1;
    EXPECT_NE(digestOf("secret", other), digestOf("secret", data));
    data.resize(60, 9); // only 48 bytes count
    EXPECT_EQ(digestOf("secret", data), "6b73120007c45dd952c5f8d4d6fe5305");
}

TEST(CommandRecord, FollowsTheTableOfIds) {
    const CommandRequest from{0, 5, 6, 7, 8, 0x7F000001, 53003};
    const struct {
        int id;
        uint32_t code, parameters[4], word84;
    } cases[] = {
        {2, 0x102, {0, 0, 0, 0}, 0x703},      {35, 0x60005, {0x7F000001, 53003, 5, 6}, ~0u},
        {66, 0x70012, {0x102, 0, 0, 0}, ~0u}, {72, 0x70018, {0x102, 0, 0, 0}, 0x1501},
        {93, 0x2000C, {5, 6, 7, 0}, ~0u},     {0, 0, {5, 6, 7, 8}, ~0u},
        {200, 200, {5, 6, 7, 8}, ~0u},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.id);
        CommandRequest request = from;
        request.id = expected.id;
        const ROBOT_COMMAND_RECORD record = commandRecord(request);
        EXPECT_EQ(record.code, expected.code);
        EXPECT_EQ(record.kind, 2);
        EXPECT_TRUE(std::ranges::equal(record.parameters, expected.parameters));
        EXPECT_EQ(record.word84, expected.word84);
    }
}

TEST(CommandRecord, CarriesMotionsAndContents) {
    MotionRecord motion{};
    motion.type = 0x60, motion.subtype = 0xA2, motion.pattern = 0x92, motion.speed = 0x20;
    motion.a = 1, motion.angle1 = -5, motion.distance = 7, motion.d = 1, motion.e = -9;
    const auto first = motionRecord(motion, MotionForm::First);
    EXPECT_EQ(first.kind, 1);
    EXPECT_EQ(first.speed, 0x20);
    EXPECT_EQ(first.angle1, -5);
    EXPECT_EQ(first.further[0], 0);
    const auto second = motionRecord(motion, MotionForm::Second);
    EXPECT_EQ(second.kind, 16);
    EXPECT_EQ(second.speed, 0xFF);
    EXPECT_EQ(second.d, 1);
    EXPECT_EQ(second.further[0], -9);

    const auto played = playMotionRecord(0x08038120, true, true, 9);
    EXPECT_EQ(std::vector<int>({played.type, played.subtype, played.pattern, played.speed}),
              std::vector<int>({0x08, 0x03, 0x81, 0x20}));
    EXPECT_EQ(played.b21, 2);
    EXPECT_EQ(played.word84, 9u);

    EXPECT_EQ(contentsRecord(kStopSpeaker, true).pattern, 5);
    EXPECT_EQ(contentsRecord(kStopSpeaker, false).pattern, 3);
    EXPECT_EQ(contentsRecord(1234, false).code, 1234u);
}

TEST(Walks, NeedAStopUntilTheEndOfEachIsReported) {
    struct : CCommandSocket::Events {
        void OnCommandSocketLost() override {}
        void OnCommandDropped(uint32_t) override {}
    } events;
    const auto socket = std::make_shared<CCommandSocket>(events);
    const auto send = [&](uint32_t number, uint32_t code, bool reportsStart = false) {
        ROBOT_COMMAND_RECORD record = playMotionRecord(code, false, reportsStart, 0);
        record.number = number;
        socket->Push(record);
        socket->receive(ByteWriter().tag("RDY ").u32(1).data());
    };
    constexpr uint32_t kWalk = 0x08020000, kStop = 0x08038100, kDance = 0x14108900;
    send(1, kDance);
    EXPECT_FALSE(socket->needsStop());
    send(2, kWalk);
    send(3, kWalk); // is refused, and the one before it goes on
    socket->onReported(3);
    EXPECT_TRUE(socket->needsStop());
    socket->onReported(2);
    EXPECT_FALSE(socket->needsStop());

    send(4, kWalk, true);
    socket->onReported(4);
    EXPECT_TRUE(socket->needsStop()) << "it has only begun";
    socket->onReported(4);
    EXPECT_FALSE(socket->needsStop());

    send(5, kWalk); // its end is never told
    send(6, kDance);
    send(7, kWalk);
    socket->onFunctionDone(6);
    EXPECT_TRUE(socket->needsStop());
    socket->onReported(7);
    EXPECT_FALSE(socket->needsStop());
    send(8, kWalk);
    send(9, kStop);
    EXPECT_FALSE(socket->needsStop());
}

TEST(ControlPolicy, LetsNobodyMoveARobotThatMovesByItself) {
    const auto command = [](int id, int p1) { return ShortRequest{0, {id, 0, p1}}; };
    ClientRecord record = firstClientRecord();
    const auto allowed = [&](uint32_t kind, const ShortRequest& request) {
        return isAllowed(record, kind, &request);
    };
    EXPECT_FALSE(allowed(kPlayMotionRequest, {0, {1}}));
    EXPECT_FALSE(allowed(kCommandRequest, command(83, 0)));
    EXPECT_TRUE(allowed(kCommandRequest, command(81, 0)));
    EXPECT_TRUE(allowed(kCommandRequest, command(80, 0xFFFF)));
    EXPECT_FALSE(allowed(kCommandRequest, command(80, 1)));
    EXPECT_EQ(record.remoteChanging, 1);

    record.remote = 1;
    record.remoteChanging = 0;
    EXPECT_TRUE(allowed(kPlayMotionRequest, {0, {1}}));
    record.posture = 7;
    EXPECT_FALSE(allowed(kPlayMotionRequest, {0, {0x314FF}}));
    EXPECT_TRUE(allowed(kCommandRequest, command(80, 1))) << "once";
    EXPECT_FALSE(allowed(kPlayMotionRequest, {0, {1}})) << "until the function has ended";
}

// --- uploads -----------------------------------------------------------------------------------

TEST(Upload, TakesOneFileAfterTheOther) {
    struct : CMMFTPClient::Events {
        void OnUploadGreeting() override {}
        void OnUploadLoggedIn() override {}
        void OnTransferResult(int) override {}
        void OnProgress(int) override {}
        void OnUploadGoodbye() override {}
        void OnUploadLost() override {}
    } events;
    platform::TcpListener robot; // which never answers
    ASSERT_EQ(robot.listen({0x7F000001, 0}), 0);
    auto socket = std::make_unique<platform::TcpSocket>();
    ASSERT_EQ(socket->connect({0x7F000001, robot.port()}), 0);
    const auto upload = std::make_shared<CMMFTPClient>(events, 0);
    upload->attach(std::move(socket));
    const std::string file = platform::dataFolder() + "sound.wav";
    std::ofstream(file) << "sound";
    EXPECT_EQ(upload->Store("FOLDER/a.wav", file), 0);
    EXPECT_EQ(upload->Store("FOLDER/b.wav", file), CMMFTPClient::kBusy);
}

// --- the session -------------------------------------------------------------------------------

namespace {

class Session : public testing::Test, public CSessionSocket::Events {
protected:
    void SetUp() override {
        ASSERT_EQ(listener_.listen({0x7F000001, 0}), 0);
        listener_.onAccepted = [this](std::unique_ptr<platform::TcpSocket> socket) {
            robot_ = std::move(socket);
            robot_->onBytes = [this](Bytes bytes) {
                sent_.insert(sent_.end(), bytes.begin(), bytes.end());
                return bytes.size();
            };
        };
        session_ = std::make_shared<CSessionSocket>(*this, RobotValues());
        ASSERT_EQ(session_->ConnectToRobot({0x7F000001, listener_.port()}), 0);
        ASSERT_TRUE(platform::pumpUntil([this] { return robot_ && connected_; }, 5000));
    }

    /// What the server sends in answer, once `size` bytes have come.
    ByteReader answer(size_t size) {
        EXPECT_TRUE(platform::pumpUntil([&] { return sent_.size() >= size; }, 5000));
        EXPECT_EQ(sent_.size(), size);
        last_ = std::exchange(sent_, {});
        return ByteReader(last_);
    }

    void OnConnected(int error) override { connected_ = error == 0; }
    void OnOwnerInfoRequest(int error) override { errors_.push_back(error); }
    void OnLoginResult(int code) override { logins_.push_back(code); }
    void OnServiceStatus(int error, int serviceClass) override { status_.push_back(serviceClass); }
    void OnServiceOpenResult(int, int) override {}
    void OnKeepAlive(uint32_t) override {}
    void OnProductInfo(const uint8_t*, const uint8_t*) override {}
    void OnSessionLost() override {}

    platform::TcpListener listener_;
    std::unique_ptr<platform::TcpSocket> robot_;
    std::shared_ptr<CSessionSocket> session_;
    std::vector<uint8_t> sent_, last_;
    std::vector<int> errors_, logins_, status_;
    bool connected_ = false;
};

ByteWriter challenge(uint16_t refuse, uint16_t identity, uint16_t offset, uint16_t length) {
    ByteWriter out;
    out.tag("ATCH").u32(60).u32(77).u16(refuse).u16(identity).u16(offset).u16(length);
    return out.field("owner", 8).field("challenge", 40);
}

} // namespace

TEST_F(Session, AnswersAChallengeOnlyForTheOwnerItKnows) {
    const struct {
        bool ownerSent;
        uint16_t refuse, identity;
        uint32_t result;
    } cases[] = {
        {false, 0, 1, 1}, {false, 0, 0, 0}, {true, 0, 1, 0}, {true, 1, 1, 1}, {true, 0, 2, 1}};
    for (const auto& c : cases) {
        if (c.ownerSent) {
            session_->SendOwnerInfo("owner", "password");
            answer(16);
        }
        session_->receive(challenge(c.refuse, c.identity, 0, 48).data());
        ByteReader in = answer(32);
        in.bytes(8);
        EXPECT_EQ(in.u32(), 77u);
        EXPECT_EQ(in.u32(), c.result);
        const Bytes digest = in.bytes(16);
        EXPECT_EQ(std::ranges::count(digest, 0) == 16, c.result == 1);
    }
}

TEST_F(Session, RefusesFramesThatLie) {
    session_->SendOwnerInfo("owner", "password");      // from now on a failed login ends it
    session_->receive(challenge(0, 0, 20, 48).data()); // ends behind the frame
    EXPECT_EQ(logins_, std::vector<int>({kBadFrame}));
    for (const char* tag : {"SVRR", "SVST", "PINF"}) {
        ByteWriter frame;
        frame.bytes({reinterpret_cast<const uint8_t*>(tag), 4}).u32(0x09249250).u32(0);
        EXPECT_EQ(session_->receive(frame.data()), frame.data().size());
    }
    EXPECT_EQ(logins_.size(), 4u);
    EXPECT_EQ(session_->receive(ByteWriter().tag("ATRS").data()), 0u) << "half a header waits";
}

TEST_F(Session, NamesTheReasonOfARefusedLogin) {
    for (uint32_t code = 0; code <= 5; ++code)
        session_->receive(ByteWriter().tag("ATRS").u32(code).data());
    EXPECT_EQ(logins_, std::vector<int>({0, kLoginRefused, kWrongAddress, kWrongLogin, kUnknownUser,
                                         kLoginRefused}));
}

TEST_F(Session, AsksForManyServicesInBatches) {
    SERVICE_QUERY_RECORD records[20];
    for (uint32_t i = 0; i < 20; ++i)
        records[i].id = {2, 0, i, 0};
    session_->ListServices(records, 20);
    EXPECT_EQ(answer(8 + 16 * 16).value<SESSION_FRAME_HEADER>().count, 16u);

    const auto reply = [&](uint32_t sub) {
        session_->receive(
            ByteWriter().tag("SVST").u32(1).u32(0).put(SERVICE_ID{2, 0, sub, 0}).u32(0).data());
    };
    reply(3);
    EXPECT_EQ(status_, std::vector<int>({kBaseServices}));
    EXPECT_EQ(records[3].status, 0u);
    reply(3); // nothing waits for it any more
    EXPECT_EQ(status_.size(), 1u);
    EXPECT_EQ(answer(8 + 4 * 16).value<SESSION_FRAME_HEADER>().count, 4u);
}
