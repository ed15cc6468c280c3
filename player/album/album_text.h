#pragma once
// What both pages of the album say, and how.

#include "base/wstring.h"
#include "ui/controls/basiccontrols.h"

constexpr int kAlbumDaysWidth = 100, kAlbumButtonWidth = 70;

/// In the place of what cannot be told.
constexpr const char16_t* kUnknownText = u"---";

/// A day (yyyymmdd) as the user's short date.
WSTRING FormatDayText(int day);
/// "512B", "1.5KB", up to "GB".
WSTRING FormatSizeText(uint64_t bytes);
WSTRING FormatTotalText(uint64_t bytes, size_t files);

/// `faceText` is the number of the text that names the face.
TEXTCOLOR_graphobj1 MakeAlbumForm(int faceText, COLORREF color = RGB(0, 0, 0), int height = 12);
void CreateAlbumButton(XS_BUTTONWND_buttonwnd1& button, XS_WNDBASE_wndbase2& page, int id, int text,
                       const TEXTCOLOR_graphobj1& form);
void CreateTotalText(XS_COLORSTATICWND_staticwnd1& total, XS_WNDBASE_wndbase2& page, int id,
                     const TEXTCOLOR_graphobj1& form);

/// OK or Cancel.
bool ConfirmDeletion(HWND owner, int text, int caption);
void ShowAlbumFailure(HWND owner, int text);
