#pragma once

#include "ui/skin/imagebutton.h"
#include "ui/window/wnddlg1.h"

namespace VERSIONIMAGEDLG2 {

/// A dialog in the shape of a picture, which fades in. It may have a close button; its other
/// controls are made by the derived class.
class XS_VERSIONIMAGEDLG : public XS_WNDDIALOG_wnddlg1 {
public:
    XS_VERSIONIMAGEDLG();

    /// Gives size and shape. The dialog also runs without it.
    void SetBackImage(IMAGEREF image);
    /// One picture for each state, by the rows of a button's sheet.
    void SetCloseButtonImage(int state, IMAGEREF image);
    void SetCloseButtonPicture(IMAGEREF sheet); ///< all of them
    void SetCloseButtonPosition(const POINT& position);
    /// While it is hidden, neither a click nor Esc closes.
    void ShowCloseButton(bool show);
    void SetFadeSteps(int steps); ///< of the opening
    /// While off, `CanClose` is still asked on a click, but only the program closes.
    void SetCloseOnClick(bool close) { closesOnClick_ = close; }
    /// Before it opens, for what the user has not asked for: it takes the keyboard from no other
    /// program and shows only while its owner does. `OnOpened` comes all the same.
    void SetQuiet(bool quiet) { isQuiet_ = quiet; }

    /// True when it ended with 1.
    bool DoModal(HINSTANCE instance, const WndParent& owner);
    void Close(bool result) { End(result); }

    virtual void OnOpened() {} ///< once, when it is fully there
    virtual bool CanClose() { return true; }

private:
    void onInit();
    void onTimer();
    void onPaint();
    void onCloseButton();
    void onEscape();
    void onEnter();
    bool hasOtherControls() const;

    ui::Image back_;
    XS_IMAGEBUTTON_imagebutton2 closeButton_;
    POINT closePosition_;
    bool hasCloseButton_ = true, closesOnClick_ = true, isQuiet_ = false;
    int fadeSteps_ = 20, fadeStep_ = 0;
};

} // namespace VERSIONIMAGEDLG2
