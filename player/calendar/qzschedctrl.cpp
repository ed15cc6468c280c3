#include "player/calendar/qzschedctrl.h"

#include "base/days.h"
#include "base/record.h"
#include "platform/window/window.h"
#include "player/calendar/qzsched_dll.h"
#include "player/diary/diary_day.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"

#include <utility>

namespace QZSCHEDCTRL1 {
namespace {

// As in resources/skin/look.py.
constexpr COLORREF kGround = RGB(0xE9, 0xEE, 0xF2), kInk = RGB(0x20, 0x26, 0x2E);
constexpr COLORREF kAccent = RGB(0x2F, 0xB4, 0xBD), kDeepAccent = RGB(0x14, 0x78, 0x84);

int dayOf(uint64_t utc) {
    return days::fromCalendar(platform::toCalendar(platform::toLocal(utc)));
}

/// For a record that is only copied from.
BSTR lend(const WSTRING& text) {
    return const_cast<BSTR>(text.GetText());
}

TimedEvent toTimedEvent(const QZS_EVENT& e) {
    return {e.name, e.flags, e.starttime, e.leading, e.endtime, e.iconid, e.daysofweek};
}

QZS_EVENT lendEvent(const TimedEvent& e) {
    return {lend(e.name), e.flags, e.starttime, e.leading, e.endtime, e.iconid, e.daysofweek};
}

HRESULT giveIds(const INT_LIST& entries, std::vector<uint32_t>* ids) {
    if (!ids)
        return E_POINTER;
    ids->assign(entries.begin(), entries.end());
    return S_OK;
}

} // namespace

// --- for the owner -------------------------------------------------------------------------------

void QZSCHEDCTRL::Init(INTERFACECTRL* host, DATACTRL2::DataCtrlHandle& data) {
    host_ = host;
    data_.Attach(data);
}

bool QZSCHEDCTRL::CreateScheduleWindow(HWND parent, const RECT& place, uint32_t controlId) {
    releaseWindow();
    const QZSCHED_DLL& plugIn = QZSCHED_DLL::get();
    if (!plugIn.ScheduleWindowCreate(parent, place, controlId, this, &window_))
        return false;

    if (QZS_EVENT announced; plugIn.EventInit(&announced)) {
        announced.flags = QZS_EVENTF_SPEECH;
        window_->SetEventTemplate(&announced);
    }
    window_->SetShadeColor(kGround);
    window_->SetTextColor(kInk);
    window_->SetHotColor(kAccent);
    window_->SetSelectionColor(kDeepAccent);
    return true;
}

void QZSCHEDCTRL::ShowScheduleWindow(bool show) {
    if (HWND window = 0; window_ && SUCCEEDED(window_->GetWindow(&window)))
        ShowWindow(window, show ? SW_SHOW : SW_HIDE);
}

void QZSCHEDCTRL::UpdateScheduleWindow() {
    if (window_)
        window_->Update();
}

void QZSCHEDCTRL::releaseWindow() {
    if (window_)
        std::exchange(window_, nullptr)->Release();
}

HRESULT QZSCHEDCTRL::QueryOwnInterface(const IID& id, void** out) {
    *out = id == IID_IQZScheduleSite ? static_cast<IQZScheduleSite*>(this) : nullptr;
    return *out ? S_OK : E_NOINTERFACE;
}

// --- events --------------------------------------------------------------------------------------

HRESULT QZSCHEDCTRL::Modify(uint32_t eventid, const QZS_EVENT* peventnew, int32_t iactionnew,
                            bool multiple, uint32_t* peventidnew) {
    const int entry = changeEntry(eventid, peventnew, iactionnew, multiple);
    if (entry < 0)
        return S_FALSE;
    if (peventnew)
        setOut(peventidnew, uint32_t(entry));
    UpdateScheduleWindow();
    return S_OK;
}

int QZSCHEDCTRL::changeEntry(uint32_t eventid, const QZS_EVENT* event, int32_t action,
                             bool refuseDuplicate) {
    if (eventid == kQzsNewEvent && !event)
        return kNoEntry;
    const DATACTRL2::ChangeBatch batch(*data_, kChangeTimedEntries);
    const int entry = int(eventid), historyIndex = std::max(action, -1);
    if (!event)
        return data_->DeleteTimedEntry(entry) ? entry : kNoEntry;
    if (eventid == kQzsNewEvent)
        return data_->AddTimedEntry(historyIndex, toTimedEvent(*event), refuseDuplicate);
    return data_->SetTimedEntry(entry, historyIndex, action != kQzsKeepAction,
                                toTimedEvent(*event));
}

HRESULT QZSCHEDCTRL::Select(uint64_t tstart, uint64_t tend, bool useleading,
                            std::vector<uint32_t>* ids) {
    return giveIds(
        data_->timedEntries().Select(tstart, tend, useleading ? Lead::Use : Lead::Ignore), ids);
}

HRESULT QZSCHEDCTRL::SelectRepeat(QZS_DAYOFWEEK week, std::vector<uint32_t>* ids) {
    return giveIds(data_->timedEntries().SelectWeekday(week), ids);
}

HRESULT QZSCHEDCTRL::Inspect(uint32_t eventid, QZS_EVENT* pevent, BSTR* ppactiondesc) {
    if (ppactiondesc)
        *ppactiondesc = nullptr;
    if (eventid == kQzsNewEvent)
        return E_INVALIDARG;
    TimedEvent event;
    WSTRING title;
    if (!data_->GetTimedEntryTitle(int(eventid), &event, &title))
        return S_FALSE;
    const QZS_EVENT lent = lendEvent(event);
    if (pevent)
        QZSCHED_DLL::get().EventCopy(pevent, &lent);
    if (ppactiondesc)
        *ppactiondesc = SysAllocString(title);
    return S_OK;
}

HRESULT QZSCHEDCTRL::BrowseAction(HWND hwndowner) {
    const std::optional<int> item = host_ ? host_->BrowseAction(hwndowner) : std::nullopt;
    if (!item || !data_->IsValidItem(*item))
        return S_FALSE;
    const DATACTRL2::ChangeBatch batch(*data_, kChangeHistory);
    data_->AddToHistory(*item);
    return S_OK;
}

HRESULT QZSCHEDCTRL::GetActionHistory(std::vector<std::u16string>* titles) {
    if (!titles)
        return E_POINTER;
    titles->clear();
    for (int i = 0; i < data_->GetHistoryCount(); ++i)
        titles->emplace_back(data_->GetHistoryTitle(i).view());
    return S_OK;
}

HRESULT QZSCHEDCTRL::CanAcceptMoreEvents() {
    return data_->timedEntries().GetCount() < GetMaxTimedEntries() ? S_OK : S_FALSE;
}

// --- the diary -----------------------------------------------------------------------------------

HRESULT QZSCHEDCTRL::GetDiaryInfo(uint64_t t, QZS_DIARYINFO* pdi) {
    const std::optional<DiaryPage> page = readDiaryPage(dayOf(t));
    if (!page)
        return S_FALSE;
    const DIARY_FIGURES& figures = page->figures;
    const QZS_DIARYINFO lent{
        .title = lend(page->title),
        .kovaname = lend(page->robotName),
        .workingdays = int32_t(int64_t(figures.days) + 1),
        .workingtime = figures.minutes,
        .mileage = figures.metres,
        .face = int16_t(figures.face),
        .ball = int16_t(figures.ball),
        .bone = int16_t(figures.bone),
        .defaultphoto = page->isIllustration,
        .photo = page->picturePath.IsEmpty() ? nullptr : lend(page->picturePath),
        .kovacomment = lend(page->text),
        .usercomment = lend(page->comment),
    };
    return QZSCHED_DLL::get().DiaryInfoCopy(pdi, &lent) ? S_OK : S_FALSE;
}

HRESULT QZSCHEDCTRL::ModifyDiary(uint64_t t, const char16_t* title, const char16_t* comment) {
    if (!comment)
        return S_FALSE;
    const int day = dayOf(t);
    const bool hasComment = writeDiaryText(PathDiaryDayFile_comment_dat(day), comment);
    const bool hasTitle = writeDiaryText(PathDiaryDayFile_title_dat(day), title);
    return hasComment && hasTitle ? S_OK : E_FAIL;
}

HRESULT QZSCHEDCTRL::UploadDiary(uint64_t t) {
    if (host_ && host_->UploadDiary(dayOf(t)))
        UpdateScheduleWindow();
    return S_OK;
}

HRESULT QZSCHEDCTRL::DeleteDiaryPhoto(uint64_t t) {
    return host_ && host_->DeleteDiaryPhoto(dayOf(t)) ? S_OK : S_FALSE;
}

} // namespace QZSCHEDCTRL1
