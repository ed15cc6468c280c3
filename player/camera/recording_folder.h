#pragma once
// How recordings lie on the disk:
//
//     <recordings>/20050307/REC_0/info.dat
//                                 movies/20050307101500-20050307102000.wmv
//                                 thumbnails/20050307101500-20050307102000.jpg
//
// A recording stays in the folder of the day on which it began.

#include "base/wstring.h"

#include <optional>
#include <vector>

struct PLAYER_SETTINGS;

/// How a recording was made: its file "info.dat".
struct MOVIE_INFO {
    uint32_t mode = 0; ///< 0 continuous, else time-lapse with triggers
    uint32_t intervalSeconds = 0;
    uint8_t onSound = 0, onMovement = 0;
};

/// The owner's choice, or the program's own folder while that is empty.
WSTRING GetRecordingsFolder(const PLAYER_SETTINGS& settings);
/// As yyyymmdd, in no order.
std::vector<int> ListRecordingDays(const char16_t* recordings);
WSTRING GetRecordingDayFolder(const char16_t* recordings, int day);

/// The folder of one recording. From any thread.
class RecordingFolder {
public:
    /// Today's next one, running, with the folders in it; none when they cannot be made.
    static std::optional<RecordingFolder> Create(const char16_t* recordings);
    static std::vector<RecordingFolder> List(const char16_t* dayFolder);

    const WSTRING& GetPath() const { return path_; }
    WSTRING GetMoviesFolder() const;
    WSTRING GetThumbnailsFolder() const;
    WSTRING GetInfoFile() const;

    bool WriteInfo(const MOVIE_INFO& info) const;
    /// None when the file is missing or short.
    std::optional<MOVIE_INFO> ReadInfo() const;

    /// While films are written into it, it is left standing. False when it was so already.
    bool SetRunning(bool isRunning) const;
    bool IsRunning() const;
    /// Takes away what is empty of it.
    void RemoveIfEmpty() const;

private:
    RecordingFolder(const char16_t* dayFolder, int number);

    WSTRING path_;
    int number_;
};
