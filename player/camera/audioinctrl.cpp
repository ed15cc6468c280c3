#include "player/camera/audioinctrl.h"

#include "player/library/datactrl.h"
#include "player/sound/streamctrl.h"

namespace AUDIOINCTRL1 {

namespace {

enum State {
    STOPPED,
    STARTING,
    RUNNING,
    STOPPING_FOR_RESTART,
    RESTARTING,
    STOPPING, ///< the robot takes no start before it has confirmed the stop
    STATE_COUNT
};
enum Event {
    EV_START, // these two carry the client's id
    EV_STOP,
    EV_RESTART,
    EV_NOBODY_LEFT,
    EV_REFUSED,
    EV_ENDED,
    EV_RUNS,
    EV_STILL_WANTED,
};

} // namespace

AUDIOINCTRL::AUDIOINCTRL() {
    using Self = AUDIOINCTRL;
    machine_.SetStateCount(STATE_COUNT);
    machine_.AddRows(STOPPED, {{EV_START, STARTING, &Self::startFirst},
                               {EV_STILL_WANTED, STARTING, &Self::startAgain}});
    machine_.AddRows(STARTING, {{EV_RUNS, RUNNING, &Self::stopUnlessWanted},
                                {EV_REFUSED, STOPPED},
                                {EV_START, STARTING, &Self::mark},
                                {EV_STOP, STARTING, &Self::unmark},
                                {EV_ENDED, STOPPED, &Self::tellEnded}});
    machine_.AddRows(RUNNING, {{EV_START, RUNNING, &Self::mark},
                               {EV_STOP, RUNNING, &Self::unmark},
                               {EV_STOP, RUNNING, &Self::stopUnlessWanted},
                               {EV_RESTART, STOPPING_FOR_RESTART, &Self::stop},
                               {EV_NOBODY_LEFT, STOPPING, &Self::stop},
                               {EV_ENDED, STOPPED, &Self::tellEnded}});
    machine_.AddRows(STOPPING_FOR_RESTART, {{EV_STOP, STOPPING_FOR_RESTART, &Self::unmark},
                                            {EV_ENDED, RESTARTING, &Self::startAgain}});
    machine_.AddRows(RESTARTING, {{EV_STOP, RESTARTING, &Self::unmark},
                                  {EV_RUNS, RUNNING, &Self::tellRestarted},
                                  {EV_RUNS, RUNNING, &Self::stopUnlessWanted},
                                  {EV_ENDED, STOPPED, &Self::tellRestarted},
                                  {EV_ENDED, STOPPED, &Self::tellEnded}});
    machine_.AddRows(STOPPING, {{EV_START, STOPPING, &Self::mark},
                                {EV_STOP, STOPPING, &Self::unmark},
                                {EV_ENDED, STOPPED, &Self::startIfWanted}});
}

AUDIOINCTRL::~AUDIOINCTRL() = default;

void AUDIOINCTRL::Init(HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database, StreamHandle& stream,
                       const CK_KOVA& robot) {
    database.EnsureCreated();
    stream.EnsureCreated();
    database_ = database;
    stream_ = stream;
    Attach(robot);
}

int AUDIOINCTRL::AddClient(CALLBACKLIST::Function function, void* context) {
    return clients_.Add(function, context);
}

void AUDIOINCTRL::RemoveClient(int id) {
    clients_.Remove(id);
    wanted_.erase(id);
}

bool AUDIOINCTRL::Start(int id) {
    const int state = machine_.GetState();
    if (state == STOPPING_FOR_RESTART || state == RESTARTING)
        return false;
    hasStartFailed_ = false;
    machine_.PostEvent(EV_START, id);
    return !hasStartFailed_;
}

bool AUDIOINCTRL::Stop(int id) {
    const int state = machine_.GetState();
    machine_.PostEvent(EV_STOP, id);
    return state == STOPPED || state == RUNNING || state == STOPPING;
}

bool AUDIOINCTRL::Restart() {
    return machine_.GetState() == RUNNING && machine_.PostEvent(EV_RESTART);
}

int AUDIOINCTRL::GetFormat() {
    const int state = machine_.GetState();
    const bool isAskedFor = state == STARTING || state == RUNNING || state == RESTARTING;
    return isAskedFor ? format_ : database_->GetPlayerSettings().micMode;
}

void AUDIOINCTRL::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaSoundInRunning)
        machine_.PostEvent(EV_RUNS);
    else if (event == kKovaSoundInFailed || event == kKovaSoundInEnded)
        machine_.PostEvent(EV_ENDED);
}

bool AUDIOINCTRL::request() {
    format_ = database_->GetPlayerSettings().micMode;
    return AudioInStart(format_, stream_->GetSampleRate());
}

void AUDIOINCTRL::startFirst() {
    mark();
    if (request())
        return;
    unmark();
    hasStartFailed_ = true;
    machine_.PostEvent(EV_REFUSED);
}

void AUDIOINCTRL::startAgain() {
    if (!request())
        machine_.PostEvent(EV_ENDED);
}

void AUDIOINCTRL::startIfWanted() {
    if (!wanted_.empty())
        machine_.PostEvent(EV_STILL_WANTED);
}

void AUDIOINCTRL::stopUnlessWanted() {
    if (wanted_.empty())
        machine_.PostEvent(EV_NOBODY_LEFT);
}

void AUDIOINCTRL::stop() {
    if (!AudioInStop())
        machine_.PostEvent(EV_ENDED);
}

void AUDIOINCTRL::tellEnded() {
    wanted_.clear();
    clients_.CallAll(kAudioInEnded, 0, 0);
}

void AUDIOINCTRL::tellRestarted() {
    clients_.CallAll(kAudioInRestarted, 0, 0);
}

void CK_AUDIOINCTRL::Attach(AudioInHandle& other) {
    unregister();
    other.EnsureCreated();
    AudioInHandle::operator=(other);
    id_ = Get()->AddClient([](int notice, void* self, int,
                              int) { static_cast<CK_AUDIOINCTRL*>(self)->OnAudioInEvent(notice); },
                           this);
}

void CK_AUDIOINCTRL::unregister() {
    if (id_ >= 0)
        Get()->RemoveClient(std::exchange(id_, -1));
}

} // namespace AUDIOINCTRL1
