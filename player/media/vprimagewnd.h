#pragma once

#include "base/wstring.h"
#include "ui/skin/wndtype1base2.h"

namespace VPRIMAGEWND1 {

class INTERFACECTRL {
public:
    /// Also for the space key.
    virtual void OnImageWindowClicked(int controlId) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// One of the robot's places for a card: the picture that it was taught, or a caption.
class XS_VPRIMAGEWND : public XS_VIDEOWND_wndtype1base1 {
public:
    XS_VPRIMAGEWND();

    void Init(HINSTANCE instance, INTERFACECTRL* owner);
    /// What blinks while the robot sees the card.
    void SetReceiveImage(IMAGEREF image) { receiveImage_ = ui::Image(image); }
    void SetCaption(const char16_t* caption);
    void SetSelected(bool isSelected);
    bool IsSelected() const { return isSelected_; }

    /// A file that is no picture clears it.
    void LoadImageFile(const char16_t* path);
    /// The blinking ends too.
    void ClearImage();
    bool HasImage() const { return !image_.empty(); }
    /// A blink that has begun runs to its end.
    void SetReceiving(bool isReceiving);

private:
    void refresh();
    void onClick();
    void onKey();
    void onTimer();
    void stopBlinking();

    INTERFACECTRL* owner_ = nullptr;
    TEXTCOLOR_graphobj1 form_;
    WSTRING caption_;
    ui::Image image_, receiveImage_;
    bool isSelected_ = false, isReceiving_ = false, isBlinking_ = false;
    int phase_ = 0;
};

} // namespace VPRIMAGEWND1
