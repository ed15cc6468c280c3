// How keys move through a dialog.
#include "platform/window/body.h"
#include "platform/window/controls.h"
#include "platform/window/dialog.h"

#include <algorithm>

namespace platform {
namespace {

bool takesPart(HWND control) {
    const Window* window = findWindow(control);
    return window && window->style & WS_VISIBLE && !(window->style & WS_DISABLED);
}

uint32_t buttonKind(HWND control) {
    return SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON
               ? findWindow(control)->style & 0x0F
               : ~0u;
}

/// Of a group of radio buttons the Tab key reaches the one that is chosen.
bool isStop(HWND control) {
    if (!(findWindow(control)->style & WS_TABSTOP))
        return false;
    if (buttonKind(control) != BS_AUTORADIOBUTTON || SendMessage(control, BM_GETCHECK, 0, 0))
        return true;
    const std::vector<HWND> group = groupOf(control);
    return std::none_of(group.begin(), group.end(), [](HWND each) {
        return buttonKind(each) == BS_AUTORADIOBUTTON && SendMessage(each, BM_GETCHECK, 0, 0);
    });
}

void collectStops(HWND parent, std::vector<HWND>& stops) {
    for (const HWND child : GetChildWindows(parent)) {
        if (!takesPart(child))
            continue;
        if (isStop(child))
            stops.push_back(child);
        else if (!bodyOf(child)->control)
            collectStops(child, stops); // a page, a panel
    }
}

void focus(HWND control) {
    SetFocus(control);
    if (const Window* window = findWindow(control);
        window && SendMessage(control, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL &&
        !(window->style & ES_MULTILINE))
        SendMessage(control, EM_SETSEL, 0, -1);
}

void moveInGroup(HWND control, int step) {
    std::vector<HWND> group = groupOf(control);
    std::erase_if(group, [&](HWND each) { return !takesPart(each) || buttonKind(each) == ~0u; });
    const auto self = std::find(group.begin(), group.end(), control);
    if (self == group.end() || group.size() < 2)
        return;
    const auto count = int(group.size());
    const HWND next = group[size_t((int(self - group.begin()) + step + count) % count)];
    SetFocus(next);
    if (buttonKind(next) == BS_AUTORADIOBUTTON)
        SendMessage(next, BM_CLICK, 0, 0);
}

void pressDefault(HWND dialog, HWND focused) {
    const uint32_t kind = focused && IsChild(dialog, focused) ? buttonKind(focused) : ~0u;
    HWND button = kind == BS_PUSHBUTTON || kind == BS_DEFPUSHBUTTON ? focused : 0;
    for (const HWND child : GetChildWindows(dialog))
        if (!button && buttonKind(child) == BS_DEFPUSHBUTTON)
            button = child;
    if (!button)
        button = GetDlgItem(dialog, IDOK);
    if (button && takesPart(button))
        SendMessage(button, BM_CLICK, 0, 0);
    else if (!button)
        SendMessage(dialog, WM_COMMAND, IDOK, 0);
}

/// Alt and the letter that a caption marks with "&".
bool pressMarked(HWND parent, char16_t letter) {
    const std::vector<HWND> children = GetChildWindows(parent);
    for (auto each = children.begin(); each != children.end(); ++each) {
        if (!takesPart(*each))
            continue;
        const std::u16string caption = GetWindowText(*each);
        const size_t mark = caption.find(u'&');
        if (mark != caption.npos && mark + 1 < caption.size() &&
            QChar(caption[mark + 1]).toUpper() == QChar(letter)) {
            if (buttonKind(*each) != ~0u) {
                SetFocus(*each);
                SendMessage(*each, BM_CLICK, 0, 0);
                return true;
            }
            // A label stands for the control behind it.
            const auto next = std::find_if(each + 1, children.end(),
                                           [](HWND c) { return takesPart(c) && isStop(c); });
            if (next != children.end())
                focus(*next);
            return next != children.end();
        }
        if (!bodyOf(*each)->control && pressMarked(*each, letter))
            return true;
    }
    return false;
}

/// With Ctrl, wherever the focus is.
bool turnPage(HWND dialog, int key) {
    if (key != VK_TAB && key != VK_PRIOR && key != VK_NEXT)
        return false;
    const bool goesBack = key == VK_PRIOR || (key == VK_TAB && GetKeyState(VK_SHIFT) < 0);
    for (const HWND child : GetChildWindows(dialog))
        if (takesPart(child) && findWindow(child)->windowClass->name == WC_TABCONTROL) {
            SendMessage(child, WM_KEYDOWN, goesBack ? VK_LEFT : VK_RIGHT, 0);
            return true;
        }
    return false;
}

} // namespace

std::vector<HWND> groupOf(HWND control) {
    const std::vector<HWND> siblings = GetChildWindows(GetParent(control));
    const auto opensGroup = [](HWND each) { return (findWindow(each)->style & WS_GROUP) != 0; };
    const auto self = std::find(siblings.begin(), siblings.end(), control);
    if (self == siblings.end())
        return {};
    auto first = self, last = self + 1;
    while (first != siblings.begin() && !opensGroup(*first))
        --first;
    while (last != siblings.end() && !opensGroup(*last))
        ++last;
    return {first, last};
}

bool handleDialogKey(HWND dialog, const MSG& message) {
    const bool isPlain = message.message == WM_KEYDOWN, isMarked = message.message == WM_SYSKEYDOWN;
    if ((!isPlain && !isMarked) || (message.hwnd != dialog && !IsChild(dialog, message.hwnd)))
        return false;
    // The tabs have the first focus in a sheet, and show it only to somebody who uses the keyboard.
    if (QWidget* widget = ensureWidget(dialog);
        widget && !widget->testAttribute(Qt::WA_KeyboardFocusChange)) {
        widget->setAttribute(Qt::WA_KeyboardFocusChange);
        widget->update();
    }
    const int key = int(message.wParam);
    if (isMarked)
        return key >= '0' && key <= 'Z' && pressMarked(dialog, char16_t(key));
    if (GetKeyState(VK_CONTROL) < 0 && turnPage(dialog, key))
        return true;
    const LRESULT code = SendMessage(message.hwnd, WM_GETDLGCODE, WPARAM(key), 0);
    if (code & DLGC_WANTALLKEYS)
        return false;
    switch (key) {
    case VK_TAB:
        if (code & DLGC_WANTTAB || GetKeyState(VK_CONTROL) < 0)
            return false;
        FocusNextControl(dialog, GetKeyState(VK_SHIFT) < 0);
        return true;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        if (code & DLGC_WANTARROWS)
            return false;
        moveInGroup(message.hwnd, key == VK_LEFT || key == VK_UP ? -1 : 1);
        return true;
    case VK_RETURN:
        pressDefault(dialog, message.hwnd);
        return true;
    case VK_ESCAPE:
        SendMessage(dialog, WM_CLOSE, 0, 0);
        return true;
    }
    return false;
}

} // namespace platform

void FocusNextControl(HWND dialog, bool backwards) {
    std::vector<HWND> stops;
    platform::collectStops(dialog, stops);
    if (stops.empty())
        return;
    if (backwards)
        std::reverse(stops.begin(), stops.end());
    const auto current = std::find(stops.begin(), stops.end(), GetFocus());
    const bool isLast = current == stops.end() || current + 1 == stops.end();
    platform::focus(isLast ? stops.front() : *(current + 1));
}
