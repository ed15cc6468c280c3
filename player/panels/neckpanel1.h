#pragma once

#include "player/panels/panel.h"
#include "ui/skin/xycontrolwnd1.h"

#include <array>

namespace NECKPANEL1 {

class INTERFACECTRL : public virtual StatusListener {
public:
    virtual PhotoResult TakePhoto() = 0;
    /// The computer's microphone goes to the robot's speaker.
    virtual void Talk(bool on) = 0;
    virtual void DanceMode(bool on) = 0;
};

/// What is switched on again after the robot's restart.
struct NeckSwitches {
    bool talks = false, hears = false;
    VIDEOPLAYCTRL1::RecordingState recording;
};

enum HeadStep : int { kHeadUp, kHeadDown, kHeadLeft, kHeadRight, kHeadCenter };

/// The pad that turns the head, and around it the robot's senses: talking, hearing, photo, film.
class XS_NECKPANEL : public SkinPanel,
                     private XYCONTROLWND1::INTERFACECTRL,
                     private KOVACTRLMANAGER1::CK_KOVA,
                     private AUDIOINCTRL1::CK_AUDIOINCTRL {
public:
    enum Button : int { kPhoto, kAlbum, kTalk, kHear, kDance, kRotate, kMovie, kButtonCount };

    XS_NECKPANEL();
    void Register(HINSTANCE instance, PanelServices& services, NECKPANEL1::INTERFACECTRL* owner);

    void MoveHeadStep(int step);
    void ShowNewPhoto();

    // All three go by the film button, and do nothing while it is disabled.
    bool IsRecording() const;
    void SetRecording(bool on);
    void ToggleRecording() { SetRecording(!IsRecording()); }
    /// A `VIDEOPLAYCTRL1::RecordState`.
    void SetRecordingState(int state);
    /// Starts or ends the recording that the robot asks for.
    void ApplyRecordRequest();

    NeckSwitches GetSwitchState() const;
    void SetSwitchState(const NeckSwitches& state);

    void EnableDanceButton(bool enable) { buttons_[kDance].Enable(enable); }
    void SetDanceButtonCheck(bool check) { buttons_[kDance].SetCheck(check); }

private:
    bool LoadSkin();
    void onCreate();
    void onPhoto();
    void onAlbum();
    void onTalk();
    void onHear();
    void onDance() { owner_->DanceMode(buttons_[kDance].GetCheck()); }
    void onRotate();
    void onMovie();

    void OnPadDrag(int, double x, double y) override { moveHead(x, y); }
    void OnPadDragEnd(int, double x, double y) override { moveHead(x, y); }
    void OnPadDragBegin(int, double, double) override { SetFocus(); }
    void OnPadCenter(int, double, double) override { moveHead(0, 0); }
    void OnKovaEvent(int event, int, int, intptr_t data, const int32_t*, const int32_t*) override;
    void OnAudioInEvent(int notice) override;

    void moveHead(double x, double y);
    void followHead();
    void enableHeadControls(bool enable);
    void setConnected(bool isConnected);
    void endTalk();
    void hear(const AUDIO_IN_BLOCK& block);

    NECKPANEL1::INTERFACECTRL* owner_ = nullptr;
    PanelServices* services_ = nullptr;
    XYCONTROLWND1::XS_XYCONTROLWND pad_;
    std::array<KOVACOMMONCTRLMANAGER1::BUTTON, kButtonCount> buttons_;
    CommandKeys keys_;
    bool isConnected_ = false;
};

} // namespace NECKPANEL1
