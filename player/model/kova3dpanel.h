#pragma once

#include "components/commonctrl/kovacommonctrlmanager1.h"
#include "player/library/datactrl.h"
#include "player/model/kovadrawwnd1.h"
#include "ui/skin/wndtype1base2.h"

namespace KOVA3DPANEL1 {

class INTERFACECTRL {
public:
    /// `kind` is 0 for a plain note, 1 for a failure.
    virtual void ReportMessage(int kind, const char16_t* text) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// The figure with the four buttons of its camera. It shows while the robot's sensor data arrive.
/// `Register`, then `Create`; it is as large as its picture.
class XS_KOVA3DPANEL : public XS_IMAGEBASE_wndtype1base2, public KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_KOVA3DPANEL();

    /// `owner` may be null.
    void Register(HINSTANCE instance, const CK_KOVA& robot, DATACTRL2::DataCtrlHandle& database,
                  INTERFACECTRL* owner);

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    void onCreate();
    void onButton();
    void chooseMode(size_t button);
    void applySettings();
    bool start3D();
    void showView(bool show);

    INTERFACECTRL* owner_ = nullptr;
    XS_KOVADRAWWND1_kovadrawwnd1 view_;
    std::array<KOVACOMMONCTRLMANAGER1::BUTTON, 4> buttons_;
    DATACTRL2::CK_DATACTRL database_;
};

} // namespace KOVA3DPANEL1
