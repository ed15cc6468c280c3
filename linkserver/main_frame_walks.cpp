// A robot walks until it is stopped. The server stops it when the client that sent it walking
// cannot any more: it leaves, hangs or waits for an answer, or the server itself ends.

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

#include "linkserver/main_frame.h"
#include "platform/core/clock.h"
#include "platform/core/end_signals.h"
#include "platform/files/log.h"

namespace {

using namespace std::chrono_literals;

constexpr uint32_t kOverdueMs = 400;
constexpr uint32_t kMomentMs = 20;   // shorter than this is no wait, and no pause between two
constexpr uint32_t kCatchUpMs = 200; // after a wait, for the keys that have piled up in it
constexpr uint32_t kSignMs = 200;    // while it walks, its client is asked for a sign of life
constexpr int kMostUnanswered = 5;
constexpr auto kStopLimit = 1000ms, kStopStep = 1ms;

} // namespace

/// False when it is refused. Notes who walks.
bool CMainFrame::admitMovement(int slot, HWND sender, MovementKind kind) {
    if (kind != MovementKind::Stop && (isLeaving(sender) || platform::isEndSignalled()))
        return false;
    if (kind != MovementKind::Walk)
        return true;
    // A client that waits still serves notices, and sends the next walk when one has ended.
    const auto holdsUp = [sender](const OpenRequest& open) {
        return open.sender == sender && open.isOverdue;
    };
    if (std::ranges::any_of(openRequests_, holdsUp))
        return false;
    Slot& own = slots_[size_t(slot)];
    if (own.wasCutOff && sender == own.walker) {
        // What it asks for right after that wait, the owner has asked for long ago.
        if (own.walkerWaitedMs >= kOverdueMs && GetTickCount() - own.walkerAnsweredAt < kCatchUpMs)
            return false;
        // Likewise from inside a notice, before it has come to its keys.
        if (own.unansweredSigns > kMostUnanswered) {
            PostMessage(sender, kLinkKeepAliveRequest, 0, 0);
            return false;
        }
    }
    if (std::exchange(own.walker, sender) != sender)
        own.unansweredSigns = 0;
    own.wasCutOff = false;
    if (!std::exchange(areWalkersAsked_, true))
        SetTimer(window_, kWalkersTimer, kSignMs);
    return true;
}

void CMainFrame::stopWalkOf(HWND client) {
    for (int slot = 0; slot < kSlots; ++slot)
        if (slots_[size_t(slot)].walker == client && isListed(slot, client))
            robot(slot).manager().stopWalk();
}

void CMainFrame::stopAllWalks() {
    for (const Slot& slot : slots_)
        stopWalkOf(slot.walker);
    awaitStops(0, kSlots);
}

/// Before the connections of these slots end, which would take a stop along that is still queued.
/// No message is handled meanwhile, so nobody can send a walk behind it or draw the wait out.
void CMainFrame::awaitStops(int first, int end) {
    const auto isUnderWay = [](const Slot& slot) {
        return slot.robot && slot.robot->manager().isStopUnderWay();
    };
    const auto limit = std::chrono::steady_clock::now() + kStopLimit;
    // Counted, because asking is what moves each of them on.
    while (std::count_if(slots_.begin() + first, slots_.begin() + end, isUnderWay) > 0 &&
           std::chrono::steady_clock::now() < limit)
        std::this_thread::sleep_for(kStopStep);
}

/// For all but movements, which may well be waited for while the robot walks. Waits in a row count
/// as one: no key is read between them either.
int CMainFrame::serveWatched(HWND sender, uint32_t kind, const ShortRequest& request) {
    Slot& slot = slots_[size_t(request.slot)];
    const uint32_t began = GetTickCount();
    const bool isInRow = sender == slot.walker && began - slot.walkerAnsweredAt < kMomentMs;
    const uint32_t waitedMs = isInRow ? slot.walkerWaitedMs : 0;

    const uintptr_t timer = kFirstRequestTimer + openRequests_.size() - 1;
    const uint32_t leftMs = kOverdueMs - std::min(waitedMs, kOverdueMs);
    openRequests_.back().dueAt = began + leftMs;
    SetTimer(window_, timer, leftMs);
    const int result = serveShort(sender, kind, request);
    KillTimer(window_, timer);

    if (const uint32_t now = GetTickCount(); sender == slot.walker && now - began >= kMomentMs) {
        slot.walkerWaitedMs = waitedMs + (now - began);
        slot.walkerAnsweredAt = now;
    }
    return result;
}

void CMainFrame::onOverdue(uintptr_t timer) {
    KillTimer(window_, timer);
    OpenRequest& request = openRequests_[timer - kFirstRequestTimer];
    request.isOverdue = true;
    for (Slot& slot : slots_)
        if (slot.walker == request.sender && slot.robot->manager().needsStop()) {
            platform::logLine("link", "client window %u waits too long: its walk ends",
                              request.sender);
            slot.wasCutOff = true;
        }
    stopWalkOf(request.sender);
}

/// A client whose thread stands still hears no key. Questions are counted, not time, so that a
/// delay of the server itself is no silence of the client. `slowClient` does not answer a notice.
void CMainFrame::askWalkers(HWND slowClient) {
    walkersAskedAt_ = GetTickCount();
    const auto waitsForUs = [&](HWND client) {
        return client != slowClient &&
               std::ranges::find(openRequests_, client, &OpenRequest::sender) !=
                   openRequests_.end();
    };
    bool isAnyWalking = false;
    for (Slot& slot : slots_) {
        if (!slot.walker || !slot.robot->manager().needsStop())
            continue;
        isAnyWalking = true;
        if (waitsForUs(slot.walker)) {
            slot.unansweredSigns = 0;
        } else if (slot.unansweredSigns++ < kMostUnanswered) {
            PostMessage(slot.walker, kLinkKeepAliveRequest, 0, 0);
        } else {
            platform::logLine("link", "client window %u stands still: its walk ends", slot.walker);
            slot.wasCutOff = true;
            stopWalkOf(slot.walker);
        }
    }
    areWalkersAsked_ = isAnyWalking;
    if (isAnyWalking)
        SetTimer(window_, kWalkersTimer, kSignMs); // from now, whoever has called
    else
        KillTimer(window_, kWalkersTimer);
}

void CMainFrame::onSign(HWND client) {
    for (Slot& slot : slots_) {
        if (!client || slot.walker != client)
            continue;
        if (std::exchange(slot.unansweredSigns, 0) > kMostUnanswered) { // as after a long wait
            slot.walkerWaitedMs = kOverdueMs;
            slot.walkerAnsweredAt = GetTickCount();
        }
    }
}

/// The loop stands while a client does not answer a notice, for good when it is frozen in the
/// middle of one. So this looks for what the loop would be told, and reads the robots' "RDY" for
/// it.
void CMainFrame::onSlowClient(HWND client, bool hangs) {
    if (hangs)
        stopWalkOf(client);
    if (areWalkersAsked_ && GetTickCount() - walkersAskedAt_ >= kSignMs)
        askWalkers(client);
    for (size_t i = 0; i < openRequests_.size(); ++i)
        if (const auto dueAt = openRequests_[i].dueAt;
            dueAt && int32_t(GetTickCount() - *dueAt) >= 0)
            onOverdue(kFirstRequestTimer + i);
    for (const Slot& slot : slots_) {
        if (!slot.walker)
            continue;
        if (platform::isEndSignalled() || !IsWindow(slot.walker))
            stopWalkOf(slot.walker);
        slot.robot->manager().isStopUnderWay();
    }
}
