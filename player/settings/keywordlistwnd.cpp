#include "player/settings/keywordlistwnd.h"

#include "platform/window/accessible.h"
#include "player/settings/list_rows.h"

namespace KEYWORDLISTWND1 {
namespace {

enum Text { kTextFace = 200600, kTextKeyword, kTextMotion };
constexpr int kColumnWidth = 170;

} // namespace

XS_KEYWORDLISTWND::XS_KEYWORDLISTWND() {
    AddCallback(WM_CREATE, &XS_KEYWORDLISTWND::onCreate);
    AddCallback(WM_SIZE, &XS_KEYWORDLISTWND::onSize);
    AddCallback(WM_SETFOCUS, &XS_KEYWORDLISTWND::onFocus);
    AddCallback(WM_NOTIFY, &XS_KEYWORDLISTWND::onNotify);
}

void XS_KEYWORDLISTWND::Init(HINSTANCE instance, const KEYWORD_TABLE& keywords,
                             INTERFACECTRL* owner) {
    keywords_ = keywords;
    owner_ = owner;
    list_.RegisterClass(instance);
    list_.SetFont(listFont(kTextFace));
    RegisterClass(instance, u"KeywordListWnd1");
}

void XS_KEYWORDLISTWND::onCreate() {
    list_.Create(WS_EX_CLIENTEDGE, kReportListStyle, 0, 0, 0, 0, this, kListId);
    SetAccessible(list_.GetHwnd(), {.text = GetMessageText(kTextKeyword).GetText()});
    list_.InsertColumn(GetMessageText(kTextKeyword), 0, kColumnWidth);
    list_.InsertColumn(GetMessageText(kTextMotion), 1, kColumnWidth);
    Refresh();
}

void XS_KEYWORDLISTWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    list_.Move(0, 0, size.cx, size.cy);
}

void XS_KEYWORDLISTWND::onNotify() {
    if (owner_ && reinterpret_cast<const NMHDR*>(GetLParam())->code == LVN_ITEMCHANGED)
        owner_->OnListChange(GetControlId());
}

void XS_KEYWORDLISTWND::Refresh() {
    ListRows rows(list_);
    for (int index = 0; const KEYWORD_ENTRY* entry = keywords_.GetAt(index); ++index)
        rows.add({entry->keyword, entry->valid ? entry->motionTitle.GetText() : kNoText});
}

bool XS_KEYWORDLISTWND::AddKeyword(const WSTRING& keyword, int table, int slot, bool replace) {
    const int replaced = keywords_.FindKeyword(keyword);
    if (!keywords_.AddKeyword(keyword, table, slot, replace))
        return false;
    if (replaced != -1)
        list_.DeleteItem(replaced);
    const int last = keywords_.GetCount() - 1;
    list_.SetItemText(keywords_.GetAt(last)->motionTitle, 1, list_.AppendItem(keyword));
    list_.Select(last);
    list_.EnsureVisible(last);
    return true;
}

void XS_KEYWORDLISTWND::RemoveSelected() {
    if (keywords_.RemoveAt(list_.GetSelectedIndex()))
        Refresh();
}

} // namespace KEYWORDLISTWND1
