// Movements.

#include "linkclient/client_window.h"
#include "linkclient/motions.h"
#include "linkclient/movement_lock.h"
#include "protocol/link/robot_commands.h"

namespace {

constexpr int kNoSuchMovement = -1;

int send(CLUMEXClientWnd& window, const MotionRecord& record, motions::Form form, int wait,
         Pending operation) {
    const int answer = window.request(
        form == motions::Form::First ? kMotionRequest : kMotion2Request, record, wait);
    window.expect(operation, wait, answer); // its end may be told while the lock is given back
    return answer;
}

/// A stop neither takes nor heeds the lock.
int move(CLUMEXClientWnd& window, const MotionRecord& record, motions::Form form, int wait,
         Pending operation) {
    const MovementKind kind = movementKind(record.type, record.subtype);
    if (kind == MovementKind::Stop) {
        ++window.stopsSent;
        return send(window, record, form, wait, operation);
    }
    if (window.isLocked())
        return kLumexLocked;
    const MovementLock lock(window);
    return lock.isOvertaken(kind) ? kLumexOvertaken : send(window, record, form, wait, operation);
}

} // namespace

int CLUMEX::PlayMotion(int32_t code, int flag, int wait, int p4, unsigned int p5) {
    return window_->playMotion(uint32_t(code), flag, wait, p4, p5);
}

int CLUMEX::PlayMotionWithAngle(int32_t code, int panDeg, int tiltDeg, int, int wait, int,
                                unsigned int) {
    return move(*window_, motions::angles(uint32_t(code), panDeg, tiltDeg), motions::Form::First,
                wait, Pending::Head);
}

int CLUMEX::ChangeHeadAngle(int panDeg, int tiltDeg, int speed, int wait) {
    return move(*window_, motions::head(panDeg, tiltDeg, speed), motions::Form::First, wait,
                Pending::Head);
}

int CLUMEX::DoKick(int kind, int wait) {
    const auto kick = motions::kick(kind);
    return kick ? move(*window_, kick->record, kick->form, wait, Pending::Kick) : kNoSuchMovement;
}

int CLUMEX::DoHeader(int kind, int wait) {
    const auto header = motions::header(kind);
    return header ? move(*window_, header->record, header->form, wait, Pending::Header)
                  : kNoSuchMovement;
}

int CLUMEX::DoWalking(int pattern, int angleDeg, int distance, int wait) {
    const auto walk = motions::walk(pattern, angleDeg, distance);
    return walk ? move(*window_, walk->record, walk->form, wait, Pending::Walk) : kNoSuchMovement;
}

int CLUMEX::DoApproach(int pattern, unsigned int p, int wait) {
    const auto motion = motions::approach(pattern);
    return motion ? window_->playMotion(motion->code, motion->secondForm, wait, 0, p)
                  : kNoSuchMovement;
}

int CLUMEX::DoGetOffStation(int wait) {
    constexpr int kPlainWalk = 0, kClearOfTheStation = 20; // cm
    window_->playMotion(motions::kLeaveStation, 1, wait, 0, 0);
    DoWalking(kPlainWalk, 0, kClearOfTheStation, wait);
    SetPosture(0, wait);
    return 0;
}

int CLUMEX::SetPosture(unsigned short number, int wait) {
    if (window_->isLocked())
        return kLumexLocked;
    const motions::Posture posture = motions::posture(number);
    int answer;
    {
        const MovementLock lock(*window_);
        answer = window_->request(kPlayMotionRequest,
                                  {int(posture.code), posture.secondForm, wait, 0, 0});
        window_->expect(Pending::Posture, wait, answer);
    }
    if (posture.thenSettles)
        window_->playMotion(motions::kSettle, 1, wait, 0, 0);
    return answer;
}

int CLUMEX::TurnBody(int angleDeg, int now) {
    if (window_->isLocked())
        return kLumexLocked;
    const MovementLock lock(*window_);
    // The head looks ahead meanwhile. Nobody waits for that, and its end is not told.
    window_->request(kMotionRequest, motions::head(0, 0, 2), lumex::kNoWait);
    if (lock.isOvertaken(MovementKind::Walk))
        return kLumexOvertaken;
    const int answer = send(*window_, motions::angles(motions::kTurn, angleDeg, 0),
                            motions::Form::First, now, Pending::Turn);
    if (now) // else it follows when the turn has ended
        window_->playMotion(motions::kAfterTurn, 0, 0, 0, 0);
    return answer;
}

int CLUMEX::MotionStop() {
    return window_->playMotion(0, 0, 1, 0, 0);
}

bool CLUMEX::switchObject6(int mode, int wait) {
    if (window_->isLocked())
        return false;
    const MovementLock lock(*window_);
    const int answer = window_->request(kMotion2Request, motions::object6(mode == 1), wait);
    if (wait == 0)
        window_->lastCommand = answer;
    return wait == 1 ? answer == 0 : answer >= 0;
}
