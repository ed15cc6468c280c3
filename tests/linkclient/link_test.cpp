// The whole link: this program and others as clients, a real server, and the stand-in robot.

#include <signal.h>

#include <cmath>
#include <filesystem>
#include <fstream>

#include "audio/pcm/wave_header.h"
#include "control/movements.h"
#include "platform/core/clock.h"
#include "platform/media/jpeg.h"
#include "platform/net/socket.h"
#include "tests/linkclient/link_fixture.h"

struct LumexAccess {
    static int limit(CLUMEX& lumex, int low, int high) { return lumex.SetLimitMwcID(low, high); }
    static int request(CLUMEX& lumex, RequestKind kind, const std::string& text) {
        return lumex.window_->request(kind, text);
    }
};

namespace {

std::string writeSound(int rate, int bits, int channels, size_t bytes) {
    const std::string path = platform::dataFolder() + "sound.wav";
    ByteWriter out;
    out.put(WaveHeader(rate, bits, channels, uint32_t(bytes)));
    for (size_t i = 0; i < bytes; ++i)
        out.put(uint8_t(i));
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(out.data().data()), ptrdiff_t(out.data().size()));
    return path;
}

} // namespace

TEST_F(Link, DrivesTheRobot) {
    open();
    EXPECT_TRUE(link->IsConnect());
    EXPECT_EQ(link->GetPosture(), 1);
    MACAddressInfo mac{};
    link->GetRemoteMACAddress(&mac);
    EXPECT_STREQ(mac.text, "02:4B:4F:56:41:01");

    EXPECT_EQ(link->PlayMotion(0x0B0100FF, 0, 0, 0, 0), -37) << "it still moves by itself";
    ASSERT_TRUE(link->ExternalControl(1));
    EXPECT_TRUE(link->IsRemote());

    const int walk = link->DoWalking(gait::kPlain, 0, 10, 0);
    ASSERT_GE(walk, 0);
    EXPECT_TRUE(observer.waitForReport(kOperation, 4));
    EXPECT_TRUE(observer.has(kLinkSemantics, kCommand, 1));
    EXPECT_EQ(link->SetPosture(1, 1), 0);
    EXPECT_EQ(link->GetPosture(), 2);

    link->SetLock(1);
    EXPECT_EQ(link->DoKick(0, 1), kLumexLocked);
    link->SetLock(0);
    EXPECT_TRUE(link->SetRobotObjectMode(E_ROBOTOBJECT(5), E_ROBOTOBJECTMODE(0), 1));
    EXPECT_EQ(link->GetRobotObjectMode(E_ROBOTOBJECT(5)), 0);
    EXPECT_TRUE(link->InternalControl(1));
    EXPECT_FALSE(link->IsRemote());

    EXPECT_EQ(link->PlayContents(0, 0), kLumexRefusedContents);
    EXPECT_EQ(LumexAccess::limit(*link, 10, 20), 2);
    EXPECT_EQ(link->PlayContents(20, 0), kLumexRefusedContents);
    EXPECT_GE(link->PlayContents(21, 0), 0);

    EXPECT_EQ(link->Disconnect(), 0);
    EXPECT_TRUE(observer.waitFor(kLinkDisconnect));
    EXPECT_FALSE(link->IsConnect());
}

TEST_F(Link, AnswersWhoAsksInsideANotice) {
    constexpr int kTooDeep = -38;
    open();
    std::vector<int> answers;
    bool again = false;
    observer.onNotice = [&](uint32_t message, WPARAM wParam, LPARAM) {
        if (message != kLinkSemantics || (wParam & 0xFFFF) != kCommand)
            return;
        if (again || answers.empty()) {
            const size_t own = answers.size();
            answers.push_back(1);
            answers[own] = link->SendCmd(9, 1); // its own end is told inside
        }
    };
    EXPECT_GE(link->SendCmd(9, 0), 0);
    EXPECT_TRUE(platform::pumpUntil([&] { return !answers.empty(); }, 5000));
    EXPECT_EQ(answers, std::vector<int>({0}));

    again = true; // asks inside every answer
    EXPECT_GE(link->SendCmd(9, 0), 0);
    EXPECT_TRUE(
        platform::pumpUntil([&] { return std::ranges::count(answers, kTooDeep) > 0; }, 5000));
    again = false;
    EXPECT_EQ(link->SendCmd(9, 1), 0);
}

