#include "base/inifile.h"
#include "platform/text/unicode.h"
#include "tests/player/calendar/calendar_rig.h"
#include "tests/support/local_time.h"
#include "tests/support/soon.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace {

using platform::toUtf8;
using testing::ElementsAre;
using testing::HasSubstr;
using Lines = std::vector<std::string>;

enum EventDialog {
    kSubject = 1009,
    kIcon = 1010,
    kLead = 1014,
    kAction = 1016,
    kRecurring = 1018,
    kWeekly = 1019,
    kMonday = 1021,
    kWednesday = 1023,
    kFriday = 1025,
    kEnds = 1028,
    kEnd = 1029,
};
constexpr int kToday = 2027'03'17; // a Wednesday

std::filesystem::path native(const WSTRING& path) {
    return platform::nativePath(path.view());
}

class Calendar : public testing::Test {
protected:
    Calendar() {
        setenv("LC_ALL", "C", 1);
        platform::dialogHooks().beep = [this] { ++beeps; };
        platform::dialogHooks().message = [this](HWND, auto& text, auto&, uint32_t type) {
            messages.push_back(toUtf8(text));
            if (std::exchange(cancelsNext, false))
                return IDCANCEL;
            return (type & MB_YESNO) ? IDYES : IDOK;
        };
    }

    ~Calendar() override { std::filesystem::remove_all(native(PathDiaryFolder())); }

