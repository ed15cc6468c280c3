#pragma once
// The picture that the program shows while it starts.

#include "base/wstring.h"
#include "ui/skin/wndtype1base2.h"

#include <array>
#include <memory>

struct SplashLine {
    WSTRING text;
    TEXTCOLOR_graphobj1 form;
    POINT position;
};

class XS_INITWND_initwnd5 : public XS_IMAGEBASE_wndtype1base2 {
public:
    bool Show(IMAGEREF picture, const SplashLine& first, const SplashLine& second);
    /// Changes the second line, and is on the screen when it returns.
    void SetText(const char16_t* text);

private:
    void drawNow();

    std::array<SplashLine, 2> lines_;
};

/// Closes the splash when it goes.
class SPLASH_HOLDER {
public:
    /// False without a picture: there is no splash then, and `SetText` does nothing.
    bool Show(IMAGEREF picture, const SplashLine& first, const SplashLine& second);
    void SetText(const char16_t* text);
    void Close() { window_.reset(); }

private:
    std::unique_ptr<XS_INITWND_initwnd5> window_;
};
