#pragma once

#include "player/library/fill_queue.h"
#include "player/radio/download_asx.h"

/// Downloads the playlists of radio folders.
class RADIO_FILL_QUEUE : public FillQueue<DOWNLOADASX1::DOWNLOAD_ASX, PLAYLIST_RECORD> {};
