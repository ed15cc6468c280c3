#pragma once
// Lists of feeds as OPML, the form in which feed readers exchange them. Our own settings travel in
// attributes that begin with "zvk_".

#include "player/library/datactrl.h"

class XMLNODE;

/// Writes the folders and feeds below an item; a folder that has a parent is itself among them.
/// False for an id that is none, and when the file cannot be saved.
bool WriteFeedListFile(const char16_t* path, int itemId, DATACTRL2::DataCtrlHandle& database);

/// Makes new feed items from lists, and hands them out folder by folder.
class FEEDLIST_READER {
public:
    /// Adds the feeds of a file to those that it holds. False only when the file is no list.
    bool Load(const char16_t* path);
    /// Moves the items whose innermost folder has exactly that title (empty: those outside all
    /// folders; null: all) into `items`, which is emptied first. The order is that of the file.
    void TakeEntries(const char16_t* folderName, ARRAY<MediaHandle>* items);

private:
    struct FEEDLIST_ENTRY {
        WSTRING folderName;
        MediaHandle media;
    };
    void readOutlines(const XMLNODE& parent, const WSTRING& folderName);

    ARRAY<FEEDLIST_ENTRY> entries_;
};
