// What the schedule window loads from its site, shows, and saves back.
#include "schedule/schedulewindow.h"

#include "base/wstring.h"
#include "platform/files/log.h"
#include "platform/window/window.h"
#include "schedule/kit/kit.h"
#include "schedule/local_days.h"
#include "schedule/resources.h"

#include <algorithm>

using namespace schedule;
using platform::DatePicture;

namespace {

constexpr int kMostIcons = 5;
constexpr double kFeetInAMetre = 3.281;
constexpr ScheduleControl kFigureLabels[] = {kDaysLabelId, kTimeLabelId, kDistanceLabelId,
                                             kFaceLabelId, kBallLabelId, kBoneLabelId};
constexpr ScheduleControl kOwnFields[] = {kDiaryTitleId, kOwnerCommentId};

std::u16string longDateWithoutWeekday(int day) {
    constexpr char16_t kLeftOver[] = u", ";
    std::u16string picture(
        WSTRING(platform::picture(DatePicture::Long)).Replace(u"dddd", u"").view());
    picture.erase(0, picture.find_first_not_of(kLeftOver));
    picture.erase(picture.find_last_not_of(kLeftOver) + 1);
    return platform::formatTime(picture, days::toCalendar(day));
}

/// A field that has the text already keeps its caret and its scrolling.
void showText(HWND control, const std::u16string& text) {
    if (GetWindowText(control) != text)
        SetWindowText(control, text.c_str());
}

} // namespace

std::u16string CQZScheduleWindow::QZS_DAYENTRY::actionText() const {
    return action ? *action : text(Text::NoAction);
}

// --- loading -------------------------------------------------------------------------------------

void CQZScheduleWindow::reload() {
    if (!site_)
        return;
    SYSTEMTIME first, end;
    sendRecord(control(kCalendarId), QZMCM_GETRANGE, reinterpret_cast<WPARAM>(&first), &end);
    days_.clear();
    for (int day = dayFromSystemTime(first); day < dayFromSystemTime(end); day = days::add(day, 1))
        days_[day] = loadDay(day);

    showText(control(kMonthCaptionId),
             formatTime(DatePicture::YearMonth, days::toCalendar(calendarDay(QZMCM_GETMONTH))));
    InvalidateRect(control(kCalendarId), nullptr, false);
    showSelectedDay();
}

CQZScheduleWindow::Day CQZScheduleWindow::loadDay(int day) const {
    Day found;
    const uint64_t start = startOf(day);
    std::vector<uint32_t> ids;
    site_->Select(start, endOf(day), false, &ids);
    for (const uint32_t id : ids) {
        QZS_DAYENTRY& entry = found.entries.emplace_back(QZS_DAYENTRY{.id = id});
        BSTR action = nullptr;
        site_->Inspect(id, &entry.event, &action);
        if (action)
            entry.action = action;
        SysFreeString(action);
        const platform::CalendarTime time = localTime(entry.event.starttime);
        entry.secondOfDay = (time.hour * 60 + time.minute) * 60 + time.second;
    }
    std::ranges::stable_sort(found.entries, {}, &QZS_DAYENTRY::secondOfDay);

    if (DiaryInfo page; site_->GetDiaryInfo(start, &page) == S_OK)
        found.page = std::move(page);
    return found;
}

const CQZScheduleWindow::Day& CQZScheduleWindow::loaded(int day) const {
    static const Day kNothing;
    const auto found = days_.find(day);
    return found == days_.end() ? kNothing : found->second;
}

void CQZScheduleWindow::followToday() {
    const int today = days::today();
    if (std::exchange(today_, today) == today)
        return;
    reload();
    const SYSTEMTIME date = dayToSystemTime(today);
    sendRecord(control(kCalendarId), QZMCM_SETTODAY, true, &date);
}

// --- showing -------------------------------------------------------------------------------------

