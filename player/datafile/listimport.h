#pragma once
// Lists from files into the library. All announce their change, and cut in silence at the limits.

#include "player/library/datactrl.h"

class FEEDLIST_READER;
class MEDIALIST_READER;

/// A new playlist below a system folder, with the list's title; kNoItem for any other parent.
int AddPlaylistFolder(DATACTRL2::XS_DATACTRL& database, const MEDIALIST_READER& list, int parent);

/// Each feed goes into the category with its folder's title, else into the last one.
void AddFeeds(DATACTRL2::XS_DATACTRL& database, FEEDLIST_READER& list);
void ImportFeedList(DATACTRL2::XS_DATACTRL& database, const char16_t* path);

/// The radio folders of a media list; all else in it is passed over.
void ImportStationList(DATACTRL2::XS_DATACTRL& database, const char16_t* path);
