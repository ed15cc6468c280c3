#pragma once

#include "player/media/media_dialog.h"
#include "player/media/mediacombownd.h"
#include "player/media/mediatreewnd.h"

/// A dialog in which items are picked from the library: a box of the top folders, and below it the
/// tree of the chosen one.
class BrowserDialog : public MediaDialog, protected MEDIATREEWND1::INTERFACECTRL {
public:
    static constexpr int kTreeId = 100;

    void SetMediaDatabase(DATACTRL2::DataCtrlHandle& database) { database_.Attach(database); }

protected:
    BrowserDialog(const char16_t* templateName, int boxId);

    /// From `onInit`. The box keeps its choice in that section of the ini file.
    void createBrowser(const char16_t* iniSection, Place box, Place tree, int afterId);
    int pickedItem() const { return tree_.GetSelectedItem(); }
    /// A system folder while nothing is picked.
    MediaKind pickedKind() { return database_->GetItemKind(pickedItem()); }

    DATACTRL2::CK_DATACTRL database_;

private:
    void onFolderChange();

    const int boxId_;
    MEDIATREEWND1::XS_MEDIACOMBOWND box_;
    MEDIATREEWND1::XS_MEDIATREEWND tree_;
};
