#include "base/folders.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <unistd.h>

namespace {

std::string native(const char16_t* path) {
    return platform::nativePath(std::u16string_view(path));
}

} // namespace

bool FileExists(const char16_t* path) {
    return platform::isFile(platform::findForReading(native(path)));
}

bool RemoveFile(const char16_t* path) {
    return unlink(native(path).c_str()) == 0;
}
bool RemoveFolder(const char16_t* path) {
    return platform::removeFolder(native(path));
}
bool CreateFolderTree(const char16_t* path) {
    return platform::createFolders(native(path));
}

void DeleteFilesMatching(const char16_t* folder, const char16_t* pattern) {
    const std::string path = native(folder);
    if (!path.starts_with('/'))
        return;
    for (const auto& entry : platform::listFolder(path, platform::toUtf8(pattern))) {
        if (!entry.isFolder)
            unlink(platform::joinPath(path, entry.name).c_str());
    }
}

bool ReplaceFileBy(const char16_t* path, const char16_t* newContent) {
    return platform::replaceFile(native(newContent), native(path));
}

WSTRING MakeDatedFileName(const char16_t* folder, const char16_t* prefix,
                          const char16_t* extension) {
    const WSTRING start = WSTRING(prefix).Concat(u"_").Concat(
        platform::formatTime(u"yyyyMMdd_", platform::localNow()).c_str());
    int highest = 0;
    for (const FoundFile& entry : ListFolder(folder, start.Concat(u"*"))) {
        int number = 0;
        const WSTRING digits =
            entry.name.RemoveExtension().view().substr(size_t(start.GetLength()));
        if (digits.ToInt(&number))
            highest = std::max(highest, number);
    }
    char number[16];
    std::snprintf(number, sizeof number, "%04d", highest + 1);
    return JoinPath(
        folder, start.Concat(WSTRING::ConstructFromAnsi(number)).Concat(u".").Concat(extension));
}

WSTRING JoinPath(const char16_t* folder, const char16_t* name) {
    const std::u16string_view text = folder;
    const bool isClosed = text.empty() || text.ends_with(u'/') || text.ends_with(u'\\');
    return WSTRING(folder).Concat(isClosed ? u"" : u"/").Concat(name);
}

ARRAY<FoundFile> ListFolder(const char16_t* folder, const char16_t* pattern) {
    ARRAY<FoundFile> entries;
    for (const auto& entry : platform::listFolder(native(folder), platform::toUtf8(pattern)))
        entries.push_back(
            {platform::toWide(entry.name), entry.isFolder, entry.size, entry.lastWrite});
    return entries;
}
