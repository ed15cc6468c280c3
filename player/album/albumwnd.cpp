#include "player/album/albumwnd.h"

#include "base/program.h"
#include "player/album/album_text.h"

namespace ALBUMWND1 {

namespace {

constexpr int kTextPhotos = 171900, kTextMovies = 171901, kTextTitle = 171902, kTextFace = 171903;
constexpr const char16_t* kName = u"AlbumWnd1"; // of the class, and in the ini file
constexpr SIZE kSmallest = {574, 583};
constexpr int kMargin = 5;

} // namespace

XS_ALBUMWND::XS_ALBUMWND() {
    AddCallback(WM_CREATE, &XS_ALBUMWND::onCreate);
    AddCallback(WM_SIZE, &XS_ALBUMWND::onSize);
    AddCallback(WM_NOTIFY, &XS_ALBUMWND::onNotify);
    AddCallback(WM_ACTIVATE, &XS_ALBUMWND::onActivate);
    AddCallback(WM_SHOWWINDOW, &XS_ALBUMWND::onShow);
    AddCallback(WM_CLOSE, &XS_ALBUMWND::onClose);
    AddCallback(WM_GETMINMAXINFO, &XS_ALBUMWND::onLimits);
    AddCallback(WM_DESTROY, &XS_ALBUMWND::onDestroy);
}

XS_ALBUMWND::~XS_ALBUMWND() {
    owner_ = nullptr;
    DestroyWindow(); // while the pages are still there
}

void XS_ALBUMWND::Init(HINSTANCE instance, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
                       ALBUMWND1::INTERFACECTRL* owner) {
    owner_ = owner;
    movies_.Init(instance, database, this);
    photos_.Init(instance, [this](bool hasFocus) { ListFocusChanged(hasFocus); });
    RegisterClass(instance, kName, 0, 0, IDC_ARROW, nullptr, COLOR_BTNFACE + 1, true);
}

bool XS_ALBUMWND::Create(const WndParent& parent) {
    const RECT area = GetWorkArea({});
    const int x = area.left + (area.width() - kSmallest.cx) / 2;
    const int y = area.top + (area.height() - kSmallest.cy) / 2;
    if (!XS_WNDCTRL_wndctrl1::Create(0, GetMessageText(kTextTitle),
                                     WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, x, y,
                                     kSmallest.cx, kSmallest.cy, parent, 0, 0))
        return false;
    SetWindowIcon(GetHwnd(), LoadSkinImage(u"AAMAIN_MAINWND1").raster());
    RestorePlacement(kName, 1, SW_HIDE, x, y, x + kSmallest.cx, y + kSmallest.cy);
    FitToWorkArea();
    return true;
}

/// While nobody sees them, no photo is decoded.
void XS_ALBUMWND::RefreshPhotos(bool selectNewest) {
    if (IsWindowVisible(GetHwnd()))
        photos_.Refresh(selectNewest);
    else
        selectsNewest_ |= selectNewest;
}

void XS_ALBUMWND::FinishCopies(bool tellsFailure) {
    photos_.FinishCopy(tellsFailure);
    movies_.FinishCopy(tellsFailure);
}

/// The album covers the camera's picture, so the arrow keys are its own wherever its focus is.
void XS_ALBUMWND::ListFocusChanged(bool hasFocus) {
    if (owner_)
        owner_->ListFocusChanged(hasFocus || GetActiveWindow() == GetHwnd());
}

void XS_ALBUMWND::OpenSettings() {
    if (owner_)
        owner_->OpenSettings();
}

void XS_ALBUMWND::onCreate() {
    tabs_ = CreateWindowEx(0, WC_TABCONTROL, u"", WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, 0, 0,
                           0, GetHwnd(), kTabsId, GetInstance(), nullptr);
    SendMessage(tabs_, WM_SETFONT, WPARAM(MakeAlbumForm(kTextFace).font.GetHandle()), 1);
    WPARAM index = 0;
    for (const int text : {kTextPhotos, kTextMovies}) {
        const WSTRING title = GetMessageText(text);
        const TCITEM tab = {.mask = TCIF_TEXT, .pszText = title};
        SendMessage(tabs_, TCM_INSERTITEM, index++, reinterpret_cast<LPARAM>(&tab));
    }
    photos_.Create(0, WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, this, kPhotosId);
    movies_.Create(0, WS_CHILD, 0, 0, 0, 0, this, kMoviesId);
}

void XS_ALBUMWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    if (size.cx < 1 || size.cy < 1)
        return;
    RECT area = {kMargin, kMargin, size.cx - kMargin, size.cy - kMargin};
    MoveWindow(tabs_, area.left, area.top, area.width(), area.height());
    SendMessage(tabs_, TCM_ADJUSTRECT, 0, reinterpret_cast<LPARAM>(&area));
    photos_.Move(area.left, area.top, area.width(), area.height());
    movies_.Move(area.left, area.top, area.width(), area.height());
}

void XS_ALBUMWND::onNotify() {
    if (reinterpret_cast<const NMHDR*>(GetLParam())->code != TCN_SELCHANGE)
        return;
    const bool showsPhotos = SendMessage(tabs_, TCM_GETCURSEL, 0, 0) == 0;
    takeFocusFromLists();
    photos_.Show(showsPhotos);
    movies_.Show(!showsPhotos);
}

void XS_ALBUMWND::onShow() {
    if (GetWParam())
        photos_.Refresh(std::exchange(selectsNewest_, false)); // others may have changed the folder
    else
        takeFocusFromLists();
}

/// A hidden list would keep the keys from the robot.
void XS_ALBUMWND::takeFocusFromLists() {
    if (photos_.HasListFocus() || movies_.HasListFocus())
        SetFocus();
}

void XS_ALBUMWND::onLimits() {
    reinterpret_cast<MINMAXINFO*>(GetLParam())->ptMinTrackSize = {kSmallest.cx, kSmallest.cy};
}

void XS_ALBUMWND::onDestroy() {
    SavePlacement(kName);
}

} // namespace ALBUMWND1
