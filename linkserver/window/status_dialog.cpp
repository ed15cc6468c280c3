#include "linkserver/window/status_dialog.h"

#include "linkserver/window/icon.h"
#include "platform/core/process.h"
#include "platform/modules/resource_module.h"
#include "platform/text/unicode.h"
#include "platform/window/controls.h"
#include "platform/window/dialogs.h"
#include "platform/window/window.h"

namespace {

constexpr uintptr_t kRefreshTimer = 555;
constexpr int kAverageCharacter = 7; // pixels
constexpr int kNameText = 107, kLockText = 108;

const char16_t* modeText(uint32_t mode) {
    constexpr const char16_t* kModes[] = {u"UnKnown", u"Autonomy", u"Gain OFF", u"Stable Posture",
                                          u"Shutdonw"};
    return kModes[mode < std::size(kModes) ? mode : 0];
}

} // namespace

CServerStatusDlg::CServerStatusDlg(ServerContext& server, const platform::ResourceModule* resources)
    : server_(server), resources_(resources) {
    dialog_ = CreateDialogParam(HINSTANCE(resources), u"STATUS", 0, dialogProc,
                                reinterpret_cast<LPARAM>(this));
}

CServerStatusDlg::~CServerStatusDlg() {
    if (IsWindow(dialog_))
        DestroyWindow(dialog_);
}

intptr_t CServerStatusDlg::dialogProc(HWND dialog, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        auto* self = reinterpret_cast<CServerStatusDlg*>(lParam);
        SetWindowLongPtr(dialog, GWLP_USERDATA, lParam);
        self->dialog_ = dialog;
        SetWindowIcon(dialog, drawIcon(LinkIcon::Program, 48));
        self->insertColumns();
        return true;
    }
    auto* self = reinterpret_cast<CServerStatusDlg*>(GetWindowLongPtr(dialog, GWLP_USERDATA));
    return self && self->handle(message, wParam);
}

bool CServerStatusDlg::handle(uint32_t message, WPARAM wParam) {
    switch (message) {
    case WM_TIMER:
        refill();
        return true;
    case WM_CLOSE:
        KillTimer(dialog_, kRefreshTimer);
        ShowWindow(dialog_, SW_HIDE);
        return true;
    case WM_COMMAND:
        if (LOWORD(wParam) == kRobots && HIWORD(wParam) == CBN_SELCHANGE)
            refresh();
        else if (LOWORD(wParam) == kClose || LOWORD(wParam) == IDCANCEL)
            return handle(WM_CLOSE, 0);
        return true;
    }
    return false;
}

void CServerStatusDlg::insertColumns() {
    const HWND list = GetDlgItem(dialog_, kClients);
    RECT area;
    GetClientRect(list, &area);
    const int nameWidth = area.width() / kAverageCharacter / 3 * kAverageCharacter + 120;
    const std::pair<int, int> columns[] = {{kNameText, nameWidth},
                                           {kLockText, 10 * kAverageCharacter}};
    for (int i = 0; i < 2; ++i) {
        const std::u16string title = resources_->text(columns[i].first);
        LVCOLUMN column{};
        column.mask = LVCF_TEXT | LVCF_WIDTH;
        column.pszText = title.c_str();
        column.cx = columns[i].second;
        SendMessage(list, LVM_INSERTCOLUMN, WPARAM(i), reinterpret_cast<LPARAM>(&column));
    }
}

void CServerStatusDlg::show() {
    refill();
    SetTimer(dialog_, kRefreshTimer, 1000);
    ShowWindow(dialog_, SW_SHOW);
    SetForegroundWindow(dialog_);
}

void CServerStatusDlg::onRobotConnected(const std::string& host) {
    names_.forget(host);
    if (IsWindowVisible(dialog_))
        refill();
}

/// Controls are only touched for what has changed, else an open box would close each second.
void CServerStatusDlg::refill() {
    std::vector<std::u16string> robots;
    const int chosen = int(SendDlgItemMessage(dialog_, kRobots, CB_GETCURSEL, 0, 0));
    slots_.clear();
    for (int slot = 0; slot < kSlots; ++slot) {
        const ClientRecord& record = server_.state.slot(slot);
        if (record.windowCount == 0)
            continue;
        slots_.push_back(slot);
        robots.push_back(platform::toWide(names_.nameOf(record.host) + "(" + record.host + ")"));
    }
    if (robots != robots_) {
        robots_ = robots;
        SendDlgItemMessage(dialog_, kRobots, CB_RESETCONTENT, 0, 0);
        for (const auto& robot : robots_)
            SendDlgItemMessage(dialog_, kRobots, CB_ADDSTRING, 0,
                               reinterpret_cast<LPARAM>(robot.c_str()));
        const bool still = chosen >= 0 && chosen < int(robots_.size());
        SendDlgItemMessage(dialog_, kRobots, CB_SETCURSEL, WPARAM(still ? chosen : 0), 0);
    }
    refresh();
}

int CServerStatusDlg::chosenSlot() {
    const LRESULT chosen = SendDlgItemMessage(dialog_, kRobots, CB_GETCURSEL, 0, 0);
    return chosen >= 0 && chosen < LRESULT(slots_.size()) ? slots_[size_t(chosen)] : -1;
}

void CServerStatusDlg::refresh() {
    const int slot = chosenSlot();
    const ClientRecord none = firstClientRecord();
    const ClientRecord& record = slot < 0 ? none : server_.state.slot(slot);
    SetWindowText(GetDlgItem(dialog_, kRemote), slot < 0        ? u"UnKnown"
                                                : record.remote ? u"Remote Control"
                                                                : u"Autonomy");
    SetWindowText(GetDlgItem(dialog_, kMode), modeText(record.movementMode));
    SetWindowText(GetDlgItem(dialog_, kHelloCount),
                  platform::toWide(std::to_string(server_.state.block().helloCount)).c_str());
    SendDlgItemMessage(dialog_, kConnection, BM_SETCHECK, slot >= 0, 0);
    SendDlgItemMessage(dialog_, kLock, BM_SETCHECK, record.lock != 0, 0);

    std::vector<std::pair<std::u16string, bool>> clients;
    for (int i = 0; i < record.windowCount; ++i) {
        uint32_t process = 0;
        GetWindowThreadProcessId(record.windows[i], &process);
        std::u16string name = platform::toWide(platform::processName(process));
        if (name.empty())
            name = GetWindowText(record.observers[i]);
        if (!name.empty())
            clients.emplace_back(name, record.lock != 0);
    }
    if (clients == clients_)
        return;
    clients_ = clients;
    const HWND list = GetDlgItem(dialog_, kClients);
    SendMessage(list, LVM_DELETEALLITEMS, 0, 0);
    for (size_t row = 0; row < clients_.size(); ++row) {
        const char16_t* const texts[] = {clients_[row].first.c_str(),
                                         clients_[row].second ? u"Lock" : u"UnLock"};
        for (int column = 0; column < 2; ++column) {
            LVITEM item{};
            item.mask = LVIF_TEXT;
            item.iItem = int(row);
            item.iSubItem = column;
            item.pszText = texts[column];
            SendMessage(list, column == 0 ? LVM_INSERTITEM : LVM_SETITEM, 0,
                        reinterpret_cast<LPARAM>(&item));
        }
    }
}
