#include "player/play/robot_speaker.h"

#include "player/library/datactrl.h"
#include "player/sound/streamctrl.h"

bool RobotSpeaker::open() {
    const PLAYER_SETTINGS& settings = services_.database->GetPlayerSettings();
    return robot_.AudioOutStart(settings.soundOutMode, services_.stream->GetSampleRate(),
                                settings.soundOutFlag);
}

void RobotSpeaker::remember() {
    isWanted_ = robot_.IsAudioOutPlaying();
}
