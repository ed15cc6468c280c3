#include "control/machines/motiontrans.h"

#include <iterator>

#include "control/movements.h"

using KOVACORE1::KOVACORE;
using Request = MOTIONBASETRANS1::MOTION_REQUEST;

namespace {

constexpr int kTargets[] = {0, 267, 257, 266, 8193, 5649, 5650, 515};
constexpr int kPostures = 10;

bool isBelow(int value, int count) {
    return value >= 0 && value < count;
}

/// The robot has the two curves of the usual speed and a later pair the other way round.
int robotPattern(int pattern) {
    constexpr int kToOtherPair = 22;
    const auto isCurve = [](int each) {
        return each == gait::kCurveLeft || each == gait::kCurveRight;
    };
    if (isCurve(pattern))
        return pattern + kToOtherPair;
    return isCurve(pattern - kToOtherPair) ? pattern - kToOtherPair : pattern;
}

} // namespace

// --- motions -----------------------------------------------------------------------------------

bool MOTIONTRANS1::MOTIONTRANS::RequestMotion(int id, int code, bool flag1, bool flag2,
                                              int target) {
    if (!isBelow(target, std::size(kTargets)))
        return false;
    const auto send = [=](KOVACORE& core, int* number) {
        return core.PlayMotion(number, code, flag1, flag2, kTargets[target]);
    };
    return add({.id = id, .send = send, .outstanding = flag2 ? 2 : 1, .queues = true});
}

Request MOTIONTRANS1::MOTIONTRANS::stopRequest() const {
    const auto send = [](KOVACORE& core, int* number) {
        return core.PlayMotion(number, 0, false, false, 0);
    };
    return {.send = send, .queues = true};
}

// --- head --------------------------------------------------------------------------------------

bool NECKTRANS1::NECKTRANS::RequestHead(int id, int pan, int tilt, int speed) {
    return isBelow(speed, kHeadSpeeds) &&
           add({id, [=](KOVACORE& core, int* number) {
                    return core.ChangeHeadAngle(number, pan, tilt, speed + 1);
                }});
}

// --- walking -----------------------------------------------------------------------------------

namespace WALKTRANS1 {

void WALKTRANS::Enable() {
    isGivenUp_ = false;
    MOTIONBASETRANS::Enable();
}

void WALKTRANS::Disable() {
    isGivenUp_ = true;
    RequestWalkStop();
    MOTIONBASETRANS::Disable();
}

bool WALKTRANS::addTravel(Request request) {
    request.travels = true;
    return !isGivenUp_ && add(std::move(request));
}

bool WALKTRANS::RequestKick(int id, int kind) {
    return isBelow(kind, kKickKinds) &&
           add({id, [=](KOVACORE& core, int* number) { return core.DoKick(number, kind); }});
}

bool WALKTRANS::RequestHeader(int id, int kind) {
    return kind == kPlainHeader &&
           add({id, [=](KOVACORE& core, int* number) { return core.DoHeader(number, kind); }});
}

bool WALKTRANS::RequestWalk(int id, int pattern, int angle, int distance) {
    if (!isBelow(pattern, gait::kCount))
        return false;
    const auto send = [=](KOVACORE& core, int* number) {
        return core.DoWalking(number, robotPattern(pattern), angle, distance);
    };
    return addTravel({.id = id, .send = send, .pattern = pattern});
}

bool WALKTRANS::RequestApproach(int id, int pattern, int target) {
    return isBelow(pattern, gait::kCount) && isBelow(target, std::size(kTargets)) &&
           addTravel({id, [=](KOVACORE& core, int* number) {
                          return core.DoApproach(number, robotPattern(pattern), kTargets[target]);
                      }});
}

bool WALKTRANS::RequestPosture(int id, int posture) {
    return isBelow(posture, kPostures) &&
           add({id, [=](KOVACORE& core, int* number) { return core.SetPosture(number, posture); }});
}

bool WALKTRANS::RequestTurn(int id, int angle) {
    return addTravel(
        {id, [=](KOVACORE& core, int* number) { return core.TurnBody(number, angle); }});
}

bool WALKTRANS::RequestWalkStop() {
    const auto send = [](KOVACORE& core, int* number) {
        return core.DoWalking(number, gait::kStop, 0, 0);
    };
    return !isEmpty() && interrupt({.send = send});
}

bool WALKTRANS::GetWalkingPattern(int* pattern) const {
    const Request* walk = oldestSent();
    if (!walk || walk->pattern < 0)
        return false;
    if (pattern)
        *pattern = walk->pattern;
    return true;
}

} // namespace WALKTRANS1
