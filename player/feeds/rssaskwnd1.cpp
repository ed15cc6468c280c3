#include "player/feeds/rssaskwnd1.h"

#include "base/program.h"
#include "components/commonctrl/kovacommonctrlmanager1.h"

namespace RSSASKWND1 {
namespace {

constexpr int kWindowId = 100;
constexpr int kYesButton = 100, kNoButton = 101;
constexpr int kButtonGap = 14, kMargin = 5;
constexpr int kFontHeight = 12;
constexpr int kTextFontFace = 302100, kTextYesTip = 300508, kTextNoTip = 300509;

} // namespace

XS_RSSASKWND::XS_RSSASKWND() : form_(kFontHeight) {
    form_.font.SetFaceName(GetMessageText(kTextFontFace));
    AddCallback(WM_CREATE, &XS_RSSASKWND::onCreate);
    AddCallback(WM_SHOWWINDOW, &XS_RSSASKWND::onShow);
    AddCommandCallback(kYesButton, kButtonChecked, &XS_RSSASKWND::onYes);
    AddCommandCallback(kNoButton, kButtonChecked, &XS_RSSASKWND::onNo);
}

void XS_RSSASKWND::Create(HINSTANCE instance, INTERFACECTRL* callback) {
    callback_ = callback;
    SetImageWithRegion(LoadSkinImage(u"BASE_RSSASKWND1").ref(), true);
    yes_->SetImageSheet(LoadSkinImage(u"YES_RSSASKWND1").ref(), false);
    no_->SetImageSheet(LoadSkinImage(u"NO_RSSASKWND1").ref(), false);
    yes_->SetToolTipText(GetMessageText(kTextYesTip));
    no_->SetToolTipText(GetMessageText(kTextNoTip));
    yes_->RegisterClass(instance, ImageButtonKind::Push);
    no_->RegisterClass(instance, ImageButtonKind::Push);
    RegisterClass(instance, u"RssAskWnd1");
}

void XS_RSSASKWND::SetRect(const RECT& area) {
    area_ = area;
    SetWindowPos(0, place().x, place().y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void XS_RSSASKWND::CreateWnd() {
    if (!IsCreated())
        XS_IMAGEBASE_wndtype1base2::Create(WS_EX_NOACTIVATE, WS_POPUP | WS_CLIPCHILDREN, place().x,
                                           place().y, owner_, kWindowId);
}

void XS_RSSASKWND::SetText(const char16_t* text) {
    text_ = text;
    if (IsCreated())
        drawMessage();
}

POINT XS_RSSASKWND::place() const {
    SIZE size;
    GetImageSize(&size, GetImage());
    return {area_.left + (area_.width() - size.cx) / 2, area_.top + (area_.height() - size.cy) / 2};
}

void XS_RSSASKWND::drawMessage() {
    SIZE client, button;
    GetClientSize(&client);
    yes_->GetClientSize(&button);
    DrawBackground();
    GetSurface().DrawText(client.cx / 2,
                          (client.cy - button.cy - kFontHeight - 2 * kMargin) / 2 + kMargin, text_,
                          form_, TextAlign::Center);
    Redraw();
}

void XS_RSSASKWND::onCreate() {
    yes_->Create(0, WS_CHILD | WS_VISIBLE, 0, 0, this, kYesButton);
    no_->Create(0, WS_CHILD | WS_VISIBLE, 0, 0, this, kNoButton);

    SIZE client, yes, no;
    GetClientSize(&client);
    yes_->GetClientSize(&yes);
    no_->GetClientSize(&no);
    yes_->Move((client.cx - kButtonGap) / 2 - yes.cx, client.cy - yes.cy - kMargin, yes.cx, yes.cy);
    no_->Move((client.cx + kButtonGap) / 2, client.cy - no.cy - kMargin, no.cx, no.cy);
    drawMessage();
}

void XS_RSSASKWND::onShow() {
    if (GetWParam())
        drawMessage();
}

void XS_RSSASKWND::answer(bool yes) {
    if (callback_)
        callback_->OnAnswer(yes);
}

} // namespace RSSASKWND1
