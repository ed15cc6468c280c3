#pragma once

#include "player/media/browser_dialog.h"

namespace ACTIONSELECTDLG1 {

/// Picks what a calendar entry or a card plays: `SetMediaDatabase`, `DoModal`, `GetSelection`.
class XS_ACTIONSELECTDLG : public BrowserDialog {
public:
    static constexpr int kFoldersId = 101;

    XS_ACTIONSELECTDLG() : BrowserDialog(u"IDD_ACTIONSELECTDLG1", kFoldersId) {}

    /// Neither a folder of the program nor a single station; kNoItem unless it was ended with OK.
    int GetSelection() const { return selection_; }

private:
    void onInit() override;
    void onOk() override;
    void OnSelectionChange(int controlId) override;
    bool isActionPicked();

    int selection_ = kNoItem;
};

} // namespace ACTIONSELECTDLG1
