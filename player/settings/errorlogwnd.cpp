#include "player/settings/errorlogwnd.h"

#include "player/settings/list_rows.h"

namespace ERRORLOGWND1 {
namespace {

enum Text {
    kTextDueTime = 180000,
    kTextName = 180001,
    kTextFace = 180003,
    kTextClear = 180004,
    kTextCaption = 180006,
    kTextTitle = 180007,
};

constexpr int kWindowId = 100;
constexpr POINT kLeastSize = {320, 160};

WSTRING timeText(platform::FileTime time) {
    return platform::formatTime(u"yyyy/MM/dd HH : mm",
                                platform::toCalendar(platform::toLocal(time)));
}

} // namespace

XS_ERRORLOGWND::XS_ERRORLOGWND() {
    AddCallback(WM_CREATE, &XS_ERRORLOGWND::onCreate);
    AddCallback(WM_SIZE, &XS_ERRORLOGWND::onSize);
    AddCallback(WM_GETMINMAXINFO, &XS_ERRORLOGWND::onLeastSize);
    AddCallback(WM_CLOSE, &XS_ERRORLOGWND::clearAndHide);
    AddCommandCallback(kClearId, BN_CLICKED, &XS_ERRORLOGWND::clearAndHide);
}

void XS_ERRORLOGWND::Setup(HINSTANCE instance, DATACTRL2::DataCtrlHandle& database) {
    database.EnsureCreated();
    database_ = database;

    const FONTOBJ_fontsys1 font = listFont(kTextFace);
    list_.RegisterClass(instance, true, 1);
    list_.AddIcon(GetLanguageModule(), u"ICON_0_ERRORLOGWND1");
    list_.SetFont(font);
    button_.RegisterClass(instance);
    button_.SetFont(font);
    caption_.RegisterClass(instance);
    caption_.SetFont(font);
    RegisterClass(instance, u"ErrorLogWnd1", 0, 0, IDC_ARROW, nullptr, HBRUSH(COLOR_BTNFACE + 1),
                  true);
}

bool XS_ERRORLOGWND::Create(int x, int y, int width, int height, const WndParent& parent) {
    return XS_WNDCTRL_wndctrl1::Create(WS_EX_TOOLWINDOW, GetMessageText(kTextTitle),
                                       WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, x, y,
                                       width, height, parent, 0, kWindowId);
}

void XS_ERRORLOGWND::onCreate() {
    list_.Create(WS_EX_CLIENTEDGE, kReportListStyle, 0, 0, 0, 0, this, kEntryListId);
    list_.InsertColumn(GetMessageText(kTextDueTime), 0, 140);
    list_.InsertColumn(GetMessageText(kTextName), 1, 230);
    button_.Create(0, WS_CHILD | WS_VISIBLE, GetMessageText(kTextClear), 0, 0, 0, 0, this,
                   kClearId);
    caption_.Create(0, WS_CHILD | WS_VISIBLE | SS_CENTER | SS_CENTERIMAGE,
                    GetMessageText(kTextCaption), 0, 0, 0, 0, this, kCaptionId);
}

void XS_ERRORLOGWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    caption_.Move(5, 5, size.cx - 10, 40);
    list_.Move(5, 50, size.cx - 10, size.cy - 80);
    button_.Move(size.cx - 65, size.cy - 27, 60, 22);
}

void XS_ERRORLOGWND::onLeastSize() {
    reinterpret_cast<MINMAXINFO*>(GetLParam())->ptMinTrackSize = kLeastSize;
}

void XS_ERRORLOGWND::Refresh() {
    if (!IsCreated())
        return;
    ListRows rows(list_);
    for (int index = 0; index < database_->GetMissedCount(); ++index) {
        const MISSED_ENTRY entry = database_->GetMissedEntry(index);
        rows.add({timeText(entry.dueTime), entry.name}, 0);
    }
}

void XS_ERRORLOGWND::clearAndHide() {
    {
        const DATACTRL2::ChangeBatch batch(*database_, kChangeMissedCleared);
        database_->ClearMissed();
    }
    Refresh();
    Show(false);
}

} // namespace ERRORLOGWND1
