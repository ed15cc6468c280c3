#pragma once

#include "base/callbacklist.h"
#include "base/transmachine.h"
#include "player/robot/ck_kova.h"

#include <set>

namespace DATACTRL2 {
class XS_DATACTRL;
}
namespace STREAMCTRL1 {
class STREAMCTRL;
}

namespace AUDIOINCTRL1 {

/// Codes of `OnAudioInEvent`.
enum Notice : int {
    kAudioInEnded = 0,     ///< without anybody asking for it; every client has to start again
    kAudioInRestarted = 1, ///< also when that has failed; kAudioInEnded follows then
};

/// Shares the robot's microphone: it runs from the first client's start to the last one's stop.
/// The sound itself comes to every robot handle as kKovaSoundInBlock. Clients go through
/// `CK_AUDIOINCTRL`; the main window calls `Init` once.
class AUDIOINCTRL : public KOVACTRLMANAGER1::CK_KOVA {
public:
    AUDIOINCTRL();
    ~AUDIOINCTRL() override;

    void Init(HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
              HANDLE_handle2<STREAMCTRL1::STREAMCTRL>& stream, const CK_KOVA& robot);

    /// Returns the client's id. The function gets the notice as its `kind`.
    int AddClient(CALLBACKLIST::Function function, void* context);
    /// The microphone runs on until somebody stops it.
    void RemoveClient(int id);

    /// False when the robot was asked and has refused, and during a restart.
    bool Start(int id);
    /// False while the microphone starts or restarts; it is stopped afterwards all the same, unless
    /// somebody else wants it.
    bool Stop(int id);
    /// With the settings as they are now. False, and no notice, unless it runs.
    bool Restart();
    /// Of the sound that comes, or will come first: one that runs keeps its format when the
    /// settings change.
    int GetFormat();

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    bool request();
    void mark() { wanted_.insert(machine_.GetData()); }
    void unmark() { wanted_.erase(machine_.GetData()); }
    void startFirst();
    void startAgain();
    void startIfWanted();
    void stopUnlessWanted();
    void stop();
    void tellEnded();
    void tellRestarted();

    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    HANDLE_handle2<STREAMCTRL1::STREAMCTRL> stream_;
    CALLBACKLIST clients_;
    std::set<int> wanted_; ///< by these clients
    bool hasStartFailed_ = false;
    int format_ = 0; ///< as it was last asked for
    TRANS_MACHINE<AUDIOINCTRL> machine_{this, -1};
};

/// A client of the microphone. `Attach` it to the main window's handle before anything else.
class CK_AUDIOINCTRL : public HANDLE_handle2<AUDIOINCTRL> {
public:
    CK_AUDIOINCTRL() = default;
    ~CK_AUDIOINCTRL() override { unregister(); }
    CK_AUDIOINCTRL(const CK_AUDIOINCTRL&) = delete;
    CK_AUDIOINCTRL& operator=(const CK_AUDIOINCTRL&) = delete;

    void Attach(HANDLE_handle2<AUDIOINCTRL>& other);
    void Register() { Attach(*this); }

    bool Start() { return Get()->Start(id_); }
    bool Stop() { return Get()->Stop(id_); }
    bool Restart() { return Get()->Restart(); }
    int GetFormat() { return Get()->GetFormat(); }

    /// `notice` is a `Notice`; all clients hear it.
    virtual void OnAudioInEvent(int notice) = 0;

private:
    void unregister();

    int id_ = -1;
};

} // namespace AUDIOINCTRL1

using AudioInHandle = HANDLE_handle2<AUDIOINCTRL1::AUDIOINCTRL>;
