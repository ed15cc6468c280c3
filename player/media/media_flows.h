#pragma once

#include "player/library/datactrl.h"
#include "player/sound/streamctrl.h"
#include "ui/core/wndbase2.h"

struct FILE_ENTRY;

namespace MEDIAPANEL1 {

/// Makes, changes and deletes items of the library. A flow checks its limit, runs one dialog over
/// the window, and then announces all its changes at once. An item of the wrong kind is left alone.
class MediaFlows {
public:
    MediaFlows(const WndParent& window, DATACTRL2::DataCtrlHandle& database, StreamHandle& stream)
        : window_(window), handle_(database), database_(*database), stream_(stream) {}

    /// A new folder takes the place of those with its name. `startFolder`, on the disk, may be
    /// null. False when the dialog was not confirmed.
    bool NewFileGroups(int parent, const char16_t* startFolder);
    void EditFileFolder(int folder);

    void NewSpeechText(int folder);
    /// Its copies in playlists follow.
    void EditSpeechText(int id);

    void NewPlaylist(int folder);
    void EditPlaylist(int playlist);

    void NewRadioFolders(int folder);
    void EditRadioFolder(int id);

    /// `address` may be null.
    void NewFeed(int category, const char16_t* address);
    void EditFeed(int id);

    /// Nothing asks first. The folders of the program stay.
    void DeleteLibraryItem(int id);

private:
    /// False, after the message, when `count` has reached the limit.
    bool hasRoom(int count, int limit, int messageId);
    bool isKind(int id, MediaKind kind) const;
    struct Child {
        int id = kNoItem;  ///< of one that the folder has already
        MediaHandle media; ///< may be empty for such a one, which then stays as it is
    };
    void setChildren(int folder, const std::vector<Child>& children);
    void setFiles(int folder, const ARRAY<FILE_ENTRY>& files);
    void setPlaylist(int playlist, const INT_LIST& items);
    void UpdateSpeechTextCopies(int folder, const KOVAMEDIA2::TTS_MEDIA& edited);
    int categoryIndexOf(int folder) const;
    int categoryAt(int index) const;

    WndParent window_;
    DATACTRL2::DataCtrlHandle& handle_;
    DATACTRL2::XS_DATACTRL& database_;
    StreamHandle& stream_;
};

} // namespace MEDIAPANEL1
