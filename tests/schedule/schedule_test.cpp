#include "platform/window/dialogs.h"
#include "platform/window/transfer.h"
#include "schedule/guiform.h"
#include "schedule/kit/kit.h"
#include "schedule/local_days.h"
#include "schedule/records.h"
#include "schedule/resources.h"
#include "tests/platform/window/desk.h"
#include "tests/support/local_time.h"

#include <gmock/gmock.h>

namespace {

using namespace schedule;
using testing::ElementsAre;

TEST(Records, OwnTheirTexts) {
    Event event;
    EXPECT_EQ(event.iconid, kQzsNoIcon);
    setText(event.name, u"Dentist");
    const Event copy = event;
    QZSEventClear(&event);
    EXPECT_EQ(event.name, nullptr);
    EXPECT_EQ(std::u16string(copy.name), u"Dentist");
    EXPECT_EQ(QZSEventCopy(&event, nullptr), E_POINTER);

    IQZScheduleWindow* window = nullptr;
    EXPECT_EQ(QZScheduleWindowCreate(0, nullptr, 1, nullptr, nullptr), E_POINTER);
    EXPECT_EQ(QZScheduleWindowCreate(0, nullptr, 1, nullptr, &window), E_INVALIDARG);
}

TEST(Occurrence, IsOnTheDayAskedForOrInTheFirstWeek) {
    const LocalTime now("Europe/Berlin", {2027, 3, 1});
    const auto at = [](int day, int hour = 0) { return utcOf({2027, 3, day, hour}); };
    constexpr uint32_t kWeekly = QZS_EVENTF_RECURRING, kDaily = kWeekly | QZS_EVENTF_EVERYDAY;
    constexpr uint32_t kEnds = QZS_EVENTF_TIMELIMITED;
    const struct {
        uint32_t flags;
        uint64_t end, near, expected;
    } cases[] = {
        {0, 0, at(29), at(17, 7)},      // a Wednesday; the weekly ones are on Mondays and Fridays
        {kDaily, 0, at(29), at(29, 7)}, // summer time by then
        {kDaily, 0, at(3), at(17, 7)},       {kDaily | kEnds, at(20), at(29), at(17, 7)},
        {kDaily | kEnds, at(16), at(17), 0}, {kWeekly, 0, at(26), at(26, 7)},
        {kWeekly, 0, at(25), at(19, 7)},     {kWeekly, 0, at(8), at(22, 7)},
        {kWeekly | kEnds, at(19), 0, 0},
    };
    for (const auto& each : cases) {
        const QZS_EVENT event{.flags = each.flags,
                              .starttime = at(17, 7),
                              .endtime = each.end,
                              .daysofweek = QZS_DAYOFWEEK_MON | QZS_DAYOFWEEK_FRI};
        EXPECT_EQ(GetEventOccurrence(event, each.near), each.expected) << &each - cases;
    }
}

TEST(Patterns, TakeOnlyTheMarksThatSuitTheirValues) {
    EXPECT_EQ(fillPattern(u"%d h %02d min, 100%%", {12, 5}), u"12 h 05 min, 100%");
    EXPECT_EQ(fillPattern(u"%n%d %s %s", {u"%s"}), u"%n%d %s %s");
    EXPECT_EQ(fillPattern(u"%s: %s", {std::u16string(300, u'a'), u"b"}).size(), 303u);
}

TEST(Form, ReadsStylesAndFonts) {
    using Style = CGUIForm::Style;
    EXPECT_EQ(CGUIForm::parseStyle(u"ws:tabstop border;  wxs :staticedge;align:hacenter vacenter"),
              (Style{WS_TABSTOP | WS_BORDER, WS_EX_STATICEDGE, kAlignHCenter | kAlignVCenter}));
    EXPECT_EQ(CGUIForm::parseStyle(u"visible;align:haleft hacenter vatop vabottom"), Style());
    EXPECT_EQ(CGUIForm::GetFont(u"Arial,13")->spec(), (platform::FontSpec{.height = 10}));
    EXPECT_EQ(CGUIForm::GetFont(u"Arial,12,Bold Italic")->spec(),
              (platform::FontSpec{.height = 9, .bold = true, .italic = true}));
}

class Kit : public testing::Test {
protected:
    Kit() {
        RegisterKitClasses();
        platform::dialogHooks().beep = [this] { ++beeps; };
        desk::handler = [this](const desk::Heard& heard) -> std::optional<LRESULT> {
            const auto* notice = reinterpret_cast<NMHDR*>(heard.lParam);
            if (heard.message == WM_NOTIFY && notice->code != QZMCN_GETDAYINFO)
                notices.push_back(notice->code);
            return {};
        };
    }
    ~Kit() override {
        DestroyWindow(parent);
        desk::handler = {};
    }

