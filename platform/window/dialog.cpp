// Dialogs: made from templates, run in a loop of their own.
#include "platform/window/dialog.h"

#include "platform/window/body.h"
#include "platform/window/controls.h"
#include "platform/window/dialog_template.h"
#include "platform/window/modal_loop.h"

#include <QApplication>
#include <QWindow>

#include <algorithm>

namespace platform {
namespace {

struct Dialog {
    DLGPROC proc = nullptr;
    bool isEnded = false;
    intptr_t result = 0;
};

std::map<HWND, Dialog>& dialogs() {
    static auto* everlasting = new std::map<HWND, Dialog>;
    return *everlasting;
}

Dialog* find(HWND window) {
    const auto found = dialogs().find(window);
    return found == dialogs().end() ? nullptr : &found->second;
}

LRESULT answerByDefault(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CLOSE: {
        const HWND cancel = GetDlgItem(window, IDCANCEL);
        if (!cancel || IsWindowEnabled(cancel))
            SendMessage(window, WM_COMMAND, IDCANCEL, LPARAM(cancel));
        return 0;
    }
    case WM_SETFOCUS:
        FocusNextControl(window, false);
        return 0;
    case WM_NCDESTROY:
        dialogs().erase(window);
        break;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

LRESULT dialogWindowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    const Dialog* dialog = find(window);
    if (!dialog || !dialog->proc)
        return answerByDefault(window, message, wParam, lParam);
    const intptr_t outer = SetWindowLongPtr(window, DWLP_MSGRESULT, 0);
    const intptr_t handled = dialog->proc(window, message, wParam, lParam);
    const intptr_t answer = SetWindowLongPtr(window, DWLP_MSGRESULT, outer);
    if (message == WM_INITDIALOG)
        return handled;
    if (handled && message != WM_NCDESTROY)
        return answer;
    return answerByDefault(window, message, wParam, lParam);
}

const bool isRegistered = RegisterClass({.name = u"DialogWnd",
                                         .proc = dialogWindowProc,
                                         .style = CS_DBLCLKS,
                                         .background = COLOR_BTNFACE + 1});

void addItem(HWND dialog, const DialogTemplate::Item& item, HINSTANCE module) {
    const RECT& r = item.place;
    const HWND made = CreateWindowEx(item.exStyle, item.windowClass.c_str(), item.text.c_str(),
                                     item.style | WS_CHILD, r.left, r.top, r.width(), r.height(),
                                     dialog, item.id, module, nullptr);
    if (!made)
        return;
    for (const QString& entry : item.entries)
        SendMessage(made, CB_ADDSTRING, 0, LPARAM(fromQt(entry).c_str()));
    if (item.limit > 0)
        SendMessage(made, EM_LIMITTEXT, WPARAM(item.limit), 0);
    if (item.range && item.windowClass == PROGRESS_CLASS) {
        SendMessage(made, PBM_SETRANGE32, WPARAM(item.range->first), item.range->second);
    } else if (item.range && item.windowClass == UPDOWN_CLASS) {
        SendMessage(made, UDM_SETRANGE32, WPARAM(item.range->first), item.range->second);
    } else if (item.range && item.windowClass == TRACKBAR_CLASS) {
        SendMessage(made, TBM_SETRANGEMIN, 0, item.range->first);
        SendMessage(made, TBM_SETRANGEMAX, 0, item.range->second);
    }
}

/// For a dialog that the user has not asked for.
void followOwner(HWND window, HWND owner) {
    const bool shows = !owner || CanWindowBeSeen(owner);
    if (shows == IsWindowVisible(window))
        return;
    ShowWindow(window, shows ? SW_SHOWNA : SW_HIDE);
    if (shows && owner && GetActiveWindow() == owner)
        SetActiveWindow(window);
}

/// A message or a file dialog that is open already would keep the front and all input, though its
/// answer is not heard before the newer dialog has ended.
void comeBeforeQtDialog(HWND window) {
    QWidget* older = QApplication::activeModalWidget();
    QWidget* widget = older ? ensureWidget(window) : nullptr;
    if (!widget)
        return;
    widget->setWindowModality(Qt::ApplicationModal);
    widget->winId(); // makes its handle
    widget->windowHandle()->setTransientParent(older->windowHandle());
}

intptr_t runDialog(HWND window, HWND owner) {
    if (!window)
        return -1;
    intptr_t result = 0;
    const auto isDone = [&] {
        const Dialog* dialog = find(window);
        if (dialog && dialog->isEnded)
            result = dialog->result;
        return !dialog || dialog->isEnded;
    };
    runModal(window, owner, isDone);
    return result;
}

} // namespace

HWND createDialog(const DialogTemplate& form, HINSTANCE module, HWND parent, bool isPage,
                  DLGPROC proc, LPARAM initParam) {
    const uint32_t style = isPage       ? WS_CHILD
                           : form.style ? form.style
                                        : WS_POPUP | WS_CAPTION | WS_SYSMENU;
    const HWND window = CreateWindowEx(
        form.exStyle, u"DialogWnd", form.title.c_str(), style & ~WS_VISIBLE, 0, 0, form.size.cx,
        form.size.cy, isPage ? parent : GetTopLevelWindow(parent), 0, module, nullptr);
    if (!window)
        return 0;
    if (Body* body = bodyOf(window))
        body->formName = toQt(form.name);
    if (!isPage)
        placeOver(window, parent);
    for (const DialogTemplate::Item& item : form.items)
        addItem(window, item, module);
    dialogs()[window].proc = proc;
    // The first control gets the focus when the dialog shows, unless a handler gives it away.
    SendMessage(window, WM_INITDIALOG, 0, initParam);
    return IsWindow(window) ? window : 0;
}

void placeOver(HWND window, HWND owner) {
    RECT own, over;
    GetWindowRect(window, &own);
    owner = GetTopLevelWindow(owner);
    const RECT screen =
        GetWorkArea(GetWindowRect(owner, &over) ? POINT{over.left, over.top} : POINT());
    if (!owner || !IsWindowVisible(owner))
        over = screen;
    const int x = over.left + (over.width() - own.width()) / 2;
    const int y = over.top + (over.height() - own.height()) / 2;
    SetWindowPos(window, 0, std::max(std::min(x, screen.right - own.width()), screen.left),
                 std::max(std::min(y, screen.bottom - own.height()), screen.top), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool runModal(HWND window, HWND owner, const std::function<bool()>& isDone) {
    owner = GetTopLevelWindow(owner);
    const bool wasEnabled = owner && !EnableWindow(owner, false);
    const bool isQuiet = GetWindowLongPtr(window, GWL_EXSTYLE) & WS_EX_NOACTIVATE;
    if (QWidget* widget = isQuiet ? ensureWidget(window) : nullptr)
        widget->setWindowFlag(Qt::WindowDoesNotAcceptFocus, false); // its owner hears no key
    if (!isDone() && !isQuiet && !IsWindowVisible(window)) {
        comeBeforeQtDialog(window);
        ShowWindow(window, SW_SHOW);
    }
    ModalLoop loop;
    bool goesOn = true;
    while (!isDone() && !loop.isCancelled()) {
        if (isQuiet)
            followOwner(window, owner);
        MSG message;
        if (!GetMessage(&message)) {
            PostQuitMessage(int(message.wParam)); // for the loop around
            goesOn = false;
            break;
        }
        if (handleDialogKey(window, message))
            continue;
        TranslateMessage(message);
        DispatchMessage(message);
    }
    if (loop.isCancelled() && !isDone()) {
        loop.beginLeaving();
        SendMessage(window, WM_COMMAND, IDCANCEL, 0);
        isDone(); // takes the result
    }
    // The owner first, so that the activation finds it enabled.
    if (wasEnabled)
        EnableWindow(owner, true);
    DestroyWindow(window);
    return goesOn;
}

} // namespace platform

using namespace platform;

intptr_t DialogBoxParam(HINSTANCE module, const char16_t* templateName, HWND owner, DLGPROC proc,
                        LPARAM initParam) {
    return runDialog(CreateDialogParam(module, templateName, owner, proc, initParam), owner);
}

intptr_t DialogBoxPlain(HINSTANCE module, uint32_t exStyle, int width, int height, HWND owner,
                        DLGPROC proc, LPARAM initParam) {
    const DialogTemplate form = {.style = WS_POPUP, .exStyle = exStyle, .size = {width, height}};
    return runDialog(createDialog(form, module, owner, false, proc, initParam), owner);
}

HWND CreateDialogParam(HINSTANCE module, const char16_t* templateName, HWND owner, DLGPROC proc,
                       LPARAM initParam) {
    const auto form = DialogTemplate::load(module, templateName);
    return form ? createDialog(*form, module, owner, false, proc, initParam) : 0;
}

bool EndDialog(HWND window, intptr_t result) {
    Dialog* dialog = find(window);
    if (!dialog)
        return false;
    dialog->isEnded = true;
    dialog->result = result;
    PostMessage(window, WM_NULL, 0, 0); // the loop may be waiting
    return true;
}

bool IsDialogMessage(HWND dialog, const MSG& message) {
    if (!dialog || (message.hwnd != dialog && !IsChild(dialog, message.hwnd)))
        return false;
    if (!handleDialogKey(dialog, message)) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return true;
}

HWND GetDlgItem(HWND dialog, int id) {
    for (const HWND child : GetChildWindows(dialog))
        if (const Window* window = findWindow(child); window && window->id == id)
            return child;
    return 0;
}

LRESULT SendDlgItemMessage(HWND dialog, int id, uint32_t message, WPARAM wParam, LPARAM lParam) {
    return SendMessage(GetDlgItem(dialog, id), message, wParam, lParam);
}
