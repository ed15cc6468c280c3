#include "player/album/album_text.h"

#include "base/days.h"
#include "base/program.h"
#include "platform/window/dialogs.h"

WSTRING FormatDayText(int day) {
    if (!days::isValid(day))
        return kUnknownText;
    return platform::formatTime(platform::DatePicture::Short, days::toCalendar(day));
}

WSTRING FormatSizeText(uint64_t bytes) {
    constexpr uint64_t kStep = 1024;
    if (bytes < kStep)
        return WSTRING::ConstructFromAnsi((std::to_string(bytes) + "B").c_str());
    for (const char* unit : {"KB", "MB", "GB"}) {
        if (bytes < kStep * kStep) {
            const uint64_t tenths = (bytes * 10 + kStep / 2) / kStep;
            return WSTRING::ConstructFromAnsi(
                (std::to_string(tenths / 10) + "." + std::to_string(tenths % 10) + unit).c_str());
        }
        bytes /= kStep;
    }
    return kUnknownText;
}

WSTRING FormatTotalText(uint64_t bytes, size_t files) {
    const std::string count = "(" + std::to_string(files) + "files)";
    return WSTRING(u"Total:")
        .Concat(FormatSizeText(bytes))
        .Concat(WSTRING::ConstructFromAnsi(count.c_str()));
}

TEXTCOLOR_graphobj1 MakeAlbumForm(int faceText, COLORREF color, int height) {
    TEXTCOLOR_graphobj1 form(height);
    form.font.SetFaceName(GetMessageText(faceText));
    form.SetTextColor(color);
    return form;
}

void CreateAlbumButton(XS_BUTTONWND_buttonwnd1& button, XS_WNDBASE_wndbase2& page, int id, int text,
                       const TEXTCOLOR_graphobj1& form) {
    button.RegisterClass(page.GetInstance());
    button.SetFont(form.font);
    button.Create(0, WS_CHILD | WS_VISIBLE | WS_TABSTOP, GetMessageText(text), 0, 0, 0, 0, &page,
                  id);
}

void CreateTotalText(XS_COLORSTATICWND_staticwnd1& total, XS_WNDBASE_wndbase2& page, int id,
                     const TEXTCOLOR_graphobj1& form) {
    total.RegisterClass(page.GetInstance());
    total.SetTextForm(form);
    total.Create(0, WS_CHILD | WS_VISIBLE | WS_BORDER | SS_CENTER | SS_CENTERIMAGE, u"", 0, 0, 0, 0,
                 &page, id);
}

bool ConfirmDeletion(HWND owner, int text, int caption) {
    return MessageBox(owner, GetMessageText(text), GetMessageText(caption),
                      MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
}

void ShowAlbumFailure(HWND owner, int text) {
    MessageBox(owner, GetMessageText(text), u"message", MB_OK | MB_ICONINFORMATION);
}