TEST_F(Link, TurnsTheBodyAndGoesOnByItself) {
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    ASSERT_GE(link->TurnBody(30, 0), 0);
    EXPECT_TRUE(observer.waitForReport(kOperation, 8)) << "the motion that follows a turn";
    EXPECT_FALSE(observer.has(kLinkSemantics, kOperation, 1));
    EXPECT_EQ(robot.seen().commands.back().pattern, 0x81);
    EXPECT_EQ(link->Disconnect(), 0);
    EXPECT_TRUE(until([&] { return !robot.seen().connected; }));
    EXPECT_EQ(stops(), 0) << "it has turned, and does something else now";
}

TEST_F(Link, SeesAndRemembersPatterns) {
    open();
    startCamera();
    std::vector<unsigned char> picture(size_t(observer.last(kLinkImageUpdate).lParam));
    ASSERT_EQ(link->ImageGetData(picture.data(), int(picture.size())), 0);
    std::vector<uint8_t> pixels(412 * 318 * 3);
    EXPECT_TRUE(platform::decodeJpeg(picture, pixels));

    int32_t stamp;
    int value, count, size;
    ASSERT_EQ(link->ImageGetInfo(&stamp, &value, &count, &size), 0);
    EXPECT_GE(count, 4);
    BlockInfo info;
    std::vector<unsigned char> list(412);
    EXPECT_EQ(link->ImageGetRecogData(&info, list.data(), size), 0);
    EXPECT_EQ(info.width, 26);

    char path[256];
    EXPECT_FALSE(link->VPRGetImage(5, 258, path));
    ASSERT_TRUE(link->ExternalControl(1));
    ASSERT_TRUE(link->VPRTrainModel(5, 258, EVPRPOLICY(0)));
    ASSERT_TRUE(link->VPRGetImage(5, 258, path));
    EXPECT_TRUE(std::string(path).ends_with("VPR_024B4F564101/_05_0102.bmp"));
    EXPECT_EQ(std::filesystem::file_size(path), 54u + 1236 * 318);
    EXPECT_TRUE(link->VPRRemoveModel(5, 258));
    EXPECT_FALSE(std::filesystem::exists(path));

    EXPECT_EQ(link->ImagePause(), 0);
    platform::pumpWaiting();
    EXPECT_FALSE(observer.waitFor(kLinkImageUpdate, 200));
    EXPECT_EQ(link->ImageResume(), 0);
    EXPECT_TRUE(observer.waitFor(kLinkImageUpdate));
}

