#pragma once

#include "player/media/media_dialog.h"

namespace NEWFOLDERDLG1 {

/// Asks for the name of a folder.
class XS_NEWFOLDERDLG : public MediaDialog {
public:
    enum Control { kNameId = 1060 };

    XS_NEWFOLDERDLG();

    void SetName(const char16_t* name) { name_ = name; }
    const WSTRING& GetName() const { return name_; }

private:
    void onInit() override;
    void onOk() override;
    void updateOk() { EnableItem(IDOK, hasText(kNameId)); }

    WSTRING name_;
};

} // namespace NEWFOLDERDLG1
