#pragma once
// Visible windows: showing, placing, painting, input. All of it belongs to the thread that made
// the window. Sizes are logical pixels. A window's rectangle does not count the frame that the
// desktop draws round it, so a top-level window is as large as its client area.
//
// A window has a picture of its own: whatever is drawn on a device context, inside WM_PAINT or at
// any other time, stays there until it is drawn over. Where nothing was drawn, the parent shows.

#include "platform/core/messages.h"
#include "platform/window/drawing/device_context.h"

#include <string>
#include <vector>

// --- messages ----------------------------------------------------------------------------------

constexpr uint32_t
    WM_ACTIVATE = 0x0006,
    WM_SETFOCUS = 0x0007, WM_KILLFOCUS = 0x0008, WM_ENABLE = 0x000A, WM_PAINT = 0x000F,
    WM_QUERYENDSESSION = 0x0011,
    WM_ERASEBKGND = 0x0014, ///< wParam: HDC
    WM_ENDSESSION = 0x0016, WM_SHOWWINDOW = 0x0018, WM_ACTIVATEAPP = 0x001C,
    WM_CANCELMODE =
        0x001F, ///< a dialog, menu or drag begins: what is held will not be heard ending
    WM_GETMINMAXINFO = 0x0024, WM_DRAWITEM = 0x002B, WM_MEASUREITEM = 0x002C,
    WM_SETFONT = 0x0030, ///< wParam: HFONT, lParam: redraw
    WM_GETFONT = 0x0031, WM_NOTIFY = 0x004E,
    WM_CONTEXTMENU = 0x007B, ///< lParam: screen position, -1 from the keyboard
    WM_GETDLGCODE = 0x0087, WM_KEYDOWN = 0x0100, WM_KEYUP = 0x0101, WM_CHAR = 0x0102,
    WM_SYSKEYDOWN = 0x0104, WM_SYSKEYUP = 0x0105, WM_INITDIALOG = 0x0110, WM_HSCROLL = 0x0114,
    WM_VSCROLL = 0x0115, WM_MOUSEMOVE = 0x0200, WM_LBUTTONDOWN = 0x0201, WM_LBUTTONUP = 0x0202,
    WM_LBUTTONDBLCLK = 0x0203, WM_RBUTTONDOWN = 0x0204, WM_RBUTTONUP = 0x0205,
    WM_RBUTTONDBLCLK = 0x0206, WM_MBUTTONDOWN = 0x0207, WM_MBUTTONUP = 0x0208,
    WM_MBUTTONDBLCLK = 0x0209, WM_MOUSEWHEEL = 0x020A, WM_CAPTURECHANGED = 0x0215,
    WM_POWERBROADCAST = 0x0218,
    WM_DROPFILES = 0x0233, ///< wParam: const std::vector<std::u16string>*, valid during the call
    WM_IME_CHAR = 0x0286,  ///< a unit of a text that an input method has finished
    WM_MOUSELEAVE = 0x02A3, WM_CUT = 0x0300, WM_COPY = 0x0301, WM_PASTE = 0x0302, WM_CLEAR = 0x0303,
    WM_UNDO = 0x0304;

/// wParam of WM_SIZE. A minimised window keeps the size that it comes back with.
constexpr WPARAM SIZE_RESTORED = 0, SIZE_MINIMIZED = 1, SIZE_MAXIMIZED = 2;
/// wParam of WM_POWERBROADCAST.
constexpr uint32_t PBT_APMSUSPEND = 4, PBT_APMRESUMESUSPEND = 7;

constexpr uint16_t LOWORD(uintptr_t value) {
    return value & 0xFFFF;
}
constexpr uint16_t HIWORD(uintptr_t value) {
    return value >> 16 & 0xFFFF;
}
constexpr LPARAM MAKELPARAM(int low, int high) {
    return static_cast<int32_t>((low & 0xFFFF) | static_cast<uint32_t>(high & 0xFFFF) << 16);
}
/// Signed, as pointer positions left of or above a window are.
constexpr int GET_X_LPARAM(LPARAM value) {
    return static_cast<int16_t>(value & 0xFFFF);
}
constexpr int GET_Y_LPARAM(LPARAM value) {
    return static_cast<int16_t>(value >> 16 & 0xFFFF);
}

// --- styles ------------------------------------------------------------------------------------

