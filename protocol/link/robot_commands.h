#pragma once
// The commands that a client asks for by number (`SendCmd`). The server knows their codes.

namespace lumex {

enum Command : int {
    kStartReports = 9,
    kAskForReport = 10, ///< the report's code
    kSetVolume = 11,
    kAskForVolume = 12,
    kCameraOn = 33,
    kCameraOff = 34,
    kCameraFormat = 35,
    kMicrophoneOn = 64, ///< the first of the commands for sound
    kMicrophoneOff = 65,
    kMicrophoneFormat = 66,
    kSpeakerOn = 70,
    kSpeakerOff = 71,
    kSpeakerFormat = 72, ///< the last of them
    kTakeRemoteControl = 80,
    kEndRemoteControl = 81,
    kSetDisconnectMode = 82,
    kObject0Off = 83, ///< for each of these, the next number switches the object on
    kObject1Off = 85,
    kObject2Off = 87, ///< object 3 goes with it
    kObject3Off = 89,
    kObject4Off = 91,
    kSwitchObject5 = 93,
    kObject7Off = 94,
    kCameraMode = 112,      ///< `CameraMode`; by hand also shutter and exposure
    kCameraParameter = 113, ///< `CameraParameter`, its value
    kPatternMode = 128,
    kTeachPattern = 129,  ///< class, model, id, policy
    kForgetPattern = 130, ///< class, model, id
    kAskForPattern = 131, ///< class, model
};

/// So long may a robot take to answer one.
constexpr int kAnswerLimitMs = 50'000;

enum CameraMode : int { kCameraDefault = 0, kCameraByHand = 1, kCameraAutomatic = 2 };
enum CameraParameter : int { kShutter = 0, kExposure = 1 };

/// Second argument of `SendCmd`.
constexpr int kNoWait = 0, kWait = 1;

} // namespace lumex
