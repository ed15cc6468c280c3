#include "player/album/movie_folder.h"

#include "base/folders.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "player/paths/limits.h"

#include <algorithm>
#include <charconv>

namespace {

struct Times {
    int64_t start = 0, end = 0;
};

/// Of a file named "<start>-<end>.<extension>".
std::optional<Times> timesOf(const FoundFile& file) {
    const std::string stem = platform::toUtf8(file.name.RemoveExtension().view());
    const char* last = stem.data() + stem.size();
    Times times;
    const auto first = std::from_chars(stem.data(), last, times.start);
    if (file.isFolder || first.ec != std::errc() || *first.ptr != '-')
        return std::nullopt;
    const auto second = std::from_chars(first.ptr + 1, last, times.end);
    return second.ec == std::errc() && second.ptr == last ? std::optional(times) : std::nullopt;
}

bool hasExtension(const WSTRING& name, const char16_t* capitals) {
    return name.GetExtension().ToUpper() == capitals;
}

std::vector<MovieFile> moviesOf(const RecordingFolder& recording) {
    std::vector<MovieFile> movies;
    for (const FoundFile& file : ListFolder(recording.GetMoviesFolder()))
        if (const auto times = timesOf(file);
            times && (hasExtension(file.name, u"WMV") || hasExtension(file.name, u"AVI")))
            movies.push_back({recording, file.name, times->start, times->end, file.size});
    return movies;
}

} // namespace

bool MovieFile::IsAvi() const {
    return hasExtension(name, u"AVI");
}

WSTRING MovieFile::GetPath() const {
    return JoinPath(recording.GetMoviesFolder(), name);
}

WSTRING MovieFile::GetThumbnailPath() const {
    return JoinPath(recording.GetThumbnailsFolder(), name.RemoveExtension().Concat(u".jpg"));
}

std::vector<MovieFile> ScanMovies(const char16_t* dayFolder) {
    std::vector<MovieFile> movies;
    for (const RecordingFolder& recording : RecordingFolder::List(dayFolder))
        for (MovieFile& movie : moviesOf(recording))
            if (int(movies.size()) < GetMaxMovies())
                movies.push_back(std::move(movie));
    std::ranges::stable_sort(movies, {}, &MovieFile::start);
    return movies;
}

void DeleteMovie(const MovieFile& movie, const char16_t* dayFolder) {
    if (RemoveFile(movie.GetPath()))
        RemoveFile(movie.GetThumbnailPath());
    movie.recording.RemoveIfEmpty();
    RemoveFolder(dayFolder);
}

void DeleteMovieDay(const char16_t* dayFolder) {
    for (const RecordingFolder& recording : RecordingFolder::List(dayFolder)) {
        for (const MovieFile& movie : moviesOf(recording))
            RemoveFile(movie.GetPath());
        if (!recording.IsRunning()) {
            DeleteFilesMatching(recording.GetMoviesFolder(), u"*.TMP"); // left by a crash
            RemoveFile(recording.GetInfoFile());
        }
        const WSTRING thumbnails = recording.GetThumbnailsFolder();
        for (const FoundFile& file : ListFolder(thumbnails, u"*.jpg"))
            if (timesOf(file))
                RemoveFile(JoinPath(thumbnails, file.name));
        recording.RemoveIfEmpty();
    }
    RemoveFolder(dayFolder);
}
