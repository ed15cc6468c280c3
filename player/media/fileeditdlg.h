#pragma once

#include "player/media/file_group.h"
#include "player/media/media_dialog.h"
#include "ui/controls/listviewwnd1.h"

namespace FILEEDITDLG1 {

/// Renames a music folder and changes its list of files.
class XS_FILEEDITDLG : public MediaDialog {
public:
    enum Control {
        kFilesId = 100,
        kNameId = 1062,
        kAddFolderId = 1066,
        kRemoveId = 1067,
        kAddFileId = 1068
    };
    enum class Caption { Edit, New };

    XS_FILEEDITDLG();

    void SetFolder(Caption caption, const char16_t* name);
    void AddFile(const char16_t* title, const char16_t* path);
    /// After OK no more files than a folder takes; after Cancel what was given.
    const FILE_GROUP& GetFolder() const { return folder_; }

private:
    void onInit() override;
    void onOk() override;
    void onAddFile();
    void onAddFolder();
    void onRemove();
    void appendRow(const FILE_ENTRY& file);

    Caption caption_ = Caption::Edit;
    XS_LISTVIEWWND_listviewwnd1 list_;
    FILE_GROUP folder_;
};

} // namespace FILEEDITDLG1
