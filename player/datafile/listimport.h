#pragma once
// Lists from files into the library. All announce their change, and cut in silence at the limits.

#include "player/library/datactrl.h"

class MEDIALIST_READER;

/// A new playlist below a system folder, with the list's title; kNoItem for any other parent.
int AddPlaylistFolder(DATACTRL2::XS_DATACTRL& database, const MEDIALIST_READER& list, int parent);

/// Each feed goes into the category with its folder's title, else into the last one. False when
/// the file cannot be read.
bool ImportFeedList(DATACTRL2::XS_DATACTRL& database, const char16_t* path);

/// The radio folders of a media list; all else in it is passed over.
void ImportStationList(DATACTRL2::XS_DATACTRL& database, const char16_t* path);
