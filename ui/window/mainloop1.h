#pragma once
// The main loop of the program, with its hooks and its keys. The loops of dialogs and menus run
// none of these.

#include "platform/core/messages.h"
#include "platform/window/menus.h"

/// Until WM_QUIT; returns its exit code.
int RunMessageLoop();

/// Offered WM_KEYDOWN and WM_KEYUP, with Alt WM_SYSKEYDOWN and WM_SYSKEYUP, before anybody else;
/// true takes the message. When another loop takes over, the active window hears WM_CANCELMODE.
using KeyHook = bool (*)(void* context, const MSG& message);
int AddKeyHook(KeyHook hook, void* context);
void RemoveKeyHook(int id);

/// Called after each message, also after one that a key table took.
using MessageHook = void (*)(void* context, const MSG& message);
int AddMessageHook(MessageHook hook, void* context);
void RemoveMessageHook(int id);

/// Keys that act whichever child has the focus: a hit sends WM_COMMAND (command, code 1) to the
/// window, unless that is gone or disabled. -1 without a window.
int NewAccelTable(HWND window);
void AddAccelKey(int table, uint8_t flags, uint16_t key, int command);
void ReleaseAccelTable(int table);
