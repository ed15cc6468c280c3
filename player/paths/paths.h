#pragma once
// Every folder and file name of the program. Paths are native and lie below the user's data folder;
// what is read from there is taken from beside the program when it is missing (base/program.h).
// Nothing here creates anything. Folders have no separator at their end.

#include "base/array.h"

/// A table that ships in "system": the owner's own file of that name, else the one in the folder
/// of the language module ("system/Japan"), else the English one. All `Path...Table` of XML and CSV
/// files are made by it.
WSTRING PathShippedTable(const char16_t* name);

WSTRING GetWorkBaseFolder(); ///< this one ends in a separator
WSTRING PathPlayerDataFile();
WSTRING PathPlayerStateFile();

// Plug-ins and helpers, by the names that the platform layer maps to what stands on the disk.
WSTRING PathButtonComponentDll();
WSTRING PathControlDll();
WSTRING PathScheduleDll();
WSTRING PathMediaListerProgram();

WSTRING PathFilterParam0();
WSTRING PathFilterParam1();
WSTRING PathHelpFolder();
WSTRING PathModelDataFolder();
WSTRING PathAlbumFolder();
WSTRING PathMoviesFolder(); ///< where recordings go unless the owner says otherwise

WSTRING PathWorkTtsFolder(); ///< wave files of spoken texts
WSTRING PathWorkRssFolder(); ///< wave files of feeds
WSTRING PathWorkRadioFolder();
WSTRING PathMediaPlayerExport(); ///< written by the media lister
WSTRING PathOwnerImagesFolder();

WSTRING PathSystemFolder();
/// By table number, 0 to 4; any other gives the system folder with a separator.
WSTRING PathMotionTable(int index);
WSTRING PathSpeechTextTable();
WSTRING PathRadioTable();
WSTRING PathFeedTable();
WSTRING PathKeywordTable();
ARRAY<WSTRING> PathAllKeywordTables(); ///< of every language; some may be missing
WSTRING PathWriteCheckFile();          ///< written at the start, to see that the folder takes files
WSTRING PathSubIdTable();
WSTRING PathBlogToolTable();
WSTRING PathDiaryCodeTable();
WSTRING PathDiarySentenceTable();
WSTRING PathDiaryImageTable();
WSTRING PathDiaryScribbleTable();
WSTRING PathScribbleFolder();
/// The first one for an index that has none.
WSTRING PathPoseIllustration(int index);

// The diary. A date is the number yyyymmdd.
WSTRING PathDiaryFolder();
WSTRING PathDiaryStateFile();
WSTRING PathDiaryTotalFile();
WSTRING PathDiaryLogFile();
WSTRING PathDiaryImageFolder();
WSTRING PathDiaryImageDayFolder(int date);
WSTRING PathDiaryImageConnect(int date);
WSTRING PathDiaryImageStation(int date);
WSTRING PathDiaryDayFolder(int date);
WSTRING PathDiaryDayFile_img_jpg(int date);
WSTRING PathDiaryDayFile_illust_img_jpg(int date);
WSTRING PathDiaryDayFile_diary_dat(int date);
WSTRING PathDiaryDayFile_comment_dat(int date);
WSTRING PathDiaryDayFile_title_dat(int date);
WSTRING PathDiaryDayFile_kovaname_dat(int date);
WSTRING PathDiaryDayFile_param_dat(int date);

/// Whether a path or an address ends like one of the media files that the library takes.
bool hasMediaFileType(const WSTRING& path);
