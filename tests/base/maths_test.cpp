#include "base/maths.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Maths, LeastCommonMultipleOfSampleRates) {
    EXPECT_EQ(LeastCommonMultiple(44100, 48000), 7'056'000);
    EXPECT_EQ(LeastCommonMultiple(2'000'000'011, 2'000'000'010), 2'000'000'011ll * 2'000'000'010);
}

TEST(Spline, PassesThroughItsPointsWithoutAKink) {
    const double values[] = {0, 1, -1, 2, 0};
    SPLINE curve;
    curve.SetPointCount(5);
    for (int i = 0; i < 5; ++i)
        curve.SetPoint(i, values[i], 3, i == 2 ? SPLINE::kFixed : SPLINE::kFree);
    constexpr double h = 1e-4;
    for (int i = 1; i < 4; ++i) {
        EXPECT_NEAR(curve.Evaluate(i - 1, 1), values[i], 1e-12);
        EXPECT_NEAR(curve.Evaluate(i, 0), values[i], 1e-12);
        const double before = (values[i] - curve.Evaluate(i - 1, 1 - h)) / h;
        const double behind = (curve.Evaluate(i, h) - values[i]) / h;
        EXPECT_NEAR(before, behind, 0.01);
        if (i == 2)
            EXPECT_NEAR(behind, 3, 0.01) << "the given slope";
        else // the curvature goes on too where the slope is free
            EXPECT_NEAR(curve.Evaluate(i - 1, 1 - 2 * h) - 2 * curve.Evaluate(i - 1, 1 - h) +
                            values[i],
                        curve.Evaluate(i, 2 * h) - 2 * curve.Evaluate(i, h) + values[i], 1e-10);
    }
    // Free ends are straight.
    EXPECT_NEAR(curve.Evaluate(0, 2 * h) - 2 * curve.Evaluate(0, h), 0, 1e-10);

    curve.SetPointCount(3);
    for (int i = 0; i < 3; ++i)
        curve.SetPoint(i, 2 * i, 0, SPLINE::kFree);
    EXPECT_NEAR(curve.Evaluate(1, 0.3), 2.6, 1e-12) << "a line stays a line";
}

TEST(ValueMap, ZoomKeepsTheValueUnderThePointer) {
    VALUE_MAP map;
    EXPECT_TRUE(map.SetOrigin({100, -1}));
    EXPECT_FALSE(map.SetOrigin({100, -1}));
    EXPECT_TRUE(map.SetScale({0.5, 10}));
    EXPECT_EQ(map.ValueToPixelX(107), 3);
    EXPECT_EQ(map.ValueToPixelX(97), -1);
    EXPECT_EQ(map.PixelToValueX(3), 106);

    const POINT pointer{40, 7};
    const VALUE_MAP::Pair value = map.PixelToValue(pointer);
    VALUE_MAP::Pair origin, scale;
    map.ComputeZoomAbout({2, 20}, pointer, &origin, &scale);
    map.SetOrigin(origin);
    map.SetScale(scale);
    EXPECT_EQ(map.PixelToValue(pointer), value);
    EXPECT_EQ(map.GetScale()[0], 2);
}

TEST(Matrix3d, TurnsAboutTheVerticalAxis) {
    MATRIX3D matrix;
    matrix.SetRotationY(std::acos(-1) / 2);
    const MATRIX3D::Vector turned = matrix.Transform({1, 5, 2});
    EXPECT_NEAR(turned[0], -2, 1e-12);
    EXPECT_NEAR(turned[1], 5, 1e-12);
    EXPECT_NEAR(turned[2], 1, 1e-12);
}
