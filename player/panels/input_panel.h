#pragma once

#include "player/panels/panel.h"
#include "ui/controls/control.h"

/// Hears when a box that wants the arrow keys for itself gets the focus or loses it.
class InputFocusListener {
public:
    virtual void OnInputFocus(bool isFocused) = 0;

protected:
    ~InputFocusListener() = default;
};

/// What the motion and the chat panel are: a box to choose or type in, and a toggle that plays it.
class InputPanel : public XS_WNDCTRL_wndctrl1 {
protected:
    static constexpr int kBoxId = 100, kToggleId = 101;
    static constexpr int kTimer = 1;

    /// The two codes are the box's own for gaining and losing the focus.
    InputPanel(ui::Control& box, int focusCode, int blurCode);

    void init(const char16_t* togglePicture, int faceText, InputFocusListener* owner);
    /// Where the box goes.
    RECT boxPlace() const;
    /// After the box was made.
    void createToggle(int tipText);

    KOVACOMMONCTRLMANAGER1::BUTTON toggle_;

private:
    void onErase();
    void onShow();
    void onFocus() { owner_->OnInputFocus(true); }
    void onBlur() { owner_->OnInputFocus(false); }

    ui::Control& box_;
    FONTOBJ_fontsys1 font_{12};
    InputFocusListener* owner_ = nullptr;
};
