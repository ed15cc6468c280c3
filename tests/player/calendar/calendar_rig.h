#pragma once
// The calendar's view with the real plug-in, library and day folders. For its test and benchmark.

#include "base/days.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/media/jpeg.h"
#include "platform/window/dialogs.h"
#include "player/calendar/schedulectrlwnd1.h"
#include "player/diary/diary_day.h"
#include "player/paths/paths.h"
#include "schedule/controlids.h"
#include "schedule/kit/kit.h"
#include "tests/platform/window/desk.h"

struct CalendarRig {
    CalendarRig() {
        data->CreateSpecialFolders();
        view.Register(nullptr, data, {});
        view.Create(0, WS_CHILD | WS_VISIBLE, 0, 0, top, 1);
        desk::settle();
    }
    ~CalendarRig() { DestroyWindow(top); }

    HWND form() const { return GetChildWindows(view.GetHwnd()).at(0); }
    HWND operator[](ScheduleControl id) const { return GetDlgItem(form(), id); }
    void command(ScheduleControl id) const { SendMessage(form(), WM_COMMAND, id, 0); }
    void reload() { const DATACTRL2::ChangeBatch loaded(*data, kChangeLoaded); }

    void select(int day) const {
        const SYSTEMTIME date{uint16_t(day / 10000), uint16_t(day / 100 % 100), 0,
                              uint16_t(day % 100)};
        sendRecord((*this)[kCalendarId], QZMCM_SETCURSEL, 0, &date);
    }
    int selectedDay() const {
        SYSTEMTIME date;
        sendRecord((*this)[kCalendarId], QZMCM_GETCURSEL, 0, &date);
        return days::fromCalendar({date.wYear, date.wMonth, date.wDay});
    }

    static void writePage(int day, const WSTRING& text) {
        constexpr int kWidth = 412, kHeight = 318;
        static const auto photo = platform::encodeJpeg(
            std::vector<uint8_t>(kWidth * kHeight * 3, 90), kWidth, kHeight, 80);
        writeDiaryText(PathDiaryDayFile_diary_dat(day), text);
        platform::saveFile(platform::nativePath(PathDiaryDayFile_img_jpg(day).view()),
                           {reinterpret_cast<const char*>(photo.data()), photo.size()});
    }

    const HWND top = desk::make(WS_POPUP | WS_VISIBLE, 0, {0, 0, 575, 310});
    DATACTRL2::DataCtrlHandle data;
    SCHEDULECTRLWND1::XS_SCHEDULECTRLWND view;
};
