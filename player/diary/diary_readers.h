#pragma once
// The files of the robot's web server, from their bytes. Each reader gives nothing for what is no
// XML, and passes over elements that it does not know.

#include "player/diary/diary_record.h"

#include <string_view>

/// "AIFILES.XML", by ascending date. Entries without a name, a time or a real date are dropped.
std::optional<ARRAY<DIARY_FILE_ENTRY>> ReadFileList(std::string_view bytes);
/// A day's file; what it does not tell is 0.
std::optional<DIARYSRC_RECORD> ReadSource(std::string_view bytes);
/// "IMGFILES.XML", each list in the order of the file.
std::optional<PhotoLists> ReadPhotoList(std::string_view bytes);

/// File names; empty for an owner whom the robot has not been shown.
using OwnerThumbnails = std::array<WSTRING, kDiaryOwnerCount>;
/// Nothing for a page that is empty, huge, or ends inside a thumbnail's name.
std::optional<OwnerThumbnails> ParseAlbumPage(std::string_view bytes);
