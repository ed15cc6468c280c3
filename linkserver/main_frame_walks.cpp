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
    Walker& walker = walkers_[sender];
    if (walker.wasCutOff) {
        // What it asks for right after that wait, the owner has asked for long ago.
        if (walker.waitedMs >= kOverdueMs && GetTickCount() - walker.answeredAt < kCatchUpMs)
            return false;
        // Likewise from inside a notice, before it has come to its keys.
        if (walker.unansweredSigns > kMostUnanswered) {
            PostMessage(sender, kLinkKeepAliveRequest, 0, 0);
            return false;
        }
    }
    const CLinkManager& manager = robot(slot).manager();
    std::erase_if(walker.walks, [&](uint32_t number) { return !manager.isWalk(number); });
    walker.walks.push_back(manager.nextCommand());
    walker.slot = slot;
    walker.wasCutOff = false;
    if (!std::exchange(areWalkersAsked_, true))
        SetTimer(window_, kWalkersTimer, kSignMs);
    return true;
}

CMainFrame::Walker* CMainFrame::walkerOf(HWND client) {
    const auto found = walkers_.find(client);
    return found == walkers_.end() ? nullptr : &found->second;
}

/// By each of its walks: one that another client asks for later may be refused, and this goes on.
bool CMainFrame::isWalking(HWND client) {
    const Walker* walker = walkerOf(client);
    if (!walker || !isListed(walker->slot, client))
        return false;
    const CLinkManager& manager = robot(walker->slot).manager();
    return manager.needsStop() && std::ranges::any_of(walker->walks, [&](uint32_t number) {
               return manager.isWalk(number);
           });
}

void CMainFrame::stopWalkOf(HWND client) {
    if (isWalking(client))
        robot(walkerOf(client)->slot).manager().stopWalk();
}

void CMainFrame::stopAllWalks() {
    for (const auto& [client, walker] : walkers_)
        stopWalkOf(client);
    awaitStops(0, kSlots);
}

/// It shall ask anew when it hears its keys again.
void CMainFrame::cutOff(HWND client, const char* why) {
    if (!isWalking(client))
        return;
    platform::logLine("link", "client window %u %s: its walk ends", client, why);
    walkerOf(client)->wasCutOff = true;
    stopWalkOf(client);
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
    const uint32_t began = GetTickCount();
    const Walker* before = walkerOf(sender);
    const bool isInRow = before && began - before->answeredAt < kMomentMs;
    const uint32_t waitedMs = isInRow ? before->waitedMs : 0;

    const uintptr_t timer = kFirstRequestTimer + openRequests_.size() - 1;
    const uint32_t leftMs = kOverdueMs - std::min(waitedMs, kOverdueMs);
    openRequests_.back().dueAt = began + leftMs;
    SetTimer(window_, timer, leftMs);
    const int result = serveShort(sender, kind, request);
    KillTimer(window_, timer);

    Walker* walker = walkerOf(sender); // it may have gone, or begun to walk
    if (const uint32_t now = GetTickCount(); walker && now - began >= kMomentMs) {
        walker->waitedMs = waitedMs + (now - began);
        walker->answeredAt = now;
    }
    return result;
}

void CMainFrame::onOverdue(uintptr_t timer) {
    KillTimer(window_, timer);
    OpenRequest& request = openRequests_[timer - kFirstRequestTimer];
    request.isOverdue = true;
    cutOff(request.sender, "waits too long");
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
    for (auto& [client, walker] : walkers_) {
        if (!isWalking(client))
            continue;
        isAnyWalking = true;
        if (waitsForUs(client))
            walker.unansweredSigns = 0;
        else if (walker.unansweredSigns++ < kMostUnanswered)
            PostMessage(client, kLinkKeepAliveRequest, 0, 0);
        else
            cutOff(client, "stands still");
    }
    areWalkersAsked_ = isAnyWalking;
    if (isAnyWalking)
        SetTimer(window_, kWalkersTimer, kSignMs); // from now, whoever has called
    else
        KillTimer(window_, kWalkersTimer);
}

void CMainFrame::onSign(HWND client) {
    Walker* walker = walkerOf(client);
    if (walker && std::exchange(walker->unansweredSigns, 0) > kMostUnanswered) {
        walker->waitedMs = kOverdueMs; // as after a long wait
        walker->answeredAt = GetTickCount();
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
    for (const auto& [walkingClient, walker] : walkers_)
        if (platform::isEndSignalled() || !IsWindow(walkingClient))
            stopWalkOf(walkingClient);
    for (const Slot& slot : slots_)
        if (slot.robot)
            slot.robot->manager().isStopUnderWay();
}
