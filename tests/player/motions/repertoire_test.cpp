// The shipped tables against a robot, through the control component and the link server.
#include "partinfo/motion_table.h"
#include "platform/core/messages.h"
#include "platform/text/unicode.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"
#include "player/robot/ck_kova.h"
#include "player/robot/dllcontrol.h"
#include "standin/robot.h"
#include "tests/support/second_try.h"

#include <gtest/gtest.h>

#include <optional>
#include <set>

namespace {

/// Those of the groups and those of the grid, each once.
std::map<uint32_t, MOTION_ENTRY> motionsOf(const MOTION_TABLE& table) {
    std::map<uint32_t, MOTION_ENTRY> motions;
    MOTION_ENTRY m;
    for (int slot = 0; table.GetEntry(slot, nullptr, &m.id, &m.mw, &m.inf); ++slot)
        motions[m.id] = m;
    for (int cell = 0; cell < 50 * 50 &&
                       table.PickDance(cell % 50 / 50.f, cell / 50 / 50.f, &m.id, &m.mw, &m.inf);
         ++cell)
        motions[m.id] = m;
    return motions;
}

class Repertoire : public testing::Test, public KOVACTRLMANAGER1::CK_KOVA {
protected:
    void SetUp() override {
        LoadAllMotionTables();
        ASSERT_TRUE(robot.start());
        ASSERT_TRUE(LoadKovaControlDll(PathControlDll()));
        Register();
        Connect(1, platform::toWide(robot.address()).c_str(), u"owner", u"pass", nullptr);
        ASSERT_TRUE(platform::pumpUntil([&] { return events.count(kKovaConnected); }, 20'000));
        RemoteStart(2);
        ASSERT_TRUE(platform::pumpUntil([&] { return events.count(kKovaRemoteGranted); }, 20'000));
    }
    void OnKovaEvent(int event, int, int value, intptr_t, const int32_t*, const int32_t*) override {
        events[event] = value;
    }

    /// Degrees by which any joint was seen to leave its place.
    double play(const MOTION_ENTRY& motion) {
        const partinfo::Pose before = robot.seen().pose;
        double farthest = 0;
        events.clear();
        EXPECT_TRUE(PlayMotion(3, int(motion.id), motion.mw, motion.inf, 0));
        for (int look = 0; look < 10'000 && !events.count(kKovaMotionDone); ++look) {
            platform::pumpUntil([] { return false; }, 2);
            const partinfo::Pose pose = robot.seen().pose, inRange = partinfo::limited(pose);
            for (size_t joint = 0; joint < pose.joints.size(); ++joint) {
                EXPECT_NEAR(pose.joints[joint], inRange.joints[joint], 0.01);
                farthest = std::max(farthest, std::abs(pose.joints[joint] - before.joints[joint]));
            }
        }
        EXPECT_EQ(events[kKovaMotionDone], 1);
        return farthest;
    }

    standin::Robot robot{{.address = "", .pace = 30, .keepsRecord = false}};
    std::map<int, int> events;
};

TEST_F(Repertoire, EveryMotionIsAnsweredMovesTheRobotAndIsLikeNoOtherOfItsTable) {
    std::set<uint32_t> played;
    for (int table = 0; table < kMotionTableCount; ++table) {
        std::set<std::vector<partinfo::KeyPose>> shapes;
        for (const auto& [id, motion] : motionsOf(GetMotionTable(table))) {
            const partinfo::Motion* known = partinfo::findMotion(id);
            ASSERT_TRUE(known) << std::hex << id;
            SCOPED_TRACE(known->title);
            EXPECT_TRUE(shapes.emplace(known->keys.begin(), known->keys.end()).second);
            if (!played.insert(id).second)
                continue;
            bool hasMoved = play(motion) > 2;
            for (int tries = 1; tries < 40 && !hasMoved; ++tries) { // a busy machine may look away
                noteSecondTry("the motion was not seen");
                hasMoved = play(motion) > 2;
            }
            EXPECT_TRUE(hasMoved);
        }
        EXPECT_GE(shapes.size(), 5u);
    }
    Disconnect();
}

} // namespace
