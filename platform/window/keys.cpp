#include "platform/window/keys.h"

#include "platform/window/window.h"

#include <QGuiApplication>
#include <QKeyEvent>

// Last: it defines words that Qt uses as names.
#include <X11/XKBlib.h>

namespace platform {
namespace {

struct Pair {
    Qt::Key qt;
    int virtualKey;
};

constexpr Pair kPairs[] = {
    {Qt::Key_Backspace, VK_BACK},   {Qt::Key_Tab, VK_TAB},        {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Return, VK_RETURN},    {Qt::Key_Enter, VK_RETURN},   {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL},  {Qt::Key_Alt, VK_MENU},       {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_CapsLock, VK_CAPITAL}, {Qt::Key_Escape, VK_ESCAPE},  {Qt::Key_Space, VK_SPACE},
    {Qt::Key_PageUp, VK_PRIOR},     {Qt::Key_PageDown, VK_NEXT},  {Qt::Key_End, VK_END},
    {Qt::Key_Home, VK_HOME},        {Qt::Key_Left, VK_LEFT},      {Qt::Key_Up, VK_UP},
    {Qt::Key_Right, VK_RIGHT},      {Qt::Key_Down, VK_DOWN},      {Qt::Key_Insert, VK_INSERT},
    {Qt::Key_Delete, VK_DELETE},    {Qt::Key_Menu, VK_APPS},      {Qt::Key_Asterisk, VK_MULTIPLY},
    {Qt::Key_Plus, VK_ADD},         {Qt::Key_Minus, VK_SUBTRACT}, {Qt::Key_Slash, VK_DIVIDE},
};

} // namespace

int virtualKeyOf(const QKeyEvent& event) {
    const int key = event.key();
    if (event.modifiers() & Qt::KeypadModifier) {
        if (key >= Qt::Key_0 && key <= Qt::Key_9)
            return VK_NUMPAD0 + key - Qt::Key_0;
        if (key == Qt::Key_Period || key == Qt::Key_Comma)
            return VK_DECIMAL;
    }
    if ((key >= Qt::Key_0 && key <= Qt::Key_9) || (key >= Qt::Key_A && key <= Qt::Key_Z))
        return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12)
        return VK_F1 + key - Qt::Key_F1;
    for (const Pair& pair : kPairs)
        if (pair.qt == key)
            return pair.virtualKey;
    return 0;
}

Qt::Key qtKeyOf(int virtualKey) {
    if ((virtualKey >= '0' && virtualKey <= '9') || (virtualKey >= 'A' && virtualKey <= 'Z'))
        return Qt::Key(virtualKey);
    if (virtualKey >= VK_F1 && virtualKey <= VK_F12)
        return Qt::Key(Qt::Key_F1 + virtualKey - VK_F1);
    if (virtualKey >= VK_NUMPAD0 && virtualKey <= VK_NUMPAD9)
        return Qt::Key(Qt::Key_0 + virtualKey - VK_NUMPAD0);
    for (const Pair& pair : kPairs)
        if (pair.virtualKey == virtualKey)
            return pair.qt;
    return Qt::Key_unknown;
}

void askForTrueKeyReleases() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (x11 && x11->display())
        XkbSetDetectableAutoRepeat(x11->display(), True, nullptr);
}

} // namespace platform