    std::string textOf(ScheduleControl id) const { return toUtf8(GetWindowText(rig[id])); }
    Lines rows() const {
        Lines found;
        for (int row = 0; row < SendMessage(rig[kEventListId], LVM_GETITEMCOUNT, 0, 0); ++row) {
            LVITEM time{LVIF_TEXT, row, 0}, text{LVIF_TEXT, row, 1};
            sendRecord(rig[kEventListId], LVM_GETITEM, 0, &time);
            found.push_back(toUtf8(time.pszText));
            sendRecord(rig[kEventListId], LVM_GETITEM, 0, &text);
            found.back() += " " + toUtf8(text.pszText);
        }
        return found;
    }
    /// Of those in a span, as the grid is told.
    std::vector<int> markedDays(int day, int last) const {
        std::vector<int> marked;
        for (; day <= last; day = days::add(day, 1)) {
            QZS_NMDAYINFO query{{rig[kCalendarId], kCalendarId, QZMCN_GETDAYINFO},
                                {2027, uint16_t(day / 100 % 100), 0, uint16_t(day % 100)},
                                kAsksIcon,
                                kQuarterTopRight};
            sendRecord(rig.form(), WM_NOTIFY, kCalendarId, &query);
            if (query.icon == 0)
                marked.push_back(day % 10000);
        }
        return marked;
    }
    void type(ScheduleControl field, std::u16string_view text) const {
        SetFocus(rig[field]);
        SendMessage(rig[field], EM_SETSEL, 0, -1);
        for (const char16_t unit : text)
            SendMessage(rig[field], WM_CHAR, unit, 0);
    }
    void pass(int minutes) {
        now.advance(minutes * 60'000);
        desk::settle();
    }

    /// For the dialog that opens next.
    void inDialog(std::function<void()> user) {
        soon([this, user] {
            dialog = GetTopLevelWindow(GetFocus());
            ASSERT_NE(dialog, rig.top);
            user();
        });
    }
    void click(int id) const { SendDlgItemMessage(dialog, id, BM_CLICK, 0, 0); }
    void enter(int id, const char16_t* text) const { SetWindowText(GetDlgItem(dialog, id), text); }
    void enterEnd(uint16_t month, uint16_t day) const {
        const SYSTEMTIME date{2027, month, 0, day};
        sendRecord(GetDlgItem(dialog, kEnd), DTM_SETSYSTEMTIME, 0, &date);
    }

    void import(const std::string& events) {
        const std::string path = platform::dataFolder() + "mine.ics";
        platform::saveFile(path, "BEGIN:VCALENDAR\n" + events + "END:VCALENDAR\n");
        SetIniText(u"Schedule", u"Calendar", platform::toWide(path).c_str());
        rig.command(kEventImportId);
    }
    int entryCount() { return rig.data->timedEntries().GetCount(); }

    LocalTime now{"Europe/Berlin", {2027, 3, 17, 23, 50}};
    CalendarRig rig;
    HWND dialog = 0;
    Lines messages;
    bool cancelsNext = false; ///< of them
    int beeps = 0;
};

// --- events --------------------------------------------------------------------------------------

TEST_F(Calendar, AnEventIsMadeChangedAndDeletedWithItsAction) {
    KOVAMEDIA2::TTS_MEDIA song;
    song.SetTitle(u"Song");
    rig.data->AddToHistory(rig.data->AddItem(rig.data->GetSpecialFolder(SpecialFolder::Tts), song));
    const int copies = rig.data->GetSpecialFolder(SpecialFolder::Schedule);

    SetFocus(rig[kEventListId]);
    inDialog([&] {
        enter(kSubject, u"Walk");
        enter(kLead, u"1440");
        SendDlgItemMessage(dialog, kIcon, QZIPM_SETCURSEL, 5, 0);
        SendDlgItemMessage(dialog, kAction, CB_SETCURSEL, 1, 0);
        click(IDOK);
    });
    SendMessage(rig[kEventListId], WM_KEYDOWN, VK_INSERT, 0);
    ASSERT_THAT(rows(), ElementsAre("12:00 PM Walk\nAction: Song"));
    TimedEvent event;
    rig.data->timedEntries().GetEntry(0, nullptr, &event);
    EXPECT_TRUE((event == TimedEvent{u"Walk", TimedEvent::kSpeech, utcOf({2027, 3, 17, 12}),
                                     1440 * 60 * platform::kFileTimeSecond,
                                     utcOf({2027, 3, 18}) - 1, 4, QZS_DAYOFWEEK_WED}));

    inDialog([&] {
        for (const int box : {kRecurring, kWednesday, kMonday, kFriday, kEnds})
            click(box);
        enterEnd(3, 29);
        click(IDOK);
    });
    SendMessage(rig[kEventListId], WM_KEYDOWN, VK_RETURN, 0);
    EXPECT_THAT(markedDays(2027'02'28, 2027'04'10), ElementsAre(319, 322, 326, 329));
    EXPECT_EQ(rig.selectedDay(), 2027'03'19);
    EXPECT_THAT(rows(), ElementsAre("12:00 PM Walk\nAction: Song"));
    EXPECT_EQ(rig.data->GetChildCount(copies), 1);

    cancelsNext = true;
    SendMessage(rig[kEventListId], WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("Walk\n3/17/2027 12:00 PM\nAction: Song?")));
    EXPECT_EQ(entryCount(), 1);
    SendMessage(rig[kEventListId], WM_KEYDOWN, VK_DELETE, 0);
    EXPECT_THAT(markedDays(2027'02'28, 2027'04'10), ElementsAre());
    EXPECT_EQ(rig.data->GetChildCount(copies), 0);
    EXPECT_FALSE(IsWindowEnabled(rig[kEventEditId]));
}

TEST_F(Calendar, TheDialogRefusesWhatMakesNoSense) {
    inDialog([&] {
        const auto refusedAt = [&] {
            click(IDOK);
            return GetWindowLongPtr(GetFocus(), GWLP_ID);
        };
        for (const char16_t* lead : {u"1441", u"-5", u"99999999999"}) {
            enter(kLead, lead);
            EXPECT_EQ(refusedAt(), kLead);
        }
        enter(kLead, u"0");
        for (const int box : {kRecurring, kWednesday, kMonday, kEnds})
            click(box);
        enterEnd(3, 16);
        EXPECT_EQ(refusedAt(), kEnd);
        enterEnd(3, 21); // before the first Monday
        EXPECT_EQ(refusedAt(), kWeekly);
        click(IDCANCEL);
    });
    rig.command(kEventNewId);
    EXPECT_EQ(beeps, 5);
    EXPECT_EQ(entryCount(), 0);
}

TEST_F(Calendar, SaysSoWhenTheLibraryRefusesAChange) {
    inDialog([&] { click(IDOK); });
    rig.command(kEventNewId);
    ASSERT_THAT(rows(), ElementsAre("12:00 PM \nAction: ---"));
    inDialog([&] {
        rig.data->DeleteTimedEntry(0);
        rig.reload();
        click(IDOK);
    });
    rig.command(kEventEditId);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("could not be stored")));
}

