#pragma once
// The numbers that the walks, kicks and head moves of `KOVA_INTERFACE` take.

/// The robot has `kCount` patterns of walking; these are the ones that we ask for.
namespace gait {

constexpr int kCount = 69;
constexpr int kPlain = 0, kStop = 10;

constexpr int kForwardSlow = 36, kForward = 39, kForwardFast = 2;
constexpr int kBack = 40;
// On the spot.
constexpr int kTurnLeftSlow = 37, kTurnLeft = 41, kTurnLeftFast = 5;
constexpr int kTurnRightSlow = 38, kTurnRight = 42, kTurnRightFast = 8;
// By the angle that goes with the request.
constexpr int kCurveLeftSlow = 63, kCurveLeft = 43, kCurveLeftFast = 53;
constexpr int kCurveRightSlow = 64, kCurveRight = 44, kCurveRightFast = 54;

} // namespace gait

constexpr int kGentleCurve = 20, kSharpCurve = 40; ///< degrees

constexpr int kKickKinds = 4, kKickLeft = 3, kKickRight = 1;
constexpr int kPlainHeader = 0; ///< the only kind

/// From 0, the slowest.
constexpr int kHeadSpeeds = 4, kHeadSpeed = 2;
