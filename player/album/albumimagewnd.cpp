#include "player/album/albumimagewnd.h"

#include "base/program.h"
#include "platform/window/accessible.h"
#include "player/album/imagereadctrl.h"

namespace ALBUMIMAGEWND1 {

namespace {

enum Control { kPreviousId = 100, kNextId = 101 };
constexpr int kTextPrevious = 300200, kTextNext = 300201;
constexpr int kMargin = 5;

} // namespace

XS_ALBUMIMAGEWND::XS_ALBUMIMAGEWND() {
    AddCallback(WM_CREATE, &XS_ALBUMIMAGEWND::onCreate);
    AddCallback(WM_SIZE, &XS_ALBUMIMAGEWND::onSize);
    AddCommandCallback(kPreviousId, kButtonChecked, &XS_ALBUMIMAGEWND::onPrevious);
    AddCommandCallback(kNextId, kButtonChecked, &XS_ALBUMIMAGEWND::onNext);
}

void XS_ALBUMIMAGEWND::Init(HINSTANCE instance, const TEXTCOLOR_graphobj1& form,
                            COLORREF background, INTERFACECTRL* owner) {
    constexpr auto kShaped = KOVACOMMONCTRLMANAGER1::BUTTON::Sheet::Shaped;
    owner_ = owner;
    form_ = form;
    background_ = background;
    if (previous_.LoadSkin(u"PREV_BUTTON_ALBUMIMAGEWND1", kShaped))
        next_.LoadSkin(u"NEXT_BUTTON_ALBUMIMAGEWND1", kShaped);
    RegisterClass(instance, u"AlbumImageWnd1");
}

void XS_ALBUMIMAGEWND::SetEmptyText(const char16_t* text) {
    emptyText_ = text;
    refresh();
}

void XS_ALBUMIMAGEWND::Show(const char16_t* path) {
    path_ = path;
    const RECT screen = GetWorkArea({}); // the window may grow up to it
    picture_ =
        IMAGEREADCTRL1::IMAGEDATA({screen.width(), screen.height()}, GetWindowScale(GetHwnd()))
            .Read(path);
    refresh();
}

void XS_ALBUMIMAGEWND::Clear() {
    picture_ = {};
    refresh();
}

void XS_ALBUMIMAGEWND::onCreate() {
    previous_.Create(this, ImageButtonKind::Push, GetMessageText(kTextPrevious), 0, 0, kPreviousId);
    next_.Create(this, ImageButtonKind::Push, GetMessageText(kTextNext), 0, 0, kNextId);
}

void XS_ALBUMIMAGEWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    const RECT button = previous_.GetRect();
    const int x = (size.cx - button.width() - next_.GetRect().width()) / 2;
    const int y = size.cy - button.height() - kMargin;
    previous_.Move(x, y);
    next_.Move(x + button.width(), y);
    refresh();
}

void XS_ALBUMIMAGEWND::refresh() {
    if (!IsCreated())
        return;
    SIZE size;
    GetClientSize(&size);
    XS_VIDEO_video3& surface = GetSurface();
    surface.Clear(background_);
    if (picture_.empty())
        surface.DrawText(size.cx / 2, (size.cy - form_.font.GetHeight()) / 2, emptyText_, form_,
                         TextAlign::Center);
    else
        surface.DrawImageFit(picture_.ref(), kMargin, kMargin, size.cx - 2 * kMargin,
                             size.cy - previous_.GetRect().height() - 3 * kMargin);
    Redraw();
    const WSTRING name = picture_.empty() ? emptyText_ : path_.GetFileName();
    SetAccessible(GetHwnd(), {platform::Accessible::Role::Picture, name.GetText()});
}

} // namespace ALBUMIMAGEWND1