    const HWND parent = desk::make(WS_POPUP | WS_VISIBLE);
    std::vector<int> notices;
    int beeps = 0;
};

TEST_F(Kit, CalendarMovesByDaysWeeksMonthsAndYears) {
    const LocalTime now("Europe/Berlin", {2028, 1, 31, 12});
    const HWND calendar = desk::control(kQzMonthCalendarClass, parent, 0, u"", {0, 0, 184, 148});
    const auto day = [&](uint32_t question) {
        SYSTEMTIME date;
        sendRecord(calendar, question, 0, &date);
        return dayFromSystemTime(date);
    };
    const struct {
        uint32_t move;
        int selected, month;
    } steps[] = {
        {kMoveMonth, 2028'02'29, 2028'02'01},
        {kMoveWeek, 2028'03'07, 2028'02'01},
        {kMoveMonth, 2028'03'07, 2028'03'01},
        {kMoveWeek | kMoveBack, 2028'02'29, 2028'03'01},
        {kMoveYear | kMoveBack, 2027'02'28, 2027'02'01},
        {kMoveWeek, 2027'03'07, 2027'02'01},
        {kMoveWeek, 2027'03'14, 2027'03'01},
    };
    for (const auto& step : steps) {
        notices.clear();
        SendMessage(calendar, QZMCM_MOVE, step.move, 0);
        EXPECT_EQ(day(QZMCM_GETCURSEL), step.selected);
        EXPECT_EQ(day(QZMCM_GETMONTH), step.month);
    }
    EXPECT_THAT(notices, ElementsAre(QZMCN_VIEWCHANGE, QZMCN_SELCHANGE));

    notices.clear();
    desk::click(calendar, {5, 5}); // a weekday's name
    desk::click(calendar, {180, 145});
    EXPECT_THAT(notices, ElementsAre(QZMCN_SELCHANGE, NM_CLICK));
    desk::press(Qt::Key_Left);
    EXPECT_EQ(day(QZMCM_GETCURSEL), 2027'04'09);
}

TEST_F(Kit, PickerTakesKeysAndClicks) {
    const HWND picker =
        desk::control(kQzIconPickerClass, parent, kPickerOwnsImageList, u"", {0, 0, 150, 24});
    const auto selection = [&] { return SendMessage(picker, QZIPM_GETCURSEL, 0, 0); };
    const auto press = [&](std::initializer_list<int> keys) {
        for (const int key : keys)
            SendMessage(picker, WM_KEYDOWN, WPARAM(key), 0);
    };
    constexpr int kF4 = VK_F1 + 3;
    SetFocus(picker);
    press({kF4, VK_DOWN, VK_RETURN}); // with nothing to offer
    EXPECT_EQ(selection(), -1);

    const HIMAGELIST icons = loadStrip(resourceModule(), kEventIconStrip, kEventIconCount);
    SendMessage(picker, QZIPM_SETIMAGELIST, 0, icons);
    EXPECT_FALSE(SendMessage(picker, QZIPM_SETCURSEL, kEventIconCount, 0));
    press({VK_END, VK_RIGHT, kF4, VK_UP, VK_LEFT, VK_RETURN});
    EXPECT_EQ(selection(), 19);
    press({kF4, VK_HOME, VK_ESCAPE});
    for (const QPoint click : {QPoint(-20, 40), QPoint(40, 60)}) { // beside the grid, and on it
        SendMessage(picker, WM_LBUTTONDOWN, 0, MAKELPARAM(140, 12));
        ASSERT_NE(GetCapture(), 0u);
        SendMessage(GetCapture(), WM_LBUTTONDOWN, 0, MAKELPARAM(click.x(), click.y()));
    }
    EXPECT_EQ(selection(), 7);
    EXPECT_EQ(notices, std::vector(3, QZIPN_SELCHANGE));

    press({kF4});
    SetFocus(parent);
    EXPECT_EQ(GetCapture(), 0u);
    DestroyWindow(picker);
    EXPECT_EQ(ImageList_GetImageCount(icons), 0);
}

TEST_F(Kit, FieldWidensKatakanaAndKeepsItsBytes) {
    const HWND field = desk::control(kQzEditClass, parent);
    SendMessage(field, kEditSetLimit, 7, true);
    for (const char16_t unit : std::u16string(u"aｶﾞﾊﾟｲｲ"))
        SendMessage(field, WM_IME_CHAR, unit, 0);
    EXPECT_EQ(GetWindowText(field), u"aガパイ");
    EXPECT_EQ(beeps, 1);

    SetFocus(field);
    for (const auto& [pasted, kept] :
         {std::pair(u"ｶﾞｶﾞｶﾞｶﾞ", u"ガガガ"), {u"abcdef😀", u"abcdef"}, {u"a\r\nb\n", u"a b"}}) {
        platform::setClipboardText(pasted);
        SendMessage(field, EM_SETSEL, 0, -1);
        desk::press(Qt::Key_V, Qt::ControlModifier);
        EXPECT_EQ(GetWindowText(field), kept);
    }
    EXPECT_EQ(beeps, 1);

    const HWND box = desk::control(kQzEditClass, parent, WS_VSCROLL);
    platform::setClipboardText(u"a\nｲ\r\nb");
    SendMessage(box, WM_PASTE, 0, 0);
    SendMessage(box, EM_SETREADONLY, true, 0);
    SendMessage(box, WM_PASTE, 0, 0);
    EXPECT_EQ(GetWindowText(box), u"a\r\nイ\r\nb");
}

} // namespace