constexpr uint32_t WS_MINIMIZE = 0x20000000,
                   WS_CLIPSIBLINGS =
                       0x04000000, ///< without effect: windows never paint over each other
    WS_CLIPCHILDREN = 0x02000000,  ///< likewise
    WS_MAXIMIZE = 0x01000000, WS_CAPTION = 0x00C00000, WS_BORDER = 0x00800000,
                   WS_DLGFRAME = 0x00400000, WS_VSCROLL = 0x00200000, WS_HSCROLL = 0x00100000,
                   WS_SYSMENU = 0x00080000, WS_THICKFRAME = 0x00040000,
                   WS_GROUP = 0x00020000, ///< of a control
    WS_TABSTOP = 0x00010000,              ///< of a control
    WS_MINIMIZEBOX = 0x00020000,          ///< of a top-level window
    WS_MAXIMIZEBOX = 0x00010000,          ///< likewise
    WS_OVERLAPPED = 0, WS_OVERLAPPEDWINDOW = 0x00CF0000, WS_POPUPWINDOW = 0x80880000,

                   WS_EX_TOPMOST = 0x00000008, WS_EX_ACCEPTFILES = 0x00000010,
                   WS_EX_TOOLWINDOW = 0x00000080, WS_EX_CLIENTEDGE = 0x00000200,
                   WS_EX_CONTROLPARENT = 0x00010000, WS_EX_STATICEDGE = 0x00020000,
                   WS_EX_APPWINDOW = 0x00040000,
                   WS_EX_LAYERED =
                       0x00080000, ///< what is not drawn, or half transparent, shows the desktop
    WS_EX_NOACTIVATE = 0x08000000,

                   CS_VREDRAW = 0x0001, CS_HREDRAW = 0x0002, CS_DBLCLKS = 0x0008,
                   CS_DROPSHADOW = 0x00020000; ///< the desktop decides about shadows

// --- existence, place, order -------------------------------------------------------------------

constexpr int SW_HIDE = 0, SW_SHOWNORMAL = 1, SW_SHOWMINIMIZED = 2, SW_SHOWMAXIMIZED = 3,
              SW_SHOWNOACTIVATE = 4, SW_SHOW = 5, SW_MINIMIZE = 6, SW_SHOWNA = 8, SW_RESTORE = 9;

constexpr uint32_t SWP_NOSIZE = 0x0001, SWP_NOMOVE = 0x0002, SWP_NOZORDER = 0x0004,
                   SWP_NOREDRAW = 0x0008, SWP_NOACTIVATE = 0x0010, SWP_FRAMECHANGED = 0x0020,
                   SWP_SHOWWINDOW = 0x0040, SWP_HIDEWINDOW = 0x0080;
/// Places in the order of siblings. That order is also the order of the Tab key: a child made
/// later comes later, and HWND_BOTTOM is the end. On the screen a child made later lies above.
constexpr HWND HWND_TOP = 0;
constexpr HWND HWND_BOTTOM = 1;
constexpr HWND HWND_TOPMOST = 0xFFFFFFFF;
constexpr HWND HWND_NOTOPMOST = 0xFFFFFFFE;

/// True when the window was visible before.
bool ShowWindow(HWND window, int command);
/// True when the window and all above it are shown, whether or not the screen has room for it.
bool IsWindowVisible(HWND window);
bool SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height,
                  uint32_t flags);
bool MoveWindow(HWND window, int x, int y, int width, int height, bool repaint = true);
/// While the left button is down: the desktop moves the window with the pointer until it is let go.
/// False when it does not offer that.
bool BeginDesktopMove(HWND window);
bool GetWindowRect(HWND window, RECT* out); ///< on the screen
bool GetClientRect(HWND window, RECT* out); ///< left and top are 0
bool ClientToScreen(HWND window, POINT* point);
bool ScreenToClient(HWND window, POINT* point);
HWND SetParent(HWND window, HWND parent);
bool IsChild(HWND ancestor, HWND window);
HWND GetTopLevelWindow(HWND window);
/// Children in their order; an empty list for 0.
std::vector<HWND> GetChildWindows(HWND window);
HWND WindowFromPoint(POINT screen);
/// Visible, and not minimised or inside a window that is. WM_PAINT comes when it is seen again.
bool CanWindowBeSeen(HWND window);
bool IsIconic(HWND window);
bool IsZoomed(HWND window);

struct WINDOWPLACEMENT {
    uint32_t flags = 0;
    uint32_t showCmd = SW_SHOWNORMAL;
    POINT ptMinPosition{-1, -1}, ptMaxPosition{-1, -1};
    RECT rcNormalPosition;
};
bool GetWindowPlacement(HWND window, WINDOWPLACEMENT* out);
bool SetWindowPlacement(HWND window, const WINDOWPLACEMENT& placement);

struct MINMAXINFO {
    POINT ptReserved, ptMaxSize, ptMaxPosition, ptMinTrackSize, ptMaxTrackSize;
};

/// The part of the screen with this point that no panel of the desktop covers.
RECT GetWorkArea(POINT near);
/// Whether any screen shows a part of it.
bool IsOnScreen(const RECT& rect);

bool SetWindowText(HWND window, const char16_t* text);
std::u16string GetWindowText(HWND window);

/// The window's shape, in client coordinates; null makes it a rectangle again.
bool SetWindowRgn(HWND window, const platform::Region* shape);
/// Of a top-level window as a whole; 255 is opaque.
bool SetLayeredAlpha(HWND window, uint8_t alpha);
/// Picture in the title bar, the task bar, the tray.
bool SetWindowIcon(HWND window, const platform::Raster& picture);

