#pragma once

#include "player/camera/kovacamerawnd.h"
#include "player/library/datactrl.h"
#include "player/media/media_dialog.h"
#include "player/media/vprimagewnd.h"
#include "player/paths/limits.h"
#include "ui/skin/xycontrolwnd1.h"

namespace VPREDITDLG1 {

/// The card editor: teaches the robot the card that it sees, lets it forget one, and chooses what a
/// card plays. It ends with the link. `Setup`, then `DoModal`, whose result means nothing.
class XS_VPREDITDLG : public MediaDialog,
                      public KOVACTRLMANAGER1::CK_KOVA,
                      VPRIMAGEWND1::INTERFACECTRL,
                      XYCONTROLWND1::INTERFACECTRL {
public:
    enum Control {
        kCameraId = 101,
        kPadId = 102,
        kFirstCardId = 200,
        kTeachId = 1069,
        kForgetId = 1070,
        kChooseId = 1091,
        kActionId = 1092,
        kCameraPlaceId = 1094,
        kPadPlaceId = 1095,
        kGridPlaceId = 1096,
    };

    XS_VPREDITDLG();

    void Setup(DATACTRL2::DataCtrlHandle& database, const CK_KOVA& robot);

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    void onInit() override;
    void onOk() override {}
    void onCancel() override;
    void OnImageWindowClicked(int controlId) override;
    void OnPadDrag(int, double x, double y) override { turnHead(x, y); }
    void OnPadDragEnd(int, double x, double y) override { turnHead(x, y); }
    void OnPadDragBegin(int, double, double) override {}
    void OnPadCenter(int, double, double) override { turnHead(0, 0); }

    RECT placeOf(int id) const;
    void createPad();
    void createGrid();

    bool isSlot(int slot);
    bool GetCardRegistration(int slot, WSTRING* picture = nullptr);
    void refreshSlot(int slot);
    void select(int slot);
    void updateButtons();
    void turnHead(double x, double y);
    void followHead();

    template <void (XS_VPREDITDLG::*command)(int slot)>
    void run();
    bool confirm(int text);
    void teach(int slot);
    void forget(int slot);
    void choose(int slot);
    void setAction(int slot, int item);

    DATACTRL2::DataCtrlHandle database_;
    KOVACAMERAWND1::XS_KOVACAMERAWND camera_;
    XYCONTROLWND1::XS_XYCONTROLWND pad_;
    std::array<VPRIMAGEWND1::XS_VPRIMAGEWND, GetSubIdCount()> cards_;
    ui::Image receiveImage_;
    int selected_ = 0;
    struct {
        int panMin = -90, panMax = 90, tiltMin = -10, tiltMax = 60;
    } range_;
    bool wasCameraOn_ = false;
    bool isBusy_ = false; ///< with a command, whose loops let clicks and events in
    bool isOpen_ = false;
};

} // namespace VPREDITDLG1
