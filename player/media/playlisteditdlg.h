#pragma once

#include "player/media/browser_dialog.h"
#include "player/media/medialistwnd.h"

namespace PLAYLISTEDITDLG1 {

/// Names a playlist and puts its items together.
class XS_PLAYLISTEDITDLG : public BrowserDialog, private MEDIALISTWND1::INTERFACECTRL {
public:
    enum Control {
        kListId = 101,
        kFoldersId,
        kNameId = 1065,
        kDownId = 1067,
        kUpId,
        kRemoveId,
        kAddId
    };

    XS_PLAYLISTEDITDLG();

    void Init(DATACTRL2::DataCtrlHandle& database, const char16_t* name, const INT_LIST& items);
    const WSTRING& GetName() const { return name_; }
    /// In the order of playing; an item may come more than once.
    const INT_LIST& GetItems() const { return list_.GetItemList(); }

private:
    void onInit() override;
    void onOk() override;
    void onButton();
    void OnSelectionChange(int) override { updateButtons(); }
    void OnListChange(int) override { updateButtons(); }
    void updateButtons();
    bool canAdd();

    MEDIALISTWND1::XS_MEDIALISTWND list_;
    WSTRING name_;
};

} // namespace PLAYLISTEDITDLG1