void CQZScheduleWindow::showSelectedDay() {
    if (isSaving_)
        return; // the host updates from inside ModifyDiary, and the fields may still be needed

    bool keepsEdit = !saveDiaryIfEdited();
    if (keepsEdit && selectedDay() != shownDay_) {
        // An edit that could not be saved holds its day, until the owner knows and leaves it.
        if (refusal_ == Refusal::Told)
            keepsEdit = false;
        else
            selectDay(shownDay_);
    }

    shownDay_ = selectedDay();
    const Day day = loaded(shownDay_);
    showEntries(day);
    showText(control(kDiaryDateId), longDateWithoutWeekday(shownDay_));
    showPage(day);
    if (!keepsEdit)
        showOwnTexts(day);
    updateButtons();
}

void CQZScheduleWindow::showEntries(const Day& day) {
    const std::optional<uint32_t> selected = selectedId();
    const HWND list = control(kEventListId);
    send(kEventListId, LVM_DELETEALLITEMS);
    for (int row = 0; const QZS_DAYENTRY& entry : day.entries) {
        const std::u16string time =
            formatTime(DatePicture::TimeNoSeconds, localTime(entry.event.starttime));
        const LVITEM item{.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM,
                          .iItem = row,
                          .pszText = time.c_str(),
                          .iImage = imageOfIcon(entry.event.iconid),
                          .lParam = LPARAM(entry.id)};
        sendRecord(list, LVM_INSERTITEM, 0, &item);

        const std::u16string lines =
            text(Text::ListRow, {orEmpty(entry.event.name), entry.actionText()});
        const LVITEM second{.iSubItem = 1, .pszText = lines.c_str()};
        sendRecord(list, LVM_SETITEMTEXT, WPARAM(row++), &second);
    }
    if (selected)
        selectRowOf(*selected);
}

void CQZScheduleWindow::showPage(const Day& day) {
    const DiaryInfo page = day.page.value_or(DiaryInfo());
    const auto showFigure = [&](ScheduleControl id, const std::u16string& figure) {
        showText(control(id), day.page ? figure : u"");
    };
    const auto showCount = [&](ScheduleControl bar, int count) {
        send(bar, QZIBM_SETCOUNT, WPARAM(std::clamp(count, 0, kMostIcons)), true);
    };

    showText(control(kRobotNameId), orEmpty(page.kovaname));
    for (const ScheduleControl label : kFigureLabels)
        ShowWindow(control(label), day.page ? SW_SHOWNA : SW_HIDE);
    showFigure(kDaysId, text(Text::RunningDays, {page.workingdays}));
    showFigure(kTimeId, text(Text::RunningTime, {page.workingtime / 60, page.workingtime % 60}));
    showFigure(kDistanceId,
               text(Text::Distance, {page.mileage, int64_t(page.mileage * kFeetInAMetre + 0.5)}));
    showCount(kFaceBarId, page.face);
    showCount(kBallBarId, page.ball);
    showCount(kBoneBarId, page.bone);
    send(kDiaryPhotoId, QZPM_SETPICTURE, reinterpret_cast<WPARAM>(page.photo), true);
    showText(control(kRobotCommentId), orEmpty(page.kovacomment));
}

void CQZScheduleWindow::showOwnTexts(const Day& day) {
    showText(control(kDiaryTitleId), day.page ? orEmpty(day.page->title) : u"");
    showText(control(kOwnerCommentId), day.page ? orEmpty(day.page->usercomment) : u"");
    markEdited(false);
    refusal_ = Refusal::None;
}

void CQZScheduleWindow::updateButtons() {
    const bool hasSelection = selectedId().has_value();
    const std::optional<DiaryInfo>& page = loaded(selectedDay()).page;
    EnableWindow(control(kEventEditId), hasSelection);
    EnableWindow(control(kEventDeleteId), hasSelection);
    EnableWindow(control(kDeletePhotoId), page && page->photo && !page->defaultphoto);
    EnableWindow(control(kUploadId), page && refusal_ == Refusal::None);
    for (const ScheduleControl field : kOwnFields)
        send(field, EM_SETREADONLY, !page);
}

