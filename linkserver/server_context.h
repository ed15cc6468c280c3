#pragma once
// What the robot connections use of the server around them.

#include <functional>
#include <optional>
#include <string>

#include "linkserver/notifier.h"

struct ServerPorts {
    uint16_t image, microphone, sensors, uploadData, semantics, messages, commands;
    static ServerPorts fromSettings();
};

/// What only a person can answer or should know. Without a display nobody is asked.
class ServerDialogs {
public:
    /// Without a login the user does not want to log in.
    using LoginAnswer = std::function<void(const std::optional<lumex::RobotLogin>& login)>;

    virtual ~ServerDialogs() = default;
    /// Shows the login for the robot of a slot, and answers when the user has. Without a display a
    /// stored login is taken as it is, at once.
    virtual void askLogin(int slot, const lumex::RobotLogin& login, LoginAnswer answer);
    /// The robot has gone: there is no answer any more.
    virtual void dropLogin(int slot) {}
    /// Does not wait until somebody has read it.
    virtual void showError(const std::string& text);
    virtual void stateChanged() {}
    virtual void robotConnected(int slot) {}
    /// True when a message from the server's loop was for a dialog, which has dealt with it.
    virtual bool dispatch(const MSG& message) { return false; }
};

struct ServerContext {
    ServerState state;
    Notifier notifier{state};
    ServerPorts ports{};
    RobotValues values;
    ServerDialogs* dialogs = nullptr;

    virtual ~ServerContext() = default;
    /// The login that came with the slot's connect request; null when there was none.
    virtual const lumex::RobotLogin* ownerLogin(int slot) = 0;
    /// The robot connection of the slot came up or could not.
    virtual void slotReady(int slot) = 0;
    /// The connection is gone: tells the slot's windows and forgets them.
    virtual void releaseSlot(int slot, DisconnectReason reason) = 0;
    virtual void startKeepAlive(int slot, bool on) = 0;
    /// While on, the connection is ended unless the robot comes up in time.
    virtual void limitConnecting(int slot, bool on) = 0;
    /// Runs it from the message loop, when the present call has returned.
    virtual void later(std::function<void()> work) = 0;
};