TEST_F(Calendar, EveryDayHasItsOwnEventsAndPageWhenTheClocksChange) {
    const std::pair<const char*, int> changes[] = {{"Europe/Berlin", 2027'03'28},
                                                   {"Europe/Berlin", 2027'10'31},
                                                   {"America/Santiago", 2027'09'05},
                                                   {"America/Santiago", 2027'04'04}};
    for (const auto& [zone, sunday] : changes) {
        setenv("TZ", zone, 1);
        tzset();
        const auto at = [&](int offset, int hour, int minute) {
            platform::CalendarTime time = days::toCalendar(days::add(sunday, offset));
            time.hour = hour, time.minute = minute;
            return utcOf(time);
        };
        constexpr uint32_t kDaily = TimedEvent::kRecurring | TimedEvent::kEveryDay;
        const int entries[] = {
            rig.data->AddTimedEntry(-1, {u"late", kDaily, at(-9, 23, 30)}, false),
            rig.data->AddTimedEntry(-1,
                                    {.name = u"weekly",
                                     .flags = TimedEvent::kRecurring,
                                     .starttime = at(-6, 0, 15),
                                     .daysofweek = QZS_DAYOFWEEK_MON},
                                    false)};
        for (int offset = -6; offset <= 3; ++offset)
            rig.writePage(days::add(sunday, offset), std::u16string(size_t(offset + 7), u'x'));
        rig.reload();

        for (int offset = -6; offset <= 3; ++offset) {
            rig.select(days::add(sunday, offset));
            Lines expected = {"11:30 PM late\nAction: ---"};
            if (offset == -6 || offset == 1)
                expected.insert(expected.begin(), "12:15 AM weekly\nAction: ---");
            const auto isDue = [&](int entry, uint64_t time) {
                return rig.data->timedEntries().IsDue(entry, time - 1, time + 1, Lead::Use);
            };
            EXPECT_TRUE(isDue(entries[0], at(offset, 23, 30)));
            EXPECT_EQ(isDue(entries[1], at(offset, 0, 15)), expected.size() == 2);
            EXPECT_EQ(rows(), expected) << zone << " " << rig.selectedDay();
            EXPECT_EQ(textOf(kRobotCommentId).size(), size_t(offset + 7)) << rig.selectedDay();
        }
        for (const int entry : entries)
            rig.data->DeleteTimedEntry(entry);
    }
}

// --- the diary -----------------------------------------------------------------------------------

TEST_F(Calendar, MidnightMovesTheSelectionButNotWhileTheOwnerTypes) {
    rig.writePage(kToday, u"Text");
    rig.reload();
    type(kOwnerCommentId, u"Late");
    pass(20);
    EXPECT_EQ(rig.selectedDay(), kToday);
    SetFocus(rig[kCalendarId]);
    pass(1);
    EXPECT_EQ(rig.selectedDay(), kToday + 1);
    EXPECT_EQ(readDiaryPage(kToday)->comment, u"Late");
}

