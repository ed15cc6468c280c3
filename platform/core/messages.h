#pragma once
// Windows as targets of messages, the queue of each thread and its loop. Nothing here needs a
// display: a window gets a visible body only where `platform/window` has registered itself.
//
// Order on a thread: sent messages, posted messages, input, paint, timers. A window belongs to the
// thread that made it, and only that thread may change or destroy it; everybody may send and post.

#include "platform/core/types.h"

#include <functional>
#include <optional>
#include <string>

struct MSG {
    HWND hwnd = 0;
    uint32_t message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    uint32_t time = 0;  ///< GetTickCount of its making
    POINT pt;           ///< pointer position on the screen, for input
    uint64_t input = 0; ///< which kept input event belongs to it, 0 for none; used by the backend
};

// Message numbers that this layer knows itself; those of visible windows and controls stand in
// platform/window.
enum : uint32_t {
    WM_NULL = 0x0000,
    WM_CREATE = 0x0001,
    WM_DESTROY = 0x0002,
    WM_MOVE = 0x0003,
    WM_SIZE = 0x0005,
    WM_SETTEXT = 0x000C,
    WM_GETTEXT = 0x000D,
    WM_GETTEXTLENGTH = 0x000E,
    WM_CLOSE = 0x0010,
    WM_QUIT = 0x0012,
    WM_COPYDATA = 0x004A,
    WM_NCCREATE = 0x0081,
    WM_NCDESTROY = 0x0082,
    WM_COMMAND = 0x0111,
    WM_TIMER = 0x0113,
    WM_USER = 0x0400,
    WM_APP = 0x8000,
};

enum : uint32_t {
    WS_POPUP = 0x80000000,
    WS_CHILD = 0x40000000,
    WS_VISIBLE = 0x10000000,
    WS_DISABLED = 0x08000000,
};

/// As parent: the window never gets a body, receives messages and nothing else.
constexpr HWND HWND_MESSAGE = 0xFFFFFFFD;

struct WNDCLASS {
    std::u16string name; ///< compared without case
    WNDPROC proc = nullptr;
    uint32_t style = 0;
    HINSTANCE instance = nullptr;
    uint32_t icon = 0;       ///< handle of the drawing layer, 0 for none
    uint32_t cursor = 0;     ///< likewise
    uint32_t background = 0; ///< likewise, or a system colour + 1
};

/// What lParam of WM_NCCREATE and WM_CREATE points to.
struct CREATESTRUCT {
    void* createParams = nullptr;
    HINSTANCE instance = nullptr;
    intptr_t menuOrId = 0;
    HWND parent = 0;
    int32_t cy = 0, cx = 0, y = 0, x = 0;
    uint32_t style = 0;
    const char16_t* title = nullptr;
    const char16_t* className = nullptr;
    uint32_t exStyle = 0;
};

/// What lParam of WM_COPYDATA points to. The bytes are copied between programs and are valid
/// during the call.
struct COPYDATASTRUCT {
    uintptr_t dwData = 0;
    uint32_t cbData = 0;
    const void* lpData = nullptr;
};

// --- classes and windows ---------------------------------------------------------------------

/// False when the name is taken; the first registration holds.
bool RegisterClass(const WNDCLASS& description);
bool GetClassInfo(const char16_t* name, WNDCLASS* out);

/// WM_NCCREATE, WM_CREATE, WM_SIZE and WM_MOVE run inside the call. 0 when the class is unknown or
/// a handler refused (0 to WM_NCCREATE, -1 to WM_CREATE).
HWND CreateWindowEx(uint32_t exStyle, const char16_t* className, const char16_t* title,
                    uint32_t style, int x, int y, int width, int height, HWND parent,
                    intptr_t menuOrId, HINSTANCE instance, void* param);
/// WM_DESTROY goes to the window first, then to its children; WM_NCDESTROY to the children first.
/// Windows that it owns go before it. False from another thread.
bool DestroyWindow(HWND window);
LRESULT DefWindowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProc(WNDPROC proc, HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);

/// False at once when the window or its program is gone.
bool IsWindow(HWND window);
/// Parent of a child, owner of any other window.
HWND GetParent(HWND window);
/// Thread number, 0 when the window does not exist.
uint32_t GetWindowThreadProcessId(HWND window, uint32_t* processId);

enum : int {
    GWLP_WNDPROC = -4,
    GWLP_HINSTANCE = -6,
    GWLP_ID = -12,
    GWL_STYLE = -16,
    GWL_EXSTYLE = -20,
    GWLP_USERDATA = -21,
};
/// Of the own thread's windows; 0 for others. An index from 0 on is a word for the window's class.
intptr_t GetWindowLongPtr(HWND window, int index);
/// Returns the value before.
intptr_t SetWindowLongPtr(HWND window, int index, intptr_t value);

// --- sending and posting ---------------------------------------------------------------------

/// On the own thread a plain call. Else it blocks until the answer and serves meanwhile what is
/// sent to this thread, but no posted message and no timer. 0 when there is no answer: the target
/// is gone, or its thread has taken no message for 10 s. The time to an answer has no limit.
LRESULT SendMessage(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
/// The same, for those who have to tell "no answer" from an answer of 0.
std::optional<LRESULT> sendForAnswer(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
/// False when the window is gone or its queue is full.
bool PostMessage(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
/// The same number for a name in every program of the session; also before main().
uint32_t RegisterWindowMessage(const char* name);

// --- timers ----------------------------------------------------------------------------------

/// Sends WM_TIMER with the id as wParam. Never queued twice. Setting an id again restarts it.
bool SetTimer(HWND window, uintptr_t id, uint32_t milliseconds);
bool KillTimer(HWND window, uintptr_t id);

// --- the loop --------------------------------------------------------------------------------

/// Waits for the next message; false for WM_QUIT, whose exit code is in wParam.
bool GetMessage(MSG* message);
enum class Remove { No, Yes };
/// Does not wait. Also false when only a sent message was served.
bool PeekMessage(MSG* message, Remove remove = Remove::Yes);
/// Makes characters of keys, where a display layer is present.
void TranslateMessage(const MSG& message);
LRESULT DispatchMessage(const MSG& message);
void PostQuitMessage(int exitCode);

namespace platform {

/// Handles all that is waiting now, without waiting for more. False when WM_QUIT was met (it
/// stays in the queue for the loop around).
bool pumpWaiting();
/// Handles messages until `done` answers true, which is asked after each one; false at the limit
/// (real time) or on WM_QUIT.
bool pumpUntil(const std::function<bool()>& done, int limitMs = -1);

/// Blocks until the descriptor is readable and serves meanwhile what is sent to this thread;
/// nothing posted, no timer. False at the limit.
bool waitServingSent(int descriptor, int limitMs = -1);

enum class Ready : uint32_t { Read = 1, Write = 4, Both = 5 };
/// Calls `ready` from this thread's loop, as a posted message would be, each time the descriptor
/// can be read or written (the argument has the epoll bits that hold). It is asked again only
/// after the call has returned. Returns a number for `unwatchDescriptor`.
uint32_t watchDescriptor(int descriptor, Ready interest, std::function<void(uint32_t)> ready);
void changeWatch(uint32_t watch, Ready interest);
/// Also from within the call. No call comes after it.
void unwatchDescriptor(uint32_t watch);

/// A thread that has taken no message for so long counts as hung; 10 s. For tests.
void setHungLimit(int milliseconds);

/// Number of this thread, as GetWindowThreadProcessId names it.
uint32_t currentThreadNumber();

} // namespace platform
