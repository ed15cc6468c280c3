#pragma once

#include "player/media/media_dialog.h"

namespace RADIOURLDLG1 {

/// Asks for an address. The main program never opens it.
class XS_RADIOURLDLG : public MediaDialog {
public:
    enum Control { kAddressId = 1039 };

    XS_RADIOURLDLG() : MediaDialog(u"IDD_RADIOURLDLG1") {}
    const WSTRING& GetUrl() const { return url_; }

private:
    void onOk() override {
        constexpr size_t kMostBytes = 259;
        url_ = textWithin(kAddressId, kMostBytes);
        accept();
    }

    WSTRING url_;
};

} // namespace RADIOURLDLG1
