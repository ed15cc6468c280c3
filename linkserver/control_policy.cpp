#include "linkserver/control_policy.h"

#include "protocol/link/robot_commands.h"

#include <algorithm>
#include <iterator>

namespace {

using namespace lumex;

constexpr int kStopFunction = 0xFFFF;

// Commands that do not move the robot.
bool isHarmless(int command) {
    constexpr int kHarmless[] = {kStartReports, kAskForReport,   kSetVolume,    kAskForVolume,
                                 kCameraOn,     kCameraOff,      kCameraFormat, kEndRemoteControl,
                                 kCameraMode,   kCameraParameter};
    return (command >= kMicrophoneOn && command <= kSpeakerFormat) ||
           std::ranges::find(kHarmless, command) != std::end(kHarmless);
}

bool blocksHeadMotions(uint16_t posture) {
    return posture == 0x1000 || posture == 0x3000 || posture == 7;
}

} // namespace

bool isAllowed(ClientRecord& record, uint32_t kind, const void* request) {
    constexpr int32_t kPostureBound = 0x314FF;
    bool inAutonomy = true, inAnyPosture = true, changesControl = false;
    if (kind == kCommandRequest) {
        const auto& command = *static_cast<const ShortRequest*>(request);
        const int id = command.words[0];
        changesControl = id == kTakeRemoteControl && command.words[2] != kStopFunction;
        inAutonomy = isHarmless(id) || (id == kTakeRemoteControl && !changesControl);
    } else if (kind == kMotionRequest) {
        const MotionRecord& motion = static_cast<const MOTION_REQUEST*>(request)->record;
        inAutonomy = false;
        inAnyPosture = !(motion.type == 8 && motion.subtype == 0 && motion.pattern == 5);
    } else if (kind == kPlayMotionRequest) {
        inAutonomy = false;
        inAnyPosture = static_cast<const ShortRequest*>(request)->words[0] != kPostureBound;
    }
    const bool remote = record.remote && !record.remoteChanging;
    if (changesControl)
        record.remoteChanging = 1;
    if (!inAnyPosture && blocksHeadMotions(record.posture))
        return false;
    return remote || inAutonomy;
}