// --- painting ----------------------------------------------------------------------------------

struct PAINTSTRUCT {
    HDC hdc = nullptr;
    bool fErase = false; ///< the background is still to be erased
    RECT rcPaint;
};

/// Pixels of the screen for each logical one, also before the window is shown.
double GetWindowScale(HWND window);

/// Null: everything.
void InvalidateRect(HWND window, const RECT* rect, bool erase = true);
void ValidateRect(HWND window, const RECT* rect);
/// What is invalid now.
platform::Region GetUpdateRgn(HWND window);
/// Paints now what is invalid and brings it to the screen, without returning to the loop.
void UpdateWindow(HWND window);

/// Sends WM_ERASEBKGND when that is due; the context is clipped to what is invalid.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
void EndPaint(HWND window, const PAINTSTRUCT* paint);
/// Client area. Valid until `ReleaseDC`, which brings the drawing to the screen.
HDC GetDC(HWND window);
void ReleaseDC(HWND window, HDC context);

/// Lays a picture over the client area from its top left corner. It replaces what was there, so
/// that its transparent parts show the parent. With a region only that part.
void ShowRaster(HWND window, const platform::Raster& picture,
                const platform::Region* part = nullptr);

/// What the screen shows of a window with all its children; for tests and for developers.
platform::Raster GrabWindow(HWND window);
bool SavePicture(const platform::Raster& picture, const std::string& pngFile);

// --- state and input ---------------------------------------------------------------------------

/// True when the window was disabled before.
bool EnableWindow(HWND window, bool enable);
bool IsWindowEnabled(HWND window);

/// Returns the window that had it.
HWND SetFocus(HWND window);
HWND GetFocus();
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();
/// Asks the desktop to bring the window to the front; a desktop may only mark it.
bool SetForegroundWindow(HWND window);

/// All mouse messages go to this window. The one that had the capture hears WM_CAPTURECHANGED.
HWND SetCapture(HWND window);
void ReleaseCapture();
HWND GetCapture();

/// WM_MOUSELEAVE comes once, when the pointer leaves the window next.
void TrackMouseLeave(HWND window);

POINT GetCursorPos();
void SetCursorPos(POINT screen);
constexpr uint32_t IDC_ARROW = 32512, IDC_IBEAM = 32513, IDC_WAIT = 32514, IDC_CROSS = 32515,
                   IDC_SIZENWSE = 32642, IDC_SIZENESW = 32643, IDC_SIZEWE = 32644,
                   IDC_SIZENS = 32645, IDC_SIZEALL = 32646, IDC_NO = 32648, IDC_HAND = 32649,
                   IDC_BLANK = 0xFFFF; ///< no pointer at all
/// Over this window, until it is set again; 0 takes the one of its class.
void SetWindowCursor(HWND window, uint32_t cursor);

/// Moves without end, for drags that leave the pointer where it is: hides it, holds the capture,
/// and collects how far the mouse went. Desktops that let nobody place the pointer work as well.
void BeginRelativeMouse(HWND window);
/// Since the last call.
POINT TakeRelativeMouse();
void EndRelativeMouse();

/// The sign that an input was refused. Tests hear it through `dialogHooks`.
void MessageBeep(uint32_t type = 0);

/// Negative while the key is down, as of the message that is being handled.
int16_t GetKeyState(int virtualKey);

constexpr int VK_LBUTTON = 0x01, VK_RBUTTON = 0x02, VK_MBUTTON = 0x04, VK_BACK = 0x08,
              VK_TAB = 0x09, VK_RETURN = 0x0D, VK_SHIFT = 0x10, VK_CONTROL = 0x11, VK_MENU = 0x12,
              VK_PAUSE = 0x13, VK_CAPITAL = 0x14, VK_ESCAPE = 0x1B, VK_SPACE = 0x20,
              VK_PRIOR = 0x21, VK_NEXT = 0x22, VK_END = 0x23, VK_HOME = 0x24, VK_LEFT = 0x25,
              VK_UP = 0x26, VK_RIGHT = 0x27, VK_DOWN = 0x28, VK_INSERT = 0x2D,
              VK_DELETE = 0x2E, // '0' to '9' and 'A' to 'Z' stand for themselves
    VK_APPS = 0x5D, VK_NUMPAD0 = 0x60, VK_NUMPAD9 = 0x69, VK_MULTIPLY = 0x6A, VK_ADD = 0x6B,
              VK_SUBTRACT = 0x6D, VK_DECIMAL = 0x6E, VK_DIVIDE = 0x6F, VK_F1 = 0x70, VK_F12 = 0x7B;

/// Held during mouse messages in wParam.
constexpr uint32_t MK_LBUTTON = 1, MK_RBUTTON = 2, MK_SHIFT = 4, MK_CONTROL = 8, MK_MBUTTON = 16;
