#include "player/media/file_group.h"

#include "base/program.h"
#include "player/paths/limits.h"
#include "ui/window/filelistdlg1.h"

std::optional<ARRAY<FILE_GROUP>> listMediaFiles(const WndParent& owner, const char16_t* folder,
                                                Subfolders subfolders) {
    FILELISTDLG1::XS_FILELISTDLG listing;
    for (int i = 0; i < GetMediaFileTypeCount(); ++i)
        listing.AddFilter(GetMediaFileType(i));
    listing.Init(folder, subfolders == Subfolders::With ? -1 : 0);
    if (!listing.DoModal(GetLanguageModule(), owner))
        return {};

    ARRAY<FILE_GROUP> groups;
    for (int i = 0; i < listing.GetFolderCount(); ++i) {
        if (listing.GetFileCount(i) == 0)
            continue;
        FILE_GROUP& group = groups.emplace_back();
        WSTRING name, path;
        listing.GetFolder(i, &group.name, &path);
        for (int file = 0; listing.GetFile(i, file, &name, &path); ++file)
            group.files.push_back({path, name.RemoveExtension()});
    }
    return groups;
}
