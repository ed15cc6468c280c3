#include "linkclient/motions.h"

#include <gtest/gtest.h>

using namespace motions;

TEST(Motions, WalksTakeAngleOrDistance) {
    constexpr int32_t kEndless = 1'000'000'000;
    const struct {
        int pattern, angle, distance;
        int32_t angle1, length, d, e;
        Form form;
    } cases[] = {
        {7, 30, 0, -523598, 0, 0, 0, Form::First},
        {0, 0, 20, 0, 200'000, 0, 0, Form::First},
        {44, 10, 5, -174532, kEndless, 1, -349064, Form::First},
        {43, 0, 0, 436332, kEndless, 1, 0, Form::First},
        {27, 0, 0, 0, kEndless, 0, 0, Form::Second},
        {67, 0, 0, 785398, kEndless, 1, 0, Form::Second},
        {10, 0, 0, 0, 0, 0, 0, Form::First},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.pattern);
        const auto movement = walk(c.pattern, c.angle, c.distance);
        ASSERT_TRUE(movement);
        EXPECT_EQ(movement->record.angle1, c.angle1);
        EXPECT_EQ(movement->record.distance, c.length);
        EXPECT_EQ(movement->record.d, c.d);
        EXPECT_EQ(movement->record.e, c.e);
        EXPECT_EQ(movement->form, c.form);
    }
    EXPECT_FALSE(walk(69, 0, 0));
    EXPECT_FALSE(walk(-1, 0, 0));
}

TEST(Motions, CodesAndHeadAngles) {
    EXPECT_EQ(approach(27)->code, 0x18023000u);
    EXPECT_EQ(approach(27)->secondForm, 1);
    EXPECT_EQ(approach(10)->code, 0x08038100u);
    const MotionRecord turned = head(-90, 10, 3);
    EXPECT_EQ(turned.angle1, -1570796);
    EXPECT_EQ(turned.angle2, 174532);
    EXPECT_EQ(turned.speed, 0x40);
    EXPECT_EQ(turned.pattern, 5);
    EXPECT_EQ(posture(12).code, 12u);
    EXPECT_TRUE(posture(5).thenSettles);
    EXPECT_EQ(kick(2)->record.angle1, 785393);
    EXPECT_FALSE(kick(4));
}
