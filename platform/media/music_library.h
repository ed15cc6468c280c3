#pragma once
// The user's music, by the tags of the files in the music folder.

#include "platform/text/codepage.h"

#include <cstdint>
#include <string>
#include <vector>

namespace platform {

struct MusicTrack {
    std::string title; ///< the file's name where it has none
    std::string album, artist, albumArtist;
    int disc = 1;
    int number = 0; ///< on its disc
    std::string path;
};

/// `$QUILLON_MUSIC`, else the folder that the desktop names for music; empty when there is none.
std::string musicFolder();

/// Every track below the folder, behind links too. What was read is remembered in `memory`, a file,
/// by path, size and time, so that only new and changed files are opened again. Tags that do not
/// name their coding are read in `page` where they are valid in it. What the player could not play
/// is left out, and noted in the error log once.
std::vector<MusicTrack> readMusic(const std::string& folder, const std::string& memory,
                                  CodePage page);

struct MusicGroup {
    std::string name;
    std::vector<const MusicTrack*> tracks; ///< in the order of the album
};

/// Albums or artists, sorted by name. Tracks that name none are left out. Albums of one name share
/// a group, one after the other.
std::vector<MusicGroup> groupMusic(const std::vector<MusicTrack>& tracks,
                                   std::string MusicTrack::*by);

} // namespace platform