void CQZScheduleWindow::answerDayQuery(QZS_NMDAYINFO& query) const {
    const Day& day = loaded(dayFromSystemTime(query.day));
    if (query.mask & kAsksIcon && query.part == kQuarterTopRight && !day.entries.empty())
        query.icon = 0;
    if (query.mask & kAsksStyle && query.part == kQuarterNumber && day.page)
        query.style = kDayStyleMarked;
}

// --- what is selected ----------------------------------------------------------------------------

int CQZScheduleWindow::calendarDay(uint32_t question) const {
    SYSTEMTIME date;
    sendRecord(control(kCalendarId), question, 0, &date);
    return dayFromSystemTime(date);
}

int CQZScheduleWindow::selectedDay() const {
    return calendarDay(QZMCM_GETCURSEL);
}

void CQZScheduleWindow::selectDay(int day) {
    const SYSTEMTIME date = dayToSystemTime(day);
    sendRecord(control(kCalendarId), QZMCM_SETCURSEL, false, &date);
}

std::optional<uint32_t> CQZScheduleWindow::selectedId() const {
    LVITEM item{.mask = LVIF_PARAM,
                .iItem = int(send(kEventListId, LVM_GETNEXTITEM, WPARAM(-1), LVNI_SELECTED))};
    if (item.iItem < 0 || !sendRecord(control(kEventListId), LVM_GETITEM, 0, &item))
        return {};
    return uint32_t(item.lParam);
}

std::optional<CQZScheduleWindow::QZS_DAYENTRY> CQZScheduleWindow::selectedEntry() const {
    const std::optional<uint32_t> id = selectedId();
    for (const QZS_DAYENTRY& entry : loaded(shownDay_).entries) {
        if (entry.id == id)
            return entry;
    }
    return {};
}

bool CQZScheduleWindow::selectRowOf(uint32_t id) {
    const std::vector<QZS_DAYENTRY>& entries = loaded(shownDay_).entries;
    const auto found = std::ranges::find(entries, id, &QZS_DAYENTRY::id);
    if (found == entries.end())
        return false;
    const auto row = WPARAM(found - entries.begin());
    constexpr uint32_t kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    const LVITEM chosen{.state = kChosen, .stateMask = kChosen};
    sendRecord(control(kEventListId), LVM_SETITEMSTATE, row, &chosen);
    send(kEventListId, LVM_ENSUREVISIBLE, row);
    return true;
}

// --- the owner's title and comment ---------------------------------------------------------------

bool CQZScheduleWindow::isEdited() const {
    return send(kDiaryTitleId, EM_GETMODIFY) || send(kOwnerCommentId, EM_GETMODIFY);
}

void CQZScheduleWindow::markEdited(bool edited) {
    for (const ScheduleControl field : kOwnFields)
        send(field, EM_SETMODIFY, edited);
}

/// False when an edit is left unsaved.
bool CQZScheduleWindow::saveDiaryIfEdited() {
    if (!isEdited() || !site_)
        return true;

    const int day = shownDay_;
    markEdited(false);
    isSaving_ = true;
    const HRESULT result =
        site_->ModifyDiary(startOf(day), GetWindowText(control(kDiaryTitleId)).c_str(),
                           GetWindowText(control(kOwnerCommentId)).c_str());
    isSaving_ = false;
    if (SUCCEEDED(result)) {
        platform::logLine("schedule", "savediarymodified: %d", day);
        reload();
        return true;
    }

    markEdited(true);
    if (refusal_ == Refusal::None) {
        // Not at once: the click that has left the field would go on after the message, and count
        // as the choice of another day.
        refusal_ = Refusal::ToBeTold;
        PostMessage(window_, kTellRefusal, 0, 0);
    }
    return false;
}

void CQZScheduleWindow::tellRefusal(HWND owner) {
    if (refusal_ != Refusal::ToBeTold)
        return;
    refusal_ = Refusal::Told;
    updateButtons();
    warn(owner, text(Text::DiaryNotSaved));
}
