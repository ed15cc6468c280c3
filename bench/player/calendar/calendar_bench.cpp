#include "base/inifile.h"
#include "bench/ratio.h"
#include "platform/files/files.h"
#include "platform/text/unicode.h"
#include "tests/player/calendar/calendar_rig.h"
#include "tests/support/own_folders.h"

#include <QPainter>
#include <libical/ical.h>
#include <malloc.h>

namespace {

constexpr int kCells = 42;

/// Ten a day, from a year ago on.
std::string calendarOf(int count) {
    std::string file = "BEGIN:VCALENDAR\r\nVERSION:2.0\r\n";
    for (int i = 0; i < count; ++i)
        file += "BEGIN:VEVENT\r\nUID:" + std::to_string(i) + "\r\nSUMMARY:Appointment " +
                std::to_string(i) + "\r\nDTSTART;TZID=Europe/Berlin:" +
                std::to_string(days::add(days::today(), i / 10 - 365)) + "T1" +
                std::to_string(i % 10) +
                "0000\r\nBEGIN:VALARM\r\nTRIGGER:-PT15M\r\nEND:VALARM\r\nEND:VEVENT\r\n";
    return file + "END:VCALENDAR\r\n";
}

bool importing(CalendarRig& rig, int count) {
    const std::string file = calendarOf(count), path = platform::dataFolder() + "many.ics";
    platform::saveFile(path, file);
    SetIniText(u"Schedule", u"Calendar", platform::toWide(path).c_str());
    bench::compare(
        "importing 10,000, against libical's parsing (aim: 10)", 1,
        [&] { rig.command(kEventImportId); },
        [&] { icalcomponent_free(icalparser_parse_string(file.c_str())); });
    return rig.data->timedEntries().GetCount() == count;
}

void changingMonths(CalendarRig& rig, int count, int changes) {
    for (int offset = -45; offset < 80; ++offset)
        rig.writePage(days::add(days::today(), offset), u"I found the ball under the sofa.");
    std::vector<TimedEvent> events((size_t(count)));
    for (int i = 0; i < count; ++i)
        rig.data->timedEntries().GetEntry(i, nullptr, &events[size_t(i)]);
    const std::string photo =
        *platform::readFile(platform::nativePath(PathDiaryDayFile_img_jpg(days::today()).view()));
    std::vector<uint8_t> pixels(412 * 318 * 3);

    bool isForward = false;
    const auto change = [&] {
        rig.command((isForward = !isForward) ? kMonthNextId : kMonthPrevId);
    };
    volatile ptrdiff_t found = 0;
    bench::compare("a change of month, against walking and reading (aim: 3)", 21, change, [&] {
        for (uint64_t cell = 0; cell < kCells; ++cell) {
            found =
                std::ranges::count_if(events, [cell](auto& each) { return each.starttime > cell; });
            readDiaryPage(days::add(days::today(), int(cell)));
        }
        platform::decodeJpeg({reinterpret_cast<const uint8_t*>(photo.data()), photo.size()},
                             pixels);
    });

    const auto memoryAfter = [&](int more) {
        for (int i = 0; i < more; ++i) {
            change();
            platform::pumpWaiting();
        }
        return double(mallinfo2().uordblks);
    };
    const double early = memoryAfter(10);
    bench::report("%-56s %8.3f times\n", "memory after 1,000 changes, against after 10 (aim: 1)",
                  memoryAfter(changes) / early);
}

struct Numbers : QWidget {
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        for (int cell = 0; cell < kCells; ++cell)
            painter.drawText(cell % 7 * 26, cell / 7 * 22 + 30, QString::number(cell));
    }
};

void hovering(CalendarRig& rig) {
    Numbers plain;
    plain.resize(184, 148);
    plain.show();
    desk::settle();
    bench::compare(
        "the pointer crossing the grid, against a widget (aim: 3)", 21,
        [&] {
            for (int x = 0; x < 184; x += 13) {
                SendMessage(rig[kCalendarId], WM_MOUSEMOVE, 0, MAKELPARAM(x, 70));
                UpdateWindow(rig[kCalendarId]);
            }
        },
        [&] {
            for (int x = 0; x < 184; x += 13)
                plain.repaint();
        });
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    const bool isBrief = bench::isBrief(argc, argv);
    const int count = isBrief ? 200 : 10'000;
    platform::dialogHooks().beep = [] {};
    bool works = false;
    {
        CalendarRig rig;
        works = importing(rig, count);
        changingMonths(rig, count, isBrief ? 10 : 990);
        hovering(rig);
    }
    std::filesystem::remove_all(folder);
    return works ? 0 : 1;
}
