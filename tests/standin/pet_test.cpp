#include "standin/pet.h"

#include <gmock/gmock.h>

#include <sstream>

#include "audio/pcm/wave_header.h"
#include "platform/files/paths.h"
#include "standin/orders.h"

using namespace standin;
using testing::Contains;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

/// Without a thread, and as fast as it goes.
void live(Pet& pet, int minutes) {
    constexpr double kStep = 0.1;
    for (int step = 0; step < minutes * 60 / kStep; ++step) {
        pet.room.step(kStep);
        pet.body.step(kStep);
        pet.mind.step(kStep);
        ASSERT_TRUE(isFree(pet.body.place(), 120)) << "it stands in the furniture";
    }
}

std::vector<std::string> lifeOf(uint32_t seed, int minutes) {
    Options options;
    options.lives = true;
    options.seed = seed;
    Pet pet(options);
    live(pet, minutes);
    return pet.seen.log;
}

} // namespace

TEST(Life, ItPlaysRestsChargesAndGoesOn) {
    const auto log = lifeOf(1, 120);
    for (const char* line : {"activity look", "activity walk", "activity ball", "holding on",
                             "activity rest", "mood tired", "posture station", "battery 100"})
        EXPECT_THAT(log, Contains(line));
    const auto full = std::ranges::find(log, "battery 100");
    EXPECT_THAT(std::vector(full, log.end()), Contains("activity walk"));
    EXPECT_THAT(log, testing::Not(Contains("battery 15")));

    EXPECT_EQ(lifeOf(2, 5), lifeOf(2, 5));
    EXPECT_NE(lifeOf(2, 5), lifeOf(3, 5));
}

TEST(Life, WithoutTheOptionNothingHappens) {
    Pet pet({});
    pet.mind.setBattery(5);
    live(pet, 10);
    EXPECT_THAT(pet.seen.log, testing::ElementsAre("battery 5"));
    EXPECT_EQ(pet.body.place(), Place{});
}

TEST(Postures, RestOnAllFourCornersAndLookAhead) {
    using namespace partinfo;
    for (const auto& [name, pitch] :
         {std::pair{"stand", 0}, {"sit", 46}, {"lie", 0}, {"crouch", 0}}) {
        const Pose pose = namedPose(name);
        EXPECT_NEAR(pose.pitch, pitch, 2) << name;
        EXPECT_NEAR(pose.pitch + pose.joints[kNeckTilt] + pose.joints[kHeadTilt], 0, 2) << name;
        for (int leg = 0; leg < kLegs; ++leg) {
            const Offset paw = placeOf(pose, legSlot(leg, kKnee), {0, 0, -shinLength(leg)});
            EXPECT_NEAR(paw.up + bodyHeight(pose), kPawRadius, 6) << name << ", leg " << leg;
        }
    }
}

TEST(Orders, AWrongOneGetsOneLineAndChangesNothing) {
    Robot robot;
    for (const char* line : {"battery", "battery 101", "battery 3x", "pat nose", "hear",
                             "put 2300 -900", "fault page /x", "today 20260230", "report"})
        EXPECT_THAT(obey(robot, line), StartsWith(std::string(line).substr(0, 3))) << line;
    EXPECT_THAT(obey(robot, "sing"), HasSubstr("help"));
    EXPECT_THAT(robot.seen().log, testing::Each(StartsWith("wrong order")));
    EXPECT_THAT(obey(robot, "help"), HasSubstr("news (565)"));
    EXPECT_EQ(obey(robot, "put 100 -200 90"), "");
    EXPECT_THAT(obey(robot, "state"), HasSubstr("x=100 y=-200 heading=90"));
}

TEST(Speaker, ItsFileIsWholeAfterEveryBlock) {
    const std::string path = platform::dataFolder() + "said.wav";
    SpeakerFile file(path);
    const auto contents = [&] {
        return (std::stringstream() << std::ifstream(path).rdbuf()).str();
    };
    file.add({8000, 8, 1}, std::vector<uint8_t>{0, 1});
    file.add({8000, 8, 1}, std::vector<uint8_t>{0xFF});
    EXPECT_EQ(contents(), std::string(WaveHeader(8000, 8, 1, 3).bytes()) + "\x80\x81\x7F");
    file.add({16000, 16, 1}, std::vector<uint8_t>{1, 2});
    EXPECT_EQ(contents(), std::string(WaveHeader(16000, 16, 1, 2).bytes()) + "\x01\x02");
}
