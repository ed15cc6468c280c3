#pragma once
// The films of a day's recordings, as the album finds and deletes them. Whatever else lies in those
// folders is the owner's, and keeps them standing.

#include "player/camera/recording_folder.h"

struct MovieFile {
    RecordingFolder recording;
    WSTRING name;
    int64_t start = 0, end = 0; ///< yyyymmddhhmmss, local
    uint64_t size = 0;

    bool IsAvi() const;
    WSTRING GetPath() const;
    WSTRING GetThumbnailPath() const;
};

/// By their start; no more than the album lists.
std::vector<MovieFile> ScanMovies(const char16_t* dayFolder);
/// With its thumbnail, and the folders that are empty then.
void DeleteMovie(const MovieFile& movie, const char16_t* dayFolder);
/// A recording that runs keeps its folders and the film that it is writing.
void DeleteMovieDay(const char16_t* dayFolder);
