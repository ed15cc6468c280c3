#include "videowriter/segment.h"

#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "videowriter/picture.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr int kThumbnailQuality = 75;

std::string digits(const platform::CalendarTime& time) {
    char text[80];
    std::snprintf(text, sizeof text, "%04d%02d%02d%02d%02d%02d", time.year, time.month, time.day,
                  time.hour, time.minute, time.second);
    return text;
}

/// It becomes the film, so others may read it as they may read its thumbnail.
int createTemporary(const std::string& folder, std::string& path) {
    for (auto number = unsigned(getpid());; ++number) {
        char name[16];
        std::snprintf(name, sizeof name, "~%X.TMP", number);
        path = platform::joinPath(folder, name);
        const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (file >= 0 || errno != EEXIST)
            return file;
    }
}

uint64_t sizeOf(const std::string& path) {
    std::error_code error;
    const auto size = fs::file_size(path, error);
    return error ? 0 : size;
}

} // namespace

bool (*queryDiskSpace)(const std::string&, DiskSpace*) = [](const std::string& folder,
                                                            DiskSpace* out) {
    // The folder may not exist yet; the disk is that of the nearest one above it.
    std::error_code error;
    fs::path existing = folder;
    while (!fs::exists(existing, error) && existing.has_relative_path())
        existing = existing.parent_path();
    const fs::space_info space = fs::space(existing, error);
    *out = {space.capacity, space.available};
    return !error;
};

HRESULT checkDiskSpace(const std::string& folder) {
    DiskSpace space;
    if (!queryDiskSpace(folder, &space))
        return E_FAIL;
    return space.free < diskReserve(space.total) ? kWriterDiskFull : S_OK;
}

HRESULT Segment::start(Marker* marker) {
    start_ = platform::clock().fileTime();
    std::error_code ignored;
    fs::create_directory(movieFolder_, ignored);
    const int file = createTemporary(movieFolder_, temporary_);
    if (file < 0) {
        temporary_.clear();
        return errno == ENOSPC ? kWriterDiskFull : E_FAIL;
    }
    close(file);

    recording_ = std::make_unique<Recording>(params_, marker);
    const HRESULT result = recording_->start(temporary_);
    if (FAILED(result)) {
        recording_.reset();
        std::remove(temporary_.c_str());
        temporary_.clear();
    }
    return result;
}

bool Segment::isDue() const {
    return sizeOf(temporary_) >= params_.sizelimit || recording_->length() >= params_.timelimit;
}

HRESULT Segment::write(QZVW_STREAMID stream, std::span<const uint8_t> bytes, bool isActive) {
    const HRESULT result = recording_->push(stream, bytes, isActive);
    if (SUCCEEDED(result) && stream == QZVW_STREAMID_VIDEO && firstPicture_.empty())
        firstPicture_.assign(bytes.begin(), bytes.end());
    return result;
}

/// Start and end in local time; the end is later than it was where another film has that name.
std::string Segment::finalName() const {
    const char* extension = params_.flags & QZVWF_WRITEASF ? ".wmv" : ".avi";
    const std::string start = digits(platform::toCalendar(platform::toLocal(start_)));
    for (platform::FileTime end = platform::clock().fileTime();; end += platform::kFileTimeSecond) {
        const std::string name = start + '-' + digits(platform::toCalendar(platform::toLocal(end)));
        // A folder that can no longer be read ends the search, and the renaming then fails.
        std::error_code error;
        if (!fs::exists(platform::joinPath(movieFolder_, name + extension), error) &&
            !fs::exists(platform::joinPath(thumbnailFolder_, name + ".jpg"), error))
            return name + extension;
    }
}

bool Segment::finish() {
    if (!recording_)
        return true;
    recording_->finish(); // what a full disk has cut off is still worth keeping
    const bool isEmpty = recording_->isEmpty(); // its file is a heading that no player opens
    recording_.reset();
    if (isEmpty || sizeOf(temporary_) == 0) {
        std::remove(temporary_.c_str());
        return isEmpty;
    }
    std::error_code error;
    fs::create_directory(movieFolder_, error);
    fs::create_directory(thumbnailFolder_, error);
    const std::string name = finalName();
    if (std::rename(temporary_.c_str(), platform::joinPath(movieFolder_, name).c_str()) != 0)
        return false;
    saveThumbnail(platform::joinPath(thumbnailFolder_, name.substr(0, name.size() - 4) + ".jpg"));
    return true;
}

void Segment::saveThumbnail(const std::string& path) const {
    const SIZE size = params_.video.size;
    std::vector<uint8_t> jpeg = firstPicture_;
    if (firstPicture_.empty())
        jpeg = jpegOfPicture(std::vector<uint8_t>(pictureBytes(size)), size, kThumbnailQuality);
    else if (params_.flags & QZVWF_FEEDRGB24)
        jpeg = jpegOfPicture(firstPicture_, size, kThumbnailQuality);
    if (!jpeg.empty())
        platform::saveFile(path, {reinterpret_cast<const char*>(jpeg.data()), jpeg.size()});
}
