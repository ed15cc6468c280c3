#include "linkserver/main_frame.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/core/slow_answer.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"

namespace {

constexpr char16_t kClassName[] = u"LUMEXServerFrame";
constexpr uint32_t kRunLater = WM_APP + 1;

enum Timer : uintptr_t {
    kClientsTimer = 100,
    kFirstConnectingTimer = 500, // one a slot
    kFirstRobotTimer = 1000,     // likewise
    kFirstSoundTimer = 2000,     // likewise
    kFirstAnnouncementTimer = 10'000,
};
constexpr uint32_t kClientsMs = 30'000, kAnnounceMs = 500;
constexpr uint32_t kFirstAliveMs = 100, kAliveMs = 10'000;
constexpr uint32_t kConnectingMs = 30'000;

} // namespace

CMainFrame::CMainFrame(ServerDialogs& userDialogs)
    : userDialogs_(userDialogs), nextAnnouncement_(kFirstAnnouncementTimer) {
    dialogs = &userDialogs_;
    clients_.onProcessEnded = [this](uint32_t process) {
        for (const HWND client : clients_.windowsOf(process))
            forget(client);
        closeWhenIdle();
    };
    notifier.onHung = [this](HWND client) { stopWalkOf(client); };
    platform::watchSlowAnswers([this](HWND client, bool hangs) { onSlowClient(client, hangs); });
}

CMainFrame::~CMainFrame() {
    platform::watchSlowAnswers({});
    if (IsWindow(window_))
        DestroyWindow(window_);
}

bool CMainFrame::create() {
    RegisterClass({.name = kClassName, .proc = windowProc});
    window_ = CreateWindowEx(0, kClassName, u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, this);
    if (!window_ || !state.create(window_))
        return false;
    SetWindowLongPtr(window_, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    SetTimer(window_, kClientsTimer, kClientsMs); // ends it when the one who started it is gone
    ports = ServerPorts::fromSettings();
    values = lumex::robotValues();
    policyOff_ = !platform::findForReading(platform::dataFolder() + "1000.cfg").empty();
    return true;
}

// --- window ------------------------------------------------------------------------------------

LRESULT CMainFrame::windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (auto* frame = reinterpret_cast<CMainFrame*>(GetWindowLongPtr(window, GWLP_USERDATA)))
        return frame->handle(message, wParam, lParam);
    return DefWindowProc(window, message, wParam, lParam);
}

LRESULT CMainFrame::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == kLinkHello)
        return onHello(HWND(lParam));
    if (message == kLinkKeepAliveNotify) {
        const HWND client = clients_.answered(int(wParam));
        onSign(client);
        if (notifier.isHung(client))
            later([this, client] { notifier.answers(client); });
        return 0;
    }
    if (message == kLinkGoodbye) {
        forget(HWND(wParam));
        closeWhenIdle();
        return 0;
    }
    switch (message) {
    case WM_COPYDATA: {
        const auto& data = *reinterpret_cast<const COPYDATASTRUCT*>(lParam);
        return serve(HWND(wParam), uint32_t(data.dwData),
                     {static_cast<const uint8_t*>(data.lpData), data.cbData});
    }
    case WM_TIMER:
        onTimer(wParam);
        return 0;
    case kRunLater:
        runLater();
        return 0;
    case WM_CLOSE:
        // A client may have come since the last one left.
        closing_ = false;
        if (wParam || clients_.count() == 0)
            quit();
        return 0;
    }
    return DefWindowProc(window_, message, wParam, lParam);
}

void CMainFrame::onTimer(uintptr_t id) {
    if (id >= kFirstRequestTimer && id < kFirstRequestTimer + openRequests_.size())
        return onOverdue(id);
    if (id >= kFirstAnnouncementTimer) {
        announceNext(id);
    } else if (id >= kFirstSoundTimer) {
        if (!robot(int(id - kFirstSoundTimer)).playOn())
            KillTimer(window_, id);
    } else if (id >= kFirstRobotTimer) {
        SetTimer(window_, id, kAliveMs);
        robot(int(id - kFirstRobotTimer)).manager().keepAlive();
    } else if (id >= kFirstConnectingTimer) {
        robot(int(id - kFirstConnectingTimer)).manager().Disconnect();
    } else if (id == kWalkersTimer) {
        askWalkers();
    } else {
        onClientsRound();
    }
}

void CMainFrame::startKeepAlive(int slot, bool on) {
    if (on)
        SetTimer(window_, kFirstRobotTimer + uintptr_t(slot), kFirstAliveMs);
    else
        KillTimer(window_, kFirstRobotTimer + uintptr_t(slot));
}

