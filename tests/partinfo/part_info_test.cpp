#include "partinfo/part_info.h"

#include <gtest/gtest.h>

#include <cstring>
#include <set>
#include <string>
#include <vector>

#include "partinfo/part_table.h"

TEST(PartInfo, SensorMapLeadsJointsToTheirSlotsAndTheRestBehindThem) {
    const CPartInfo info(1);
    std::vector<int> joints(info.GetJointArray(nullptr)), map(info.GetSensorArray(nullptr));
    info.GetJointArray(joints.data());
    info.GetSensorArray(map.data());

    ASSERT_EQ(joints.size(), 19u);
    EXPECT_EQ(std::set(joints.begin(), joints.end()).size(), joints.size());
    EXPECT_EQ(std::set(map.begin(), map.end()).size(), map.size()) << "two sensors, one slot";
    std::set<int> measured;
    for (int slot : map)
        if (slot < 19)
            measured.insert(slot);
    EXPECT_EQ(measured.size(), joints.size()) << "every joint is measured";
    for (int acceleration : {0, 1, 2})
        EXPECT_GE(map[acceleration], 19);
}

TEST(PartInfo, EverySensorHasALocatorOfItsOwn) {
    const CPartInfo info(1);
    std::vector<int> ids(info.GetSensorIDs(nullptr));
    info.GetSensorIDs(ids.data());
    std::set<std::string> seen;
    for (int id : ids) {
        char text[partinfo::kLocatorSize];
        ASSERT_TRUE(info.GetPrimitiveLocator(id, text));
        EXPECT_TRUE(seen.insert(text).second) << text;
    }
    char text[partinfo::kLocatorSize] = "left over";
    EXPECT_FALSE(info.GetPrimitiveLocator(int(ids.size()), text));
    EXPECT_STREQ(text, "");
}

TEST(PartInfo, KnowsTheDesignByItsStructureOnly) {
    std::vector<int> words(partinfo::structure().begin(), partinfo::structure().end());
    EXPECT_EQ(CPartInfo::GetRobotDesign(words.data(), int(words.size())), 1);
    EXPECT_EQ(CPartInfo::GetRobotDesign(words.data(), int(words.size()) - 3), 0);
    ++words.back();
    EXPECT_EQ(CPartInfo::GetRobotDesign(words.data(), int(words.size())), 0);
    EXPECT_EQ(CPartInfo(0).GetSensorIDs(nullptr), 0);
}
