#pragma once
// What FFmpeg may take a sound for, and where it may read: for all that opens one in this folder.

#include "platform/media/ffmpeg_objects.h"

#include <string>
#include <vector>

namespace platform {

struct SoundPlace {
    std::string address;
    const char* formats;
    const char* protocols;
    bool isStream = true;
};

SoundPlace placeOfFile(const std::string& path);
/// The ways to a file or an address, in the order in which to try them.
std::vector<SoundPlace> placesOf(const std::string& pathOrAddress);

/// Null when it is none of the place's formats.
AvInput openSoundInput(const SoundPlace& place, AVIOInterruptCB interrupt = {});

} // namespace platform
