#include "player/album/photo_folder.h"

#include "base/days.h"
#include "base/folders.h"
#include "platform/text/unicode.h"
#include "player/paths/paths.h"

#include <algorithm>

namespace {

bool isPhoto(const FoundFile& file) {
    const std::u16string_view name = file.name.view();
    const size_t dot = name.rfind(u'.');
    // In our paths a backslash separates folders, so such a name would stand for another file.
    return !file.isFolder && dot != name.npos && name.find(u'\\') == name.npos &&
           (platform::equalsNoCase(name.substr(dot), u".jpg") ||
            platform::equalsNoCase(name.substr(dot), u".bmp"));
}

} // namespace

PhotoList ScanAlbumPhotos() {
    PhotoList photos;
    for (const FoundFile& file : ListFolder(PathAlbumFolder())) {
        if (!isPhoto(file))
            continue;
        const platform::CalendarTime taken =
            platform::toCalendar(platform::toLocal(file.lastWrite));
        photos.push_back(
            {file.name, days::fromCalendar(taken), taken.hour * 100 + taken.minute, file.size});
    }
    return photos;
}

PhotoList PhotosOfDay(const PhotoList& photos, int day) {
    PhotoList ofDay;
    std::ranges::copy_if(photos, std::back_inserter(ofDay),
                         [&](const PHOTO_ENTRY& photo) { return photo.day == day; });
    std::ranges::stable_sort(ofDay, {}, &PHOTO_ENTRY::time);
    return ofDay;
}

WSTRING GetPhotoPath(const PHOTO_ENTRY& photo) {
    return JoinPath(PathAlbumFolder(), photo.name);
}
