#pragma once

#include "player/panels/actionctrlpanel1.h"
#include "player/panels/controlpanel1.h"
#include "player/panels/imagepanel1.h"
#include "player/panels/neckpanel1.h"

namespace KOVACTRLWND1 {

class INTERFACECTRL : public virtual StatusListener {
public:
    /// A box of the window wants the arrow keys for itself.
    virtual void OnRobotInputFocus(bool isFocused) = 0;
    virtual void SetDance(bool on) = 0;
};

/// The robot's view: camera, actions, head and walking wheel.
class XS_KOVACTRLWND : public XS_WNDCTRL_wndctrl1,
                       private IMAGEPANEL1::INTERFACECTRL,
                       private NECKPANEL1::INTERFACECTRL,
                       private ACTIONCTRLPANEL1::INTERFACECTRL {
public:
    XS_KOVACTRLWND() { AddCallback(WM_CREATE, &XS_KOVACTRLWND::onCreate); }

    void Register(HINSTANCE instance, PanelServices& services, HubHandle hub,
                  KOVACTRLWND1::INTERFACECTRL* owner);
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent, int id) {
        return XS_WNDCTRL_wndctrl1::Create(exStyle, style, x, y, 500, 308, parent, id);
    }

    /// Into the album's folder; it shows no message.
    PhotoResult TakePhoto() override;
    void StartImage() { image_.StartImageIfIdle(); }
    void PressWalkButton(int direction) { wheel_.PressWalkButton(direction); }
    /// A `VIDEOPLAYCTRL1::RecordState`.
    void SetRobotState(int state);
    /// Head, switches and recording are asked for there.
    NECKPANEL1::XS_NECKPANEL& head() { return head_; }

private:
    void onCreate();

    void ReportMessage(int kind, const char16_t* text) override {
        owner_->ReportMessage(kind, text);
    }
    void ImageStateChanged(bool hasMarks) override;
    void Talk(bool on) override { services_->stream->SetMixCapture(on); }
    void DanceMode(bool on) override { owner_->SetDance(on); }
    void OnInputFocus(bool isFocused) override { owner_->OnRobotInputFocus(isFocused); }

    KOVACTRLWND1::INTERFACECTRL* owner_ = nullptr;
    PanelServices* services_ = nullptr;
    HubHandle hub_;
    IMAGEPANEL1::XS_IMAGEPANEL image_;
    ACTIONCTRLPANEL1::XS_ACTIONCTRLPANEL actions_;
    NECKPANEL1::XS_NECKPANEL head_;
    CONTROLPANEL1::XS_CONTROLPANEL wheel_;
};

} // namespace KOVACTRLWND1
