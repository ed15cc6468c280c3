#pragma once
// What FFmpeg may take a sound for, and where it may read: for all that opens one in this folder.

#include "platform/media/ffmpeg_objects.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct SoundPlace {
    std::string address;
    const char* formats;
    const char* protocols;
    bool isStream = true;
    bool skipsTags = false; ///< those at the beginning of a file
};

constexpr size_t kTagHeadSize = 10;
/// What follows the head of an ID3 tag, with its footer. Nothing for other bytes.
std::optional<size_t> sizeOfTag(std::string_view head);

SoundPlace placeOfFile(const std::string& path);
/// The ways to the sound of a file or an address, in the order in which to try them.
std::vector<SoundPlace> placesOf(const std::string& pathOrAddress);

/// Null when it is none of the place's formats.
AvInput openSoundInput(const SoundPlace& place, AVIOInterruptCB interrupt = {});

} // namespace platform