TEST_F(Calendar, ShowsAPageAndSavesItsTextsHoweverItIsLeft) {
    EXPECT_FALSE(IsWindowVisible(rig[kDaysLabelId]));
    EXPECT_FALSE(IsWindowEnabled(rig[kUploadId]));
    type(kDiaryTitleId, u"There is no page");
    EXPECT_EQ(textOf(kDiaryTitleId), "");

    rig.writePage(kToday, u"I found\nthe ball.");
    DiaryParam figures;
    figures.record[kFieldStartDay] = 2027'03'08;
    figures.record[kFieldOperationTime] = 125 * 60;
    figures.record[kFieldWalkDistance] = 1000;
    figures.record[kFieldSeenFace] = 1;
    figures.record[kFieldSeenBall] = 150;
    figures.record[kFieldSeenBone] = 100;
    WriteDiaryParam(kToday, figures);
    rig.reload();
    EXPECT_THAT((Lines{textOf(kDiaryDateId), textOf(kDaysId), textOf(kTimeId), textOf(kDistanceId),
                       textOf(kRobotCommentId)}),
                ElementsAre("March 17, 2027", "10 days", "2 h 05 min", "1000m/3281ft",
                            "I found\r\nthe ball."));
    for (const auto& [bar, icons] : {std::pair{kFaceBarId, 1}, {kBallBarId, 3}, {kBoneBarId, 2}})
        EXPECT_EQ(SendMessage(rig[bar], QZIBM_GETCOUNT, 0, 0), icons) << bar;

    const std::function<void()> waysToLeave[] = {
        [&] { SetFocus(rig[kEventListId]); }, [&] { rig.command(kDayNextId); },
        [&] { rig.command(kMonthNextId); }, [&] { rig.view.Show(false); },
        [&] { rig.view.DestroyWindow(); }};
    for (std::u16string comment; const auto& leave : waysToLeave) {
        rig.view.Show(true);
        rig.select(kToday);
        type(kDiaryTitleId, std::u16string(17, u'犬'));
        type(kOwnerCommentId, comment += u"!");
        leave();
        EXPECT_EQ(readDiaryPage(kToday)->comment, WSTRING(comment));
    }
    EXPECT_EQ(readDiaryPage(kToday)->title.GetLength(), 16);
    EXPECT_THAT(messages, ElementsAre());
}

TEST_F(Calendar, KeepsAnEditThatCannotBeSavedUntilTheOwnerKnows) {
    rig.writePage(kToday, u"Text");
    std::filesystem::create_directories(native(PathDiaryDayFile_comment_dat(kToday)) /
                                        "in the way");
    rig.reload();
    type(kOwnerCommentId, u"Precious");
    desk::click(rig[kCalendarId], {10, 30}); // another day
    rig.reload();
    rig.command(kUploadId);
    pass(20);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("could not be saved")));
    EXPECT_EQ(rig.selectedDay(), kToday);
    EXPECT_EQ(textOf(kOwnerCommentId), "Precious");

    type(kOwnerCommentId, u"Again");
    rig.command(kMonthNextId);
    desk::settle();
    EXPECT_EQ(messages.size(), 2u);
    EXPECT_EQ(textOf(kOwnerCommentId), "Again");

    rig.command(kDayPrevId);
    desk::settle();
    EXPECT_EQ(rig.selectedDay(), kToday - 1);
    EXPECT_EQ(textOf(kOwnerCommentId), "");
    EXPECT_EQ(messages.size(), 2u);

    rig.select(kToday);
    type(kOwnerCommentId, u"Nobody is there any more");
    rig.view.Show(false);
    rig.view.EndSession();
    desk::settle();
    rig.view.DestroyWindow();
    EXPECT_EQ(messages.size(), 2u);
}

TEST_F(Calendar, ShowsDefaultsOrNoPageForDamagedFiles) {
    rig.writePage(kToday, u"Text");
    rig.writePage(kToday + 1, u"Text");
    for (const WSTRING& path :
         {PathDiaryDayFile_title_dat(kToday), PathDiaryDayFile_comment_dat(kToday),
          PathDiaryDayFile_param_dat(kToday), PathDiaryDayFile_img_jpg(kToday),
          PathDiaryDayFile_kovaname_dat(kToday), PathDiaryDayFile_diary_dat(kToday + 1)})
        platform::saveFile(native(path), "\xFF\xD8\xFF\x7Fnonsense");
    rig.reload();
    desk::settle();
    EXPECT_EQ(textOf(kRobotNameId), "KOVA");
    EXPECT_EQ(textOf(kDaysId), "1 days");
    rig.select(kToday + 1);
    EXPECT_EQ(textOf(kRobotNameId), "");
}

TEST_F(Calendar, ReplacesAPhotoByAnIllustrationOrSaysWhyNot) {
    rig.writePage(kToday, u"Text");
    rig.reload();
    const auto photo = native(PathDiaryDayFile_img_jpg(kToday));
    const auto illustration = native(PathDiaryDayFile_illust_img_jpg(kToday));
    std::filesystem::create_directories(illustration / "in the way");
    rig.command(kDeletePhotoId);
    EXPECT_THAT(messages.back(), HasSubstr("could not be deleted"));
    EXPECT_TRUE(exists(photo));

    std::filesystem::remove_all(illustration);
    cancelsNext = true;
    rig.command(kDeletePhotoId);
    EXPECT_TRUE(exists(photo));
    rig.command(kDeletePhotoId);
    EXPECT_FALSE(exists(photo));
    EXPECT_TRUE(is_regular_file(illustration));
    EXPECT_FALSE(IsWindowEnabled(rig[kDeletePhotoId]));
}

