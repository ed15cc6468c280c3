#include "player/camera/recording_folder.h"

#include "base/days.h"
#include "base/folders.h"
#include "base/record.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "player/library/player_settings.h"
#include "player/paths/paths.h"

#include <algorithm>
#include <mutex>

namespace {

constexpr const char16_t* kRecordingPrefix = u"REC_";

std::mutex runningLock;
std::vector<WSTRING> runningFolders;

WSTRING numberedName(const char16_t* prefix, int number) {
    return WSTRING(prefix).Concat(WSTRING::ConstructFromAnsi(std::to_string(number).c_str()));
}

/// Only names that are just what we would write count: "20050301 copy" is the owner's.
std::vector<int> numberedFolders(const char16_t* parent, std::u16string_view prefix) {
    constexpr int kHighest = 999'999'999;
    std::vector<int> numbers;
    for (const FoundFile& entry : ListFolder(parent)) {
        const std::u16string_view name = entry.name.view();
        int number = 0;
        if (entry.isFolder && name.starts_with(prefix) &&
            WSTRING(name.substr(prefix.size())).ToInt(&number) && number >= 0 &&
            number <= kHighest && entry.name == numberedName(WSTRING(prefix), number))
            numbers.push_back(number);
    }
    return numbers;
}

} // namespace

WSTRING GetRecordingsFolder(const PLAYER_SETTINGS& settings) {
    if (settings.recFolder.IsEmpty())
        return PathMoviesFolder();
    return platform::toWide(platform::expandHome(platform::toUtf8(settings.recFolder.view())));
}

std::vector<int> ListRecordingDays(const char16_t* recordings) {
    return numberedFolders(recordings, u"");
}

WSTRING GetRecordingDayFolder(const char16_t* recordings, int day) {
    return JoinPath(recordings, numberedName(u"", day));
}

RecordingFolder::RecordingFolder(const char16_t* dayFolder, int number)
    : path_(JoinPath(dayFolder, numberedName(kRecordingPrefix, number))), number_(number) {}

std::optional<RecordingFolder> RecordingFolder::Create(const char16_t* recordings) {
    const WSTRING day = GetRecordingDayFolder(recordings, days::today());
    int number = 0;
    for (const RecordingFolder& earlier : List(day))
        number = std::max(number, earlier.number_ + 1);
    RecordingFolder folder(day, number);
    while (!folder.SetRunning(true)) // one that began in the same moment has it
        folder = RecordingFolder(day, ++number);
    const auto make = [&] {
        return CreateFolderTree(folder.GetMoviesFolder()) &&
               CreateFolderTree(folder.GetThumbnailsFolder());
    };
    if (make() || make()) // the end of another may take the empty day away meanwhile
        return folder;
    folder.SetRunning(false);
    folder.RemoveIfEmpty();
    RemoveFolder(day);
    return std::nullopt;
}

std::vector<RecordingFolder> RecordingFolder::List(const char16_t* dayFolder) {
    std::vector<RecordingFolder> folders;
    for (const int number : numberedFolders(dayFolder, kRecordingPrefix))
        folders.push_back({dayFolder, number});
    return folders;
}

WSTRING RecordingFolder::GetMoviesFolder() const {
    return JoinPath(path_, u"movies");
}

WSTRING RecordingFolder::GetThumbnailsFolder() const {
    return JoinPath(path_, u"thumbnails");
}

WSTRING RecordingFolder::GetInfoFile() const {
    return JoinPath(path_, u"info.dat");
}

bool RecordingFolder::WriteInfo(const MOVIE_INFO& info) const {
    FILEWRITER file;
    return file.OpenFile(GetInfoFile()) &&
           writeFields(file, info.mode, info.intervalSeconds, info.onSound, info.onMovement) &&
           file.Close();
}

std::optional<MOVIE_INFO> RecordingFolder::ReadInfo() const {
    FILEREADER file;
    MOVIE_INFO info;
    if (!file.OpenFile(GetInfoFile()) ||
        !readFields(file, info.mode, info.intervalSeconds, info.onSound, info.onMovement))
        return std::nullopt;
    return info;
}

bool RecordingFolder::SetRunning(bool isRunning) const {
    const std::scoped_lock lock(runningLock);
    if (!isRunning)
        return std::erase(runningFolders, path_) > 0;
    if (std::ranges::find(runningFolders, path_) != runningFolders.end())
        return false;
    runningFolders.push_back(path_);
    return true;
}

bool RecordingFolder::IsRunning() const {
    const std::scoped_lock lock(runningLock);
    return std::ranges::find(runningFolders, path_) != runningFolders.end();
}

void RecordingFolder::RemoveIfEmpty() const {
    if (IsRunning())
        return;
    bool isFolderLeft = false;
    for (const WSTRING& folder : {GetMoviesFolder(), GetThumbnailsFolder()}) {
        RemoveFolder(folder);
        isFolderLeft |= platform::isFolder(platform::nativePath(folder.view()));
    }
    if (!isFolderLeft)
        RemoveFile(GetInfoFile());
    RemoveFolder(path_);
}
