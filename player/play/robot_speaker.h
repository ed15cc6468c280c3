#pragma once

#include "player/play/play_services.h"

/// The robot's speaker, for a transaction that closes it for a motion and opens it again after.
class RobotSpeaker {
public:
    /// Both are those of the transaction that owns it.
    RobotSpeaker(KOVACTRLMANAGER1::CK_KOVA& robot, PlayServices& services)
        : robot_(robot), services_(services) {}

    /// For the mix, as the settings say. False when it is refused, or open already.
    bool open();

    /// Notes whether it plays now.
    void remember();
    /// Whether it is to play afterwards, whatever it does now.
    void setWanted(bool on) { isWanted_ = on; }
    void restore() {
        if (isWanted_)
            open();
    }

private:
    KOVACTRLMANAGER1::CK_KOVA& robot_;
    PlayServices& services_;
    bool isWanted_ = false;
};
