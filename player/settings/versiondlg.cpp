#include "player/settings/versiondlg.h"

#include "base/program.h"
#include "ui/graphics/imageframes.h"

namespace KOVAVERSIONDLG1 {
namespace {

constexpr int kTextLicences = 180100;
constexpr int kTextId = 100;

// Places in the picture.
constexpr POINT kClosePlace = {384, 12};
constexpr RECT kTextPlace = {24, 154, 396, 216};

IMAGEFRAMES picture(const char16_t* name) {
    IMAGEFRAMES frames;
    frames.LoadResource(GetLanguageModule(), u"PSD", name);
    return frames;
}

} // namespace

XS_VERSIONDLG::XS_VERSIONDLG() {
    AddCallback(WM_INITDIALOG, &XS_VERSIONDLG::addText);
}

bool XS_VERSIONDLG::DoModal(const WndParent& parent) {
    SetBackImage(picture(u"BASE_KOVAVERSIONDLG1").GetImage());
    SetCloseButtonPicture(picture(u"CLOSE_BUTTON_KOVAVERSIONDLG1").GetImage());
    SetCloseButtonPosition(kClosePlace);
    SetFadeSteps(4);
    return XS_VERSIONIMAGEDLG::DoModal(GetInstanceHandle(), parent);
}

void XS_VERSIONDLG::addText() {
    TEXTCOLOR_graphobj1 form(12);
    form.SetTextColor(RGB(92, 104, 117));
    form.backgroundColor = RGB(246, 248, 250); // the picture's ground
    form.transparent = false;
    text_.RegisterClass(GetInstance());
    text_.SetTextForm(form);
    text_.Create(0, WS_CHILD | WS_VISIBLE, GetMessageText(kTextLicences), kTextPlace.left,
                 kTextPlace.top, kTextPlace.width(), kTextPlace.height(), this, kTextId);
}

} // namespace KOVAVERSIONDLG1