void CMainFrame::limitConnecting(int slot, bool on) {
    if (on)
        SetTimer(window_, kFirstConnectingTimer + uintptr_t(slot), kConnectingMs);
    else
        KillTimer(window_, kFirstConnectingTimer + uintptr_t(slot));
}

int CMainFrame::playSound(int slot, const std::string& path) {
    constexpr uint32_t kStepMs = 8; // much less than a piece of sound lasts
    const int result = robot(slot).PlayFile(path);
    if (result == 0)
        SetTimer(window_, kFirstSoundTimer + uintptr_t(slot), kStepMs);
    return result;
}

void CMainFrame::later(std::function<void()> work) {
    later_.push_back(std::move(work));
    PostMessage(window_, kRunLater, 0, 0);
}

void CMainFrame::runLater() {
    if (later_.empty())
        return;
    const auto work = std::move(later_.front());
    later_.pop_front();
    work();
}

// --- clients -----------------------------------------------------------------------------------

LRESULT CMainFrame::onHello(HWND client) {
    const int index = clients_.add(client);
    state.block().helloCount = clients_.count();
    LINK_NOTICE version{kLinkVersionHigh, 7, kLinkVersionLow, {}, {}, {}};
    strncpy(version.text, kLinkVersion, sizeof version.text - 1);
    notifier.noticeTo(client, kVersionNotice, version);
    return index;
}

void CMainFrame::onClientsRound() {
    for (const HWND silent : clients_.nextRound()) {
        platform::logLine("link", "client window %u does not answer any more", silent);
        forget(silent);
    }
    for (const HWND client : clients_.windows())
        PostMessage(client, kLinkKeepAliveRequest, 0, 0);
    closeWhenIdle();
}

/// Out of every slot and off the list: it said goodbye, hangs or has died. One that hung hears of
/// it when it goes on.
void CMainFrame::forget(HWND client) {
    clients_.remove(client);
    notifier.forget(client);
    state.block().helloCount = clients_.count();
    for (int slot = 0; slot < kSlots; ++slot) {
        if (!isListed(slot, client))
            continue;
        const bool isLast = state.slot(slot).windowCount == 1;
        takeOut(slot, client);
        if (!isLast) // else the end of the connection has told it
            PostMessage(client, kLinkDisconnect, WPARAM(slot) << 16, kLinkEnded);
    }
    walkers_.erase(client);
}

void CMainFrame::closeWhenIdle() {
    if (clients_.count() == 0 && !std::exchange(closing_, true))
        PostMessage(window_, WM_CLOSE, 0, 0);
}

void CMainFrame::quit() {
    stopAllWalks();
    for (int slot = 0; slot < kSlots; ++slot)
        if (state.slot(slot).windowCount > 0)
            robot(slot).manager().Disconnect(); // its clients are told
    PostQuitMessage(0);
}

bool CMainFrame::isListed(int slot, HWND client) {
    if (slot < 0 || slot >= kSlots || !client)
        return false;
    const ClientRecord& record = state.slot(slot);
    const uint32_t* end = record.windows + record.windowCount;
    return std::find(record.windows, end, client) != end;
}

bool CMainFrame::isLeaving(HWND client) const {
    return std::ranges::any_of(announcements_, [client](const auto& entry) {
        return entry.second.window == client && !entry.second.joins;
    });
}

// --- joining a slot ----------------------------------------------------------------------------

/// The robot's own slot, else a free one, else -1.
int CMainFrame::slotFor(const std::string& host) {
    int free = -1;
    for (int slot = 0; slot < kSlots; ++slot) {
        const ClientRecord& record = state.slot(slot);
        if (record.windowCount > 0 && host == record.host)
            return slot;
        if (free < 0 && record.windowCount == 0)
            free = slot;
    }
    return free;
}

int CMainFrame::connect(HWND sender, const ConnectRequest& request) {
    const std::string host = request.host;
    const auto address = platform::parseAddress(host);
    const int slot = address ? slotFor(host) : -1;
    if (slot < 0)
        return kNoRoom;
    Slot& own = slots_[size_t(slot)];
    ClientRecord& record = state.slot(slot);
    if (!own.ready)
        return kStillAnnouncing;
    const bool listed = isListed(slot, sender);
    if (!listed && record.windowCount >= kSlotWindows)
        return kNoRoom;
    if (!state.createSlotBlocks(slot))
        return kNoRobotObject;
    if (!own.robot)
        own.robot = std::make_unique<CRobotAPI>(*this, slot);
    if (!clients_.has(sender))
        onHello(sender); // it should have said so itself
    for (int other = 0; other < kSlots; ++other)
        if (other != slot && isListed(other, sender))
            takeOut(other, sender); // a client has one robot at a time

    own.ready = false;
    if (listed || record.windowCount > 0) {
        if (!listed)
            join(slot, sender, request.observer, host);
        announce({slot, sender, true});
        return slot;
    }
    const auto given = [](const char* text) { return strcmp(text, "(null)") != 0; };
    own.login.reset();
    if (given(request.user) && given(request.password))
        own.login = {request.user, request.password, false};
    record = firstClientRecord(); // of another robot, maybe
    record.objectModes[6] = 0;
    join(slot, sender, request.observer, host);
    const int result = own.robot->manager().Connect(*address);
    return result ? result : slot;
}

