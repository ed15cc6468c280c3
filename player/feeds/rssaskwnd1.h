#pragma once

#include "base/wstring.h"
#include "ui/skin/imagebutton.h"

namespace RSSASKWND1 {

class INTERFACECTRL {
public:
    virtual void OnAnswer(bool yes) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// A small popup that asks whether a feed shall be read on. It only reports the answer: showing and
/// hiding it (`Show`) is its owner's affair. It comes unasked, and so never takes the keys.
class XS_RSSASKWND : public XS_IMAGEBASE_wndtype1base2 {
public:
    XS_RSSASKWND();

    /// Loads the pictures; there is no window yet. `callback` may be null.
    void Create(HINSTANCE instance, INTERFACECTRL* callback);
    void SetOwner(HWND owner) { owner_ = owner; }
    /// The window lies in the middle of this part of the screen.
    void SetRect(const RECT& area);
    /// Hidden.
    void CreateWnd();
    void SetText(const char16_t* text);

private:
    POINT place() const;
    void drawMessage();

    void onCreate();
    void onShow();
    void onYes() { answer(true); }
    void onNo() { answer(false); }
    void answer(bool yes);

    WndRefTo<XS_IMAGEBUTTON_imagebutton2> yes_, no_;
    INTERFACECTRL* callback_ = nullptr;
    TEXTCOLOR_graphobj1 form_;
    WSTRING text_;
    RECT area_;
    HWND owner_ = 0;
};

} // namespace RSSASKWND1
