#pragma once
// Dialogs from templates, property sheets, and the ready-made ones: messages, files, folders.
//
// A template is a form of the toolkit's own form editor (".ui"), stored in a resource module under
// its name with the type "dialog". A control's number is the property `controlId` of its widget;
// the rest stands in this folder's README.

#include "platform/core/messages.h"

#include <functional>
#include <string>
#include <vector>

using DLGPROC = intptr_t (*)(HWND dialog, uint32_t message, WPARAM wParam, LPARAM lParam);

constexpr int IDOK = 1, IDCANCEL = 2, IDABORT = 3, IDRETRY = 4, IDIGNORE = 5, IDYES = 6, IDNO = 7;
/// Index of GetWindowLongPtr: what a dialog procedure wants its message to answer.
constexpr int DWLP_MSGRESULT = 0;
constexpr intptr_t DLGC_WANTARROWS = 0x0001, DLGC_WANTTAB = 0x0002, DLGC_WANTALLKEYS = 0x0004,
                   DLGC_HASSETSEL = 0x0008, DLGC_BUTTON = 0x2000, DLGC_WANTCHARS = 0x0080,
                   DLGC_STATIC = 0x0100;

/// Runs the dialog; its owner is disabled meanwhile. -1 when there is no such template or it is
/// damaged. The procedure answers not 0 for what it has handled.
intptr_t DialogBoxParam(HINSTANCE module, const char16_t* templateName, HWND owner, DLGPROC proc,
                        LPARAM initParam);
/// A dialog without template: a frameless window of this size over the middle of its owner. With
/// WS_EX_NOACTIVATE it takes the keyboard from no other program and shows only with its owner.
intptr_t DialogBoxPlain(HINSTANCE module, uint32_t exStyle, int width, int height, HWND owner,
                        DLGPROC proc, LPARAM initParam);
/// Without a loop of its own.
HWND CreateDialogParam(HINSTANCE module, const char16_t* templateName, HWND owner, DLGPROC proc,
                       LPARAM initParam);
/// The window closes after the running handler has returned.
bool EndDialog(HWND dialog, intptr_t result);

/// For a loop of one's own: handles a message for the dialog or one of its controls, with the keys
/// of dialogs. False for any other message, which is then still to be dispatched.
bool IsDialogMessage(HWND dialog, const MSG& message);

/// Everything of this thread that runs a loop of its own ends as cancelled, as soon as its loop is
/// reached again: dialogs and sheets (they hear IDCANCEL, and cannot refuse), messages, file
/// dialogs, menus, a drag. False when nothing is open; true until the last of them has returned.
bool CancelOpenDialogs();

HWND GetDlgItem(HWND dialog, int id);
LRESULT SendDlgItemMessage(HWND dialog, int id, uint32_t message, WPARAM wParam, LPARAM lParam);
/// Moves the focus as the Tab key does.
void FocusNextControl(HWND dialog, bool backwards);

/// One dialog unit is a quarter of 6 pixels across and an eighth of 13 down, everywhere.
constexpr int DialogUnitsX(int units) {
    return (units * 6 + 2) / 4;
}
constexpr int DialogUnitsY(int units) {
    return (units * 13 + 4) / 8;
}

// --- property sheets ---------------------------------------------------------------------------

struct PROPSHEETPAGE {
    HINSTANCE instance = nullptr;
    std::u16string templateName; ///< its window title is the caption of the tab
    DLGPROC proc = nullptr;
    LPARAM initParam = 0;
};

constexpr uint32_t PSH_NOAPPLYNOW = 0x0080, PSH_NOCONTEXTHELP = 0x02000000;
struct PROPSHEETHEADER {
    uint32_t flags = PSH_NOAPPLYNOW;
    HWND parent = 0;
    HINSTANCE instance = nullptr;
    std::u16string caption;
    int startPage = 0;
    std::vector<PROPSHEETPAGE> pages;
};
/// Codes of WM_NOTIFY to a page. Its DWLP_MSGRESULT decides: not 0 refuses.
constexpr int32_t PSN_SETACTIVE = -200, PSN_KILLACTIVE = -201, PSN_APPLY = -202, PSN_RESET = -203,
                  PSN_QUERYCANCEL = -209;
/// To the sheet, the parent of its pages.
constexpr uint32_t PSM_SETCURSEL = 0x0465,
                   PSM_CHANGED = 0x0468, ///< nothing to enable without an apply button
    PSM_PRESSBUTTON = 0x0471;            ///< wParam: PSBTN_
constexpr int PSBTN_OK = 3, PSBTN_CANCEL = 5;

/// Runs the sheet. 1 when it was closed with OK, 0 when cancelled, -1 without pages. A page's
/// window is made when its tab is first shown; only such pages hear PSN_APPLY.
intptr_t PropertySheet(const PROPSHEETHEADER& header);

// --- messages to the user ----------------------------------------------------------------------

constexpr uint32_t MB_OK = 0x00, MB_OKCANCEL = 0x01, MB_ABORTRETRYIGNORE = 0x02,
                   MB_YESNOCANCEL = 0x03, MB_YESNO = 0x04, MB_RETRYCANCEL = 0x05,
                   MB_ICONHAND = 0x10, MB_ICONERROR = 0x10, MB_ICONQUESTION = 0x20,
                   MB_ICONWARNING = 0x30, MB_ICONEXCLAMATION = 0x30, MB_ICONINFORMATION = 0x40,
                   MB_DEFBUTTON2 = 0x100, MB_TOPMOST = 0x40000;
/// Returns IDOK, IDYES ...; closing the box counts as the last of its buttons.
int MessageBox(HWND owner, const char16_t* text, const char16_t* caption, uint32_t type);
/// Without a loop of its own and without an answer: the program goes on. One box at a time, with
/// the latest text.
void ShowMessageBox(const char16_t* text, const char16_t* caption, uint32_t type);
void HideMessageBox();

/// Language of what the toolkit itself says ("OK", "Cancel"), such as "ja"; that of the desktop
/// unless it is set.
void SetDialogLanguage(const char* language);

// --- files and folders -------------------------------------------------------------------------

struct FileDialog {
    bool save = false;
    std::u16string title;            ///< empty: the desktop's own word
    std::u16string folder;           ///< where it opens
    std::u16string name;             ///< suggested
    std::u16string defaultExtension; ///< without the dot
    /// Title and patterns, such as {u"Sound", u"*.wav;*.mp3"}.
    std::vector<std::pair<std::u16string, std::u16string>> filters;
    int filter = 0; ///< in and out
};
/// Opening takes only existing files; saving asks before it overwrites. Empty when cancelled.
std::u16string AskForFile(HWND owner, FileDialog& dialog);
std::u16string AskForFolder(HWND owner, const std::u16string& title, const std::u16string& folder);

namespace platform {

/// Tests answer here what a user would: each is asked first when it is set.
struct DialogHooks {
    std::function<int(HWND owner, const std::u16string& text, const std::u16string& caption,
                      uint32_t type)>
        message;
    std::function<std::u16string(HWND owner, const FileDialog& dialog)> file;
    std::function<std::u16string(HWND owner, const std::u16string& title)> folder;
    std::function<void()> beep;
};
DialogHooks& dialogHooks();

} // namespace platform