int CMainFrame::join(int slot, HWND client, HWND observer, const std::string& host) {
    walkers_.erase(client); // what it did with another robot, or before the link broke
    ClientRecord& record = state.slot(slot);
    const int place = record.windowCount++;
    record.windows[place] = client;
    record.observers[place] = observer;
    record.imagePaused[place] = 0;
    strncpy(record.host, host.c_str(), sizeof record.host - 1);
    dialogs->stateChanged();
    return place;
}

// --- leaving a slot ----------------------------------------------------------------------------

int CMainFrame::disconnect(int slot, HWND client) {
    stopWalkOf(client);
    if (state.slot(slot).windowCount > 1) {
        slots_[size_t(slot)].ready = false;
        announce({slot, client, false});
    } else {
        takeOut(slot, client);
    }
    return 0;
}

void CMainFrame::announce(const Announcement& announcement) {
    announcements_[++nextAnnouncement_] = announcement;
    SetTimer(window_, nextAnnouncement_, kAnnounceMs);
}

void CMainFrame::announceNext(uintptr_t timer) {
    KillTimer(window_, timer);
    const auto found = announcements_.find(timer);
    if (found == announcements_.end())
        return;
    const Announcement due = found->second;
    announcements_.erase(found);
    const WPARAM slotWord = WPARAM(due.slot) << 16;
    if (isListed(due.slot, due.window)) {
        const bool last = state.slot(due.slot).windowCount == 1;
        if (due.joins || !last)
            notifier.send(due.slot, kLinkClientUpdate, slotWord | (due.joins ? 1 : 0), due.window,
                          IfHung::Wait);
        if (!due.joins)
            takeOut(due.slot, due.window);
    }
    const bool more = std::ranges::any_of(
        announcements_, [&](const auto& other) { return other.second.slot == due.slot; });
    if (!more)
        slotReady(due.slot);
}

/// The last one takes the robot connection along.
void CMainFrame::takeOut(int slot, HWND client) {
    ClientRecord& record = state.slot(slot);
    stopWalkOf(client);
    if (!isListed(slot, client))
        return;
    if (record.windowCount == 1) {
        awaitStops(slot, slot + 1);
        robot(slot).manager().Disconnect();
        return;
    }
    const auto place = std::ranges::find(record.windows, client) - record.windows;
    const auto closeUp = [&](auto& list) {
        std::copy(list + place + 1, list + kSlotWindows, list + place);
        list[kSlotWindows - 1] = 0;
    };
    closeUp(record.windows);
    closeUp(record.observers);
    closeUp(record.imagePaused);
    --record.windowCount;
    if (slots_[size_t(slot)].lockOwner == client)
        lock(slot, 0, 0);
}

void CMainFrame::releaseSlot(int slot, DisconnectReason reason) {
    std::erase_if(announcements_, [slot](const auto& entry) { return entry.second.slot == slot; });
    Slot& own = slots_[size_t(slot)];
    own.login.reset();
    own.lockOwner = 0;
    own.trainingImage.clear();
    if (own.robot)
        own.robot->closeMedia();
    ClientRecord& record = state.slot(slot);
    const std::vector<HWND> windows(record.windows, record.windows + record.windowCount);
    record.windowCount = 0;
    record.lock = record.remote = record.remoteChanging = 0;
    std::ranges::fill(record.windows, 0);
    std::ranges::fill(record.observers, 0);
    std::ranges::fill(record.imagePaused, 0);
    std::ranges::fill(record.host, 0);
    std::ranges::fill(record.objectModes, 1);
    slotReady(slot);
    for (const HWND window : windows) // who hears it may look at the record at once
        PostMessage(window, kLinkDisconnect, WPARAM(slot) << 16, reason);
    dialogs->stateChanged();
}

void CMainFrame::slotReady(int slot) {
    slots_[size_t(slot)].ready = true;
}

const lumex::RobotLogin* CMainFrame::ownerLogin(int slot) {
    const auto& login = slots_[size_t(slot)].login;
    return login ? &*login : nullptr;
}
