#pragma once

#include "player/panels/panel.h"
#include "ui/skin/infownd1.h"

namespace INFOPANEL1 {

/// The information line of the main window, on its plate.
class XS_INFOPANEL : public SkinPanel {
public:
    XS_INFOPANEL() { AddCallback(WM_CREATE, &XS_INFOPANEL::onCreate); }

    void Register(HINSTANCE instance) {
        loadGround(u"BASE_INFOPANEL1");
        line_.Register(instance, kNoteColor, 12, GetMessageText(kTextFace));
        RegisterClass(instance, u"InfoPanel1");
    }
    void SetText(const char16_t* text, COLORREF color) { line_.SetText(text, color); }
    const WSTRING& GetText() const { return line_.GetText(); }

private:
    static constexpr int kLineId = 100, kTextFace = 150000;

    void onCreate() { line_.CreateWnd(0, kShownChild, 8, 5, 142, 18, this, kLineId); }

    INFOWND1::XS_INFOWND line_;
};

} // namespace INFOPANEL1
