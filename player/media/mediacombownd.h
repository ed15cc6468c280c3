#pragma once

#include "player/library/datactrl.h"
#include "ui/controls/basiccontrols.h"

namespace MEDIATREEWND1 {

/// Offers the folders at the top of the library.
class XS_MEDIACOMBOWND : public COMBOWND2::XS_COMBOWND {
public:
    XS_MEDIACOMBOWND();
    ~XS_MEDIACOMBOWND() override { DestroyWindow(); }

    /// The choice is kept in that section of the ini file, unless its name is empty.
    void Setup(HINSTANCE instance, const char16_t* iniSection, DATACTRL2::DataCtrlHandle& database);

    int GetSelectedFolder() const; ///< kNoItem for none
    /// The present choice is the one to keep.
    int RememberSelection() { return remembered_ = GetCurSel(); }

private:
    void onCreate();
    void onDestroy();

    DATACTRL2::CK_DATACTRL database_;
    INT_LIST folders_;
    WSTRING iniSection_;
    int remembered_ = 0;
};

} // namespace MEDIATREEWND1
