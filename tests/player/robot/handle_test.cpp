#include <gmock/gmock.h>

#include "player/robot/ck_kova.h"
#include "tests/player/robot/scripted_robot.h"

using namespace testing;
using namespace KOVACTRLMANAGER1;

namespace {

struct Listener : CK_KOVA {
    void OnKovaEvent(int, int code, int, intptr_t, const int32_t*, const int32_t*) override {
        codes.push_back(code);
        if (const auto action = then)
            action();
    }
    std::vector<int> codes;
    std::function<void()> then;
};

TEST(RobotHandle, AnAnswerGoesToWhoeverAskedAndNewsToAll) {
    ScriptedRobot robot;
    robot.isRemote = true;
    {
        Listener root, asker, last;
        auto leaver = std::make_unique<Listener>();
        root.Register();
        leaver->Attach(root);
        EXPECT_EQ(asker.Attach(*leaver), 2);
        ASSERT_TRUE(asker.PlayMotion(100, 1, 0, 0, 0));
        EXPECT_EQ(robot.lastCode, 2 << 16 | 100);
        EXPECT_TRUE(root.IsOtherMotionPending(100));
        robot.answerLate();

        last.Attach(root);
        leaver->then = [&] { leaver.reset(); };
        robot.raise(kKovaStatus);
        robot.raise(kKovaMotionDone, 1 << 16 | 100); // nobody's any more
        EXPECT_THAT(asker.codes, ElementsAre(100, -1));
        EXPECT_THAT(root.codes, ElementsAre(-1));
        EXPECT_THAT(last.codes, ElementsAre(-1));
        EXPECT_EQ(last.Attach(root), 1);
        EXPECT_EQ(robot.deletions, 0);
    }
    EXPECT_EQ(robot.instances, 1);
    EXPECT_EQ(robot.deletions, 1);
}

TEST(RobotHandle, WithoutAComponentEveryRequestFails) {
    EXPECT_FALSE(LoadKovaControlDll(u"PartInfo.dll")); // it has other exports
    EXPECT_FALSE(kovaControlDll()->IsLoaded());
    SilentKova handle;
    handle.Register();
    std::vector<MarkEntry> marks(3);
    handle.GetRecogBlocks(&marks);
    EXPECT_THAT(marks, IsEmpty());
    EXPECT_FALSE(handle.RemoteStart(100));
}

} // namespace
