#pragma once
// Files and folders by path. Reading looks into the user's data first and then beside the program;
// writing and deleting touch the user's files alone.

#include "base/array.h"
#include "platform/text/datetime.h"

/// True for a file, false for a folder or nothing.
bool FileExists(const char16_t* path);
bool RemoveFile(const char16_t* path);
/// Fails when it is not empty.
bool RemoveFolder(const char16_t* path);
/// Makes every missing folder of the path, the last element included.
bool CreateFolderTree(const char16_t* path);
/// Deletes files, not folders, of an absolute folder.
void DeleteFilesMatching(const char16_t* folder, const char16_t* pattern);
/// One takes the place of the other in a single step; also between disks.
bool ReplaceFileBy(const char16_t* path, const char16_t* newContent);

/// A free path such as "<folder>/photo_20050307_0001.jpg": today's date and the number behind the
/// highest one in use.
WSTRING MakeDatedFileName(const char16_t* folder, const char16_t* prefix,
                          const char16_t* extension);
/// With one separator between them.
WSTRING JoinPath(const char16_t* folder, const char16_t* name);

struct FoundFile {
    WSTRING name;
    bool isFolder = false;
    uint64_t size = 0;
    platform::FileTime lastWrite = 0; ///< UTC
};
/// Sorted by name, whatever its case; `pattern` knows "*" and "?".
ARRAY<FoundFile> ListFolder(const char16_t* folder, const char16_t* pattern = u"*");