TEST_F(Link, HearsAndSpeaks) {
    constexpr int kLongerThanItWarmsUpMs = 1300;
    open();
    ASSERT_EQ(link->AudioGetOpen(3), 0);
    ASSERT_EQ(link->RequestNetService(3), 1);
    ASSERT_EQ(link->AudioClose(), 0);
    EXPECT_FALSE(observer.waitForReport(kService, 512, kLongerThanItWarmsUpMs));

    ASSERT_EQ(link->AudioGetOpen(3), 0);
    ASSERT_EQ(link->RequestNetService(3), 1);
    robot.report(2052, {0, 50, 0, 0}); // something else is told while the microphone warms up
    ASSERT_TRUE(observer.waitForReport(kService, 512));
    int version[4];
    link->GetProtocolVersion(3, version);
    EXPECT_EQ(std::vector(version, version + 4), std::vector({4, 0, 1, 0}));
    ASSERT_EQ(link->SendCmd(66, 1, 3), 0);
    ASSERT_EQ(link->SendCmd(64, 1), 0);
    ASSERT_TRUE(observer.waitFor(kLinkAudioUpdate));
    const int length = int(observer.last(kLinkAudioUpdate).lParam);
    EXPECT_EQ(length, 10'240); // ten times 32 ms
    std::vector<unsigned char> sound(static_cast<size_t>(length));
    EXPECT_EQ(link->AudioGetData(sound.data(), length), 0);
    EXPECT_NE(std::ranges::count(sound, 0), length);

    ASSERT_EQ(link->AudioSendOpen(3), 0);
    ASSERT_EQ(link->RequestNetService(4), 1);
    ASSERT_TRUE(observer.waitForReport(kService, 1536));
    EXPECT_EQ(link->AudioSendWAVFile(writeSound(16000, 16, 2, 3200).c_str()), kLumexSoundFile);
    const std::string file = writeSound(16000, 16, 1, 3200);
    ASSERT_EQ(link->AudioSendWAVFile(file.c_str()), 0);
    EXPECT_EQ(link->AudioSendWAVFile(file.c_str()), kLumexAudioAlready);
    ASSERT_TRUE(
        platform::pumpUntil([&] { return link->GetStateNetAudio() == kAudioStopped; }, 5000));
    const auto seen = robot.seen();
    EXPECT_EQ(seen.soundPackets, std::vector<size_t>({1024, 1024, 1024, 128}));
    EXPECT_EQ(seen.sound[3199], uint8_t(3199));

    // The server can do the same by itself, here with signed samples.
    const std::string narrow = writeSound(8000, 8, 1, 1030);
    ASSERT_EQ(LumexAccess::request(*link, kServerSoundRequest, narrow), 0);
    ASSERT_TRUE(
        platform::pumpUntil([&] { return robot.seen().sound.size() == 3200 + 1030; }, 5000));
    EXPECT_EQ(robot.seen().sound[3200], 0x80);
    EXPECT_EQ(LumexAccess::request(*link, kServerSoundRequest, "none"), -1);
}

TEST_F(Link, AsksAgainForAServiceWhenTheRobotDoesNotAnswer) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    open();
    ASSERT_EQ(link->AudioGetOpen(3), 0);
    standin::Script script;
    script.pacing.mute = true;
    robot.setScript(script);
    ASSERT_EQ(link->RequestNetService(3), 1);
    EXPECT_EQ(link->RequestNetService(3), 0) << "it is asked already";
    clock.advance(49'000);
    platform::pumpWaiting();
    EXPECT_FALSE(observer.has(kLinkSemantics, kServiceRefused, 17));
    clock.advance(1'000);
    EXPECT_TRUE(observer.waitForReport(kServiceRefused, 17));
    EXPECT_EQ(link->RequestNetService(3), 1);
    platform::setClock(nullptr);
}

TEST_F(Link, StreamsSensorsAndUploadsFiles) {
    open();
    ASSERT_EQ(link->RequestNetService(1), 1);
    ASSERT_TRUE(observer.waitForReport(kService, 1280));
    ASSERT_EQ(link->SensorTransferStart(), 0);
    EXPECT_EQ(link->SensorTransferStop(), 0);
    const auto isQuiet = [&] { return !observer.waitFor(kLinkSensorData, 300); };
    EXPECT_TRUE(platform::pumpUntil(isQuiet, 3000)) << "stopped before it had begun";
    ASSERT_EQ(link->SensorTransferStart(), 0);
    robot.touch(6, true);
    int touched = 0;
    observer.onNotice = [&](uint32_t message, WPARAM wParam, LPARAM lParam) {
        if (message != kLinkSensorData)
            return;
        const auto* records = reinterpret_cast<const SensorRec*>(lParam);
        for (size_t i = 0; i < (wParam & 0xFFFF); ++i)
            if (records[i].kind == 6)
                touched += int(records[i].value);
    };
    EXPECT_TRUE(platform::pumpUntil([&] { return touched > 0; }, 5000));
    EXPECT_EQ(link->SensorTransferStop(), 0);

    const std::string file = writeSound(8000, 8, 1, 100'000);
    EXPECT_EQ(link->FTPMMSendWAVFile(file.c_str()), -20) << "not asked for yet";
    ASSERT_EQ(link->RequestNetService(0), 1);
    ASSERT_TRUE(observer.waitForReport(kService, 1024));
    ASSERT_TRUE(platform::pumpUntil([&] { return link->FTPMMSendWAVFile("none") == -1; }, 5000));
    for (const char* folder : {"VT_NETARPLAY", "VT_NETLED"}) {
        observer.notices.clear();
        const bool first = std::string(folder) == "VT_NETARPLAY";
        ASSERT_EQ(
            first ? link->FTPMMSendWAVFile(file.c_str()) : link->FTPMMSendLEDFile(file.c_str()), 0);
        ASSERT_TRUE(observer.waitForReport(kUploaded, 6));
        EXPECT_GT(observer.count(kLinkUploading), 0);
        const auto stored = robot.seen().files.at(std::string(folder) + "/sound.wav");
        EXPECT_EQ(stored.size(), std::filesystem::file_size(file));
    }
}

TEST_F(Link, IsSharedByPrograms) {
    open();
    startCamera();
    auto visitor = startPeer("visit");
    EXPECT_TRUE(waitForClients(2));
    // Serves what the server tells this program too, else the visitor sees no picture.
    ASSERT_TRUE(platform::pumpUntil([&] { return visitor.exitCode() >= 0; }, 20'000));
    EXPECT_EQ(visitor.exitCode(), 0);
    EXPECT_TRUE(waitForClients(1));
    EXPECT_TRUE(observer.waitFor(kLinkImageUpdate)) << "the other one has left, not we";
    EXPECT_EQ(robot.seen().logins, 1);

    auto locker = startPeer("stay");
    ASSERT_TRUE(platform::pumpUntil([&] { return link->IsLock() != 0; }, 10'000));
    locker.kill();
    EXPECT_TRUE(waitForClients(1));
    EXPECT_TRUE(platform::pumpUntil([&] { return link->IsLock() == 0; }, 5000));
}

TEST_F(Link, StopsTheWalkOfAProgramThatDies) {
    open();
    EXPECT_NE(getsid(int(server)), getsid(0)) << "Ctrl+C for this program is not for the server";
    ASSERT_TRUE(link->ExternalControl(1));
    for (const int round : {1, 2}) {
        auto walker = startPeer("walk");
        ASSERT_TRUE(until([&] { return robot.seen().walking && !link->IsLock(); }));
        if (round == 2) { // it is the last one, with which the connection ends
            link.reset();
            ASSERT_TRUE(until([&] { return block().slots[0].windowCount == 1; }));
        }
        walker.kill();
        EXPECT_TRUE(until([&] { return stops() == round; }));
    }
}

TEST_F(Link, LetsOnlyAStopPassTheLockOfAnother) {
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    auto locker = startPeer("stay");
    ASSERT_TRUE(until([&] { return link->IsLock(); }));
    EXPECT_EQ(link->DoWalking(gait::kPlain, 0, 0, 0), kLumexLocked);
    EXPECT_EQ(link->TurnBody(30, 0), kLumexLocked);
    EXPECT_EQ(link->ChangeHeadAngle(0, 0, 1, 0), kLumexLocked);
    EXPECT_EQ(link->SetPosture(1, 0), kLumexLocked);
    EXPECT_EQ(link->DoWalking(gait::kStop, 0, 0, 1), 0);
    EXPECT_TRUE(link->IsLock());
    locker.kill();
}

TEST_F(Link, StopsAWalkThatBeganDuringAFunction) {
    constexpr int kSecondFormWalk = gait::kForward;
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    ASSERT_GE(link->DoRobotFunction(E_ROBOTFUNCTION(0), 0), 0);
    ASSERT_GE(link->DoWalking(kSecondFormWalk, 0, 0, 0), 0);
    EXPECT_GE(link->DoWalking(gait::kStop, 0, 0, 0), 0);
}

TEST_F(Link, MovesAndStopsFromInsideItsOwnLock) {
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    int pattern = -1, inner = -1;
    observer.onNotice = [&](uint32_t message, WPARAM, LPARAM isLocked) {
        if (message == kLinkServerLock && isLocked && pattern >= 0)
            inner = link->DoWalking(std::exchange(pattern, -1), 0, 0, 0);
    };
    pattern = 0;
    EXPECT_GE(link->ChangeHeadAngle(10, 0, 1, 0), 0);
    EXPECT_GE(inner, 0);
    pattern = gait::kStop;
    EXPECT_EQ(link->DoWalking(1, 0, 0, 0), kLumexOvertaken);
    EXPECT_TRUE(until([&] { return stops() == 1; }));
    EXPECT_FALSE(link->IsLock());
}

TEST_F(Link, StopsTheWalkOfAProgramThatWaitsInVain) {
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    ASSERT_GE(link->DoWalking(gait::kPlain, 0, 0, 0), 0);
    ASSERT_TRUE(until([&] { return robot.seen().walking; }));
    standin::Script script;
    script.completes = false;
    robot.setScript(script);
    const std::jthread watcher([&] { // this thread waits meanwhile
        EXPECT_TRUE(robot.waitFor([](const auto& seen) { return !seen.walking; }, 20'000));
        robot.dropConnection();
    });
    EXPECT_FALSE(link->RequestVolume());
}

TEST_F(Link, AnswersAtOnceWhenTheRobotReportsNoMore) {
    constexpr int kNoAnswer = -30, kUnset = 1;
    open();
    ASSERT_TRUE(link->ExternalControl(1));
    robot.dropMessages();
    standin::Script slow;
    slow.pacing.delay = standin::Milliseconds(500);
    robot.setScript(slow);
    ASSERT_GE(link->DoWalking(gait::kPlain, 0, 0, 0), 0);
    ASSERT_GE(link->DoWalking(gait::kPlain, 0, 0, 0), 0); // waits in the server
    int inside = kUnset;
    observer.onNotice = [&](uint32_t message, WPARAM wParam, LPARAM) {
        if (message == kLinkSemantics && (wParam & 0xFFFF) == kCommand && inside == kUnset)
            inside = link->SendCmd(9, 1);
    };
    ASSERT_GE(link->DoWalking(gait::kStop, 0, 0, 0), 0);
    EXPECT_TRUE(until([&] { return inside != kUnset; }));
    EXPECT_EQ(inside, kNoAnswer);
    EXPECT_EQ(link->SendCmd(9, 1), kNoAnswer);
    EXPECT_TRUE(link->IsConnect());
}

TEST(LinkServer, WritesItsRegistration) {
    for (const char* how : {"-RegServer", "/unregserver"}) {
        platform::Process server;
        ASSERT_TRUE(server.start(platform::shippedFolder() + "LUMEXServer", {how}));
        ASSERT_TRUE(server.waitForEnd(10'000));
        EXPECT_EQ(server.exitCode(), 0) << how;
    }
}

TEST_F(Link, IsLostAndFoundAgain) {
    open();
    robot.dropConnection();
    ASSERT_TRUE(observer.waitFor(kLinkDisconnect));
    EXPECT_FALSE(link->IsConnect());
    connect();
    EXPECT_EQ(link->SendCmd(9, 1), 0);

    kill(int(server), SIGKILL);
    ASSERT_TRUE(observer.waitFor(kLinkDisconnect));
    EXPECT_FALSE(observer.waitFor(kLinkDisconnect, 100)) << "told twice";
    EXPECT_EQ(link->SendCmd(9, 1), kLumexNoServer);
    EXPECT_FALSE(link->ExternalControl(1));
    connect(); // starts another server
    EXPECT_EQ(link->SendCmd(9, 1), 0);
}

TEST_F(Link, StandsAWrongPasswordAndAWrongAddress) {
    link = std::make_unique<CLUMEX>(observer.window);
    EXPECT_EQ(link->SendCmd(9, 1), kLumexNotConnected);
    EXPECT_EQ(link->Connect("255.255.255.2555", "owner", "pass"), -1);
    EXPECT_EQ(link->Connect("../robot", "owner", "pass"), -1);
    ASSERT_GE(link->Connect(address(), "owner", "wrong"), 0);
    EXPECT_TRUE(observer.waitFor(kLinkDisconnect));
    ASSERT_GE(link->Connect("127.0.0.77", "owner", "pass"), 0) << "nobody lives there";
    EXPECT_TRUE(observer.waitFor(kLinkDisconnect));
    connect();
}

TEST_F(Link, HoldsTwoRobotsAtOnce) {
    open();
    standin::Options options;
    options.address.clear();
    standin::Robot other(options);
    ASSERT_TRUE(other.start());
    Observer second;
    CLUMEX link2(second.window);
    // With the login that is stored: nobody is there to be asked.
    link2.SetUserIdPwd("owner", "pass");
    const int slot = link2.Connect(other.address().c_str(), nullptr, nullptr);
    ASSERT_EQ(slot, 1);
    ASSERT_TRUE(second.waitFor(kLinkConnect));
    EXPECT_EQ(link2.SendCmd(9, 1), 0);
    EXPECT_EQ(link->SendCmd(9, 1), 0);
    link2.SetLock(1);
    EXPECT_FALSE(link->IsLock());
    EXPECT_EQ(link2.Disconnect(), 0);
    EXPECT_TRUE(second.waitFor(kLinkDisconnect));
    EXPECT_EQ(link->SendCmd(9, 1), 0) << "the first one stays where it was";
    EXPECT_EQ(observer.count(kLinkDisconnect), 0);
}

TEST_F(Link, AnnouncesWhoJoinsBeforeTheNextMay) {
    open();
    Observer second, third;
    CLUMEX link2(second.window), link3(third.window);
    EXPECT_EQ(link2.Connect(address(), "owner", "pass"), 0);
    EXPECT_EQ(link3.Connect(address(), "owner", "pass"), -23);
    ASSERT_TRUE(second.waitFor(kLinkClientUpdate));
    EXPECT_EQ(second.last(kLinkClientUpdate).low, 1u);
    EXPECT_EQ(link3.Connect(address(), "owner", "pass"), 0);
    EXPECT_EQ(observer.count(kLinkClientUpdate), 0) << "each hears of itself alone";

    const int own = link->SendCmd(9, 0);
    EXPECT_GT(link3.SendCmd(9, 0), own);
    EXPECT_EQ(link->GetLastCmdID(), own);
}

TEST_F(Link, GoesOnWhileARobotIsSilentOrTalksNonsense) {
    open();
    standin::Script script;
    script.completes = false;
    robot.setScript(script);
    const size_t commands = robot.seen().commands.size();
    auto asker = startPeer("ask");
    ASSERT_TRUE(until([&] { return robot.seen().commands.size() > commands; }));
    EXPECT_EQ(link->SetLock(0), 0);
    EXPECT_GE(link->SendCmd(9, 0), 0);
    EXPECT_FALSE(asker.waitForEnd(200)) << "it still waits";

    robot.sendSession({'P', 'I', 'N'}); // half a frame
    EXPECT_FALSE(observer.waitFor(kLinkDisconnect, 200));
    robot.sendSession({'F', 0xFF, 0xFF, 0xFF, 0x7F}); // and one that lies about its length
    EXPECT_TRUE(observer.waitFor(kLinkDisconnect));
    ASSERT_TRUE(asker.waitForEnd(10'000));
    EXPECT_EQ(asker.exitCode(), 0);

    script = {};
    script.pacing.singleBytes = true;
    robot.setScript(script);
    connect();

    script = {};
    script.pacing.mute = true;
    robot.setScript(script);
    robot.setBattery(40);
    robot.setScript({});
    EXPECT_EQ(link->SendCmd(9, 1), 0) << "it has found its voice again";
}

TEST_F(Link, ListensToNoStranger) {
    open();
    startCamera();
    platform::UdpSocket stranger;
    ASSERT_EQ(stranger.open({0x7F000005, 0}), 0);
    std::vector<uint8_t> picture(kImageHeaderSize + 20, 7);
    picture[kImageLengthAt] = picture[kImageLengthAt + 1] = picture[kImageLengthAt + 2] = 0;
    picture[kImageLengthAt + 3] = uint8_t(picture.size());
    picture[kImageFragmentsAt] = 0, picture[kImageFragmentsAt + 1] = 1;
    const auto commands = robot.seen().commands;
    const auto start = std::ranges::find(commands, 0x60002u, &ROBOT_COMMAND_RECORD::code);
    ASSERT_NE(start, commands.end());
    for (int i = 0; i < 100; ++i)
        stranger.send({start->parameters[0], uint16_t(start->parameters[1])}, picture);
    ASSERT_TRUE(observer.waitFor(kLinkImageUpdate));
    for (const auto& notice : observer.notices) {
        if (notice.message == kLinkImageUpdate) {
            EXPECT_GT(notice.lParam, 1000);
        }
    }
}
