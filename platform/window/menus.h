#pragma once
// Pop-up menus, keys of commands, the picture in the tray.

#include "platform/core/messages.h"
#include "platform/window/drawing/raster.h"

#include <memory>
#include <string>
#include <vector>

namespace platform {

/// A menu that is built once and shown often.
class Menu {
public:
    Menu();
    ~Menu();
    Menu(const Menu&) = delete;
    Menu& operator=(const Menu&) = delete;

    /// `parent` is an item, which becomes a submenu, or -1. Returns the item's index: items and
    /// separators count in the order added.
    int addItem(int parent, const std::u16string& text, int command, bool enabled = true);
    int addSeparator(int parent = -1);
    void setEnabled(int index, bool enabled);

    /// Shows the menu and waits for the choice, while messages go on. 0 when there was none.
    int track(HWND owner, POINT screen);

private:
    struct Data;
    std::unique_ptr<Data> data_;
};

} // namespace platform

constexpr uint8_t FVIRTKEY = 0x01, FNOINVERT = 0x02, FSHIFT = 0x04, FCONTROL = 0x08, FALT = 0x10;
/// Our own: a key that is held counts again and again.
constexpr uint8_t FREPEATS = 0x20;
/// In lParam of WM_KEYDOWN: the key is held, and this is a repeat.
constexpr LPARAM kKeyWasDown = LPARAM(1) << 30;

struct ACCEL {
    uint8_t flags = FVIRTKEY;
    uint16_t key = 0; ///< virtual key, or a character without FVIRTKEY
    int command = 0;
};
/// Sends WM_COMMAND (command, code 1) to the window and answers true when the message is a key of
/// the table, whichever window has the focus. Modifiers have to match exactly. A window that is
/// gone or disabled takes nothing, and a text box with the focus keeps Ctrl+A. The repeats of a
/// held key are taken too, but send nothing without FREPEATS.
bool TranslateAccelerator(HWND window, const std::vector<ACCEL>& table, const MSG& message);

/// The picture in the desktop's tray. Clicks arrive at the window as `message` with the id as
/// wParam and the mouse message as lParam, the press first, then the release. False when the
/// desktop has no tray.
bool ShowTrayIcon(HWND window, uint32_t id, uint32_t message, const platform::Raster& picture,
                  const std::u16string& tip);
/// False while the tray itself is gone.
bool IsTrayIconShown(HWND window, uint32_t id);
bool HideTrayIcon(HWND window, uint32_t id);
