#pragma once

#include "player/media/file_group.h"
#include "player/media/media_dialog.h"

namespace FILENEWDLG1 {

/// Names a new music folder and fills it from the disk, or makes one of each subfolder there.
class XS_FILENEWDLG : public MediaDialog {
public:
    enum Control { kNameId = 1062, kFolderId = 1063, kBrowseId = 1066, kSubfoldersId = 1067 };

    XS_FILENEWDLG();

    /// The folder of the disk to begin with; null changes nothing.
    void SetPath(const char16_t* folder) { startFolder_.SetText(folder); }
    const ARRAY<FILE_GROUP>& GetGroups() const { return groups_; }

private:
    void onInit() override;
    void onOk() override;
    void onNameChange();
    void onFolderChange();
    void onBrowse();
    void setAutomaticName(const WSTRING& name);
    WSTRING folder() const; ///< as it was typed, or chosen
    void updateControls();

    WSTRING startFolder_, automaticName_;
    bool isUserNamed_ = false;
    ARRAY<FILE_GROUP> groups_;
};

} // namespace FILENEWDLG1