// --- the import ----------------------------------------------------------------------------------

constexpr char kTwoAppointments[] =
    "BEGIN:VEVENT\nSUMMARY:Holiday\nDTSTART;VALUE=DATE:20270317\nEND:VEVENT\n"
    "BEGIN:VEVENT\nSUMMARY:Dentist\nDTSTART:20270317T060000Z\n"
    "BEGIN:VALARM\nTRIGGER:-PT15M\nEND:VALARM\nEND:VEVENT\n";

TEST_F(Calendar, ImportsWhatIsNew) {
    inDialog([&] { PostMessage(GetDlgItem(dialog, IDCANCEL), WM_KEYDOWN, VK_RETURN, 0); });
    import(kTwoAppointments); // which Enter does not cancel
    import(kTwoAppointments);
    EXPECT_THAT(rows(),
                ElementsAre("7:00 AM Dentist\nAction: ---", "8:00 AM Holiday\nAction: ---"));
    EXPECT_EQ(beeps, 2);
    EXPECT_THAT(messages, ElementsAre());
    EXPECT_TRUE(IsWindowEnabled(rig.top));

    TimedEvent holiday, dentist;
    rig.data->timedEntries().GetEntry(0, nullptr, &holiday);
    rig.data->timedEntries().GetEntry(1, nullptr, &dentist);
    EXPECT_FALSE(holiday.has(TimedEvent::kSpeech));
    EXPECT_TRUE(dentist.has(TimedEvent::kSpeech));
    EXPECT_EQ(dentist.leading, 15 * 60 * platform::kFileTimeSecond);
}

TEST_F(Calendar, ImportsAsMuchOfASubjectAsCouldBeTyped) {
    const std::string subject = std::string(254, 'a') + "🐕 and more";
    const std::string appointment =
        "BEGIN:VEVENT\nSUMMARY:" + subject + "\nDTSTART:20270317T060000Z\nEND:VEVENT\n";
    import(appointment);
    TimedEvent event;
    rig.data->timedEntries().GetEntry(0, nullptr, &event);
    EXPECT_EQ(event.name, WSTRING(std::u16string(254, u'a')));

    event.name = platform::toWide(subject); // as earlier versions kept it
    rig.data->SetTimedEntry(0, -1, false, event);
    import(appointment);
    EXPECT_EQ(entryCount(), 1);
}

TEST_F(Calendar, ImportsNothingWhenItFailsOrIsCancelled) {
    import(kTwoAppointments + std::string("BEGIN:VEVENT\n"));
    for (const bool byOwner : {true, false}) { // else by the end of the program
        inDialog([&] { byOwner ? click(IDCANCEL) : void(CancelOpenDialogs()); });
        import(kTwoAppointments);
    }
    SetIniText(u"Schedule", u"Calendar", u"");
    setenv("XDG_DATA_HOME", platform::dataFolder().c_str(), 1);
    rig.command(kEventImportId);
    EXPECT_THAT(messages,
                ElementsAre(testing::EndsWith("/mine.ics"), "Failed to import from the calendar.",
                            "Failed to import from the calendar.",
                            HasSubstr("[Schedule] Calendar=")));
    EXPECT_EQ(entryCount(), 0);
}

TEST_F(Calendar, StopsAtTheMostEntries) {
    for (int i = 1; i < 10'000; ++i)
        rig.data->AddTimedEntry(-1, {.starttime = utcOf({2001, 1, 1})}, false);
    import(kTwoAppointments);
    rig.command(kEventNewId);
    EXPECT_THAT(rows(), ElementsAre("8:00 AM Holiday\nAction: ---"));
    EXPECT_THAT(messages,
                ElementsAre(HasSubstr("Failed to import"), HasSubstr("Maximum Item Count")));
}

} // namespace
