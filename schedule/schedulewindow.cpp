#include "schedule/schedulewindow.h"

#include "platform/files/log.h"
#include "platform/window/dialogs.h"
#include "platform/window/window.h"
#include "schedule/calendarimport.h"
#include "schedule/eventdialog.h"
#include "schedule/kit/kit.h"
#include "schedule/local_days.h"
#include "schedule/resources.h"
#include "ui/skin/imagebutton.h"

using namespace schedule;

namespace {

constexpr uintptr_t kTodayTimer = 128;
constexpr uint32_t kTodayTimerMs = 4000;
constexpr int kTitleBytes = 32, kCommentLength = 1024;
constexpr platform::CalendarTime kNoon{.hour = 12};

/// The colours of the calendar that no host can set, in the look of the program.
constexpr std::pair<int, COLORREF> kCalendarColors[] = {
    {kMonthColorHeader, RGB(0xE9, 0xEE, 0xF2)}, {kMonthColorToday, RGB(0xA9, 0xDC, 0xE1)},
    {kMonthColorSunday, RGB(0xB5, 0x4A, 0x3E)}, {kMonthColorSaturday, RGB(0x14, 0x78, 0x84)},
    {kMonthColorMarked, RGB(0xFD, 0xF2, 0xDF)},
};

void redrawAll(HWND window) {
    InvalidateRect(window, nullptr);
    for (const HWND child : GetChildWindows(window))
        redrawAll(child);
}

} // namespace

HRESULT QZScheduleWindowCreate(HWND hparent, const RECT* prc, uint32_t idc, IQZScheduleSite* psite,
                               IQZScheduleWindow** ppv) {
    if (!ppv)
        return E_POINTER;
    *ppv = nullptr;
    if (!prc || !psite)
        return E_INVALIDARG;
    *ppv = CQZScheduleWindow::create(hparent, *prc, idc, *psite);
    return *ppv ? S_OK : E_FAIL;
}

// --- life ----------------------------------------------------------------------------------------

CQZScheduleWindow* CQZScheduleWindow::create(HWND parent, const RECT& place, uint32_t controlId,
                                             IQZScheduleSite& site) {
    RegisterKitClasses();
    auto* self = new CQZScheduleWindow; // counted
    const HWND window =
        self->form_.CreateFromTemplate(parent, resourceModule(), kScheduleFormTemplate);
    if (!window) {
        self->Release();
        return nullptr;
    }
    self->window_ = window;
    self->AddRef(); // the window's
    SetWindowLongPtr(window, GWLP_USERDATA, reinterpret_cast<intptr_t>(self));
    self->formProc_ = reinterpret_cast<WNDPROC>(
        SetWindowLongPtr(window, GWLP_WNDPROC, reinterpret_cast<intptr_t>(&windowProc)));
    MoveWindow(window, place.left, place.top, place.width(), place.height());
    SetWindowLongPtr(window, GWLP_ID, controlId);

    site.AddRef();
    self->site_ = &site;
    self->initialise();
    return self;
}

void CQZScheduleWindow::initialise() {
    setText(template_.name, text(Text::NewEventName).c_str());
    template_.flags |= QZS_EVENTF_SPEECH;

    const auto* listFont = reinterpret_cast<HFONT>(send(kEventListId, WM_GETFONT));
    const std::u16string longTime =
        platform::formatTime(platform::DatePicture::TimeNoSeconds, {2000, 1, 1, 22, 48});
    for (const int column : {0, 1}) {
        const LVCOLUMN description{
            .mask = LVCF_WIDTH, .cx = column == 0 && listFont ? listFont->width(longTime) + 4 : 0};
        sendRecord(control(kEventListId), LVM_INSERTCOLUMN, WPARAM(column), &description);
    }
    send(kEventListId, QZMLM_RELAYOUT);

    send(kDiaryTitleId, kEditSetLimit, kTitleBytes, true);
    send(kOwnerCommentId, kEditSetLimit, kCommentLength, false);
    send(kRobotCommentId, EM_SETREADONLY, true);

    for (const auto& [index, color] : kCalendarColors)
        send(kCalendarId, QZMCM_SETCOLOR, WPARAM(index), color);
    send(kCalendarId, QZMCM_SETMETRIC, kMetricGap, 1);
    send(kCalendarId, QZMCM_SETMETRIC, kMetricMargin, 2);
    SetBackColor(0xFFFFFF);
    SetShadeColor(0xF2F2F2);
    SetSelectionColor(0xCC3333);
    SetHotColor(0x00C0FF);
    SetTextColor(0x000000);

    followToday();
    SetTimer(window_, kTodayTimer, kTodayTimerMs);
}

void CQZScheduleWindow::onDestroy() {
    KillTimer(window_, kTodayTimer);
    if (!saveDiaryIfEdited())
        tellRefusal(0);
    std::exchange(site_, nullptr)->Release();
}

HRESULT CQZScheduleWindow::QueryInterface(const IID& id, void** out) {
    if (!out)
        return E_POINTER;
    const bool isKnown = id == IID_IUnknown || id == IID_IQZScheduleWindow;
    *out = isKnown ? this : nullptr;
    if (!isKnown)
        return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

uint32_t CQZScheduleWindow::Release() {
    const uint32_t left = --references_;
    if (left == 0)
        delete this;
    return left;
}

// --- for the host --------------------------------------------------------------------------------

HRESULT CQZScheduleWindow::GetWindow(HWND* phwnd) {
    if (!phwnd)
        return E_POINTER;
    *phwnd = window_;
    return window_ ? S_OK : E_FAIL;
}

HRESULT CQZScheduleWindow::SetBackColor(uint32_t rgb) {
    send(kMonthCaptionId, QZSM_SETBKCOLOR, rgb);
    send(kDiaryFrameId, QZSM_SETBKCOLOR, rgb);
    return setColor(kMonthColorBack, kListColorBack, rgb);
}

HRESULT CQZScheduleWindow::SetShadeColor(uint32_t rgb) {
    SendMessage(window_, QZSM_SETBKCOLOR, rgb, 0);
    return setColor(kMonthColorShade, {}, rgb);
}

HRESULT CQZScheduleWindow::SetSelectionColor(uint32_t rgb) {
    return setColor(kMonthColorSelection, kListColorSelection, rgb);
}

HRESULT CQZScheduleWindow::SetHotColor(uint32_t rgb) {
    return setColor(kMonthColorHot, kListColorHot, rgb);
}

HRESULT CQZScheduleWindow::SetTextColor(uint32_t rgb) {
    return setColor(kMonthColorText, kListColorText, rgb);
}

HRESULT CQZScheduleWindow::setColor(int ofCalendar, std::optional<int> ofList, uint32_t rgb) {
    send(kCalendarId, QZMCM_SETCOLOR, WPARAM(ofCalendar), rgb);
    if (ofList)
        send(kEventListId, QZMLM_SETCOLOR, WPARAM(*ofList), rgb);
    if (window_)
        redrawAll(window_);
    return S_OK;
}

HRESULT CQZScheduleWindow::Update() {
    if (!window_)
        return E_UNEXPECTED;
    if (isImporting_)
        return S_FALSE;
    reload();
    return S_OK;
}

HRESULT CQZScheduleWindow::SetEventTemplate(const QZS_EVENT* pv) {
    template_ = pv ? Event(*pv) : Event();
    return S_OK;
}

// --- messages ------------------------------------------------------------------------------------

LRESULT CQZScheduleWindow::windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    auto* self = reinterpret_cast<CQZScheduleWindow*>(GetWindowLongPtr(window, GWLP_USERDATA));
    self->AddRef(); // the window may go while a dialog of this message is open
    const LRESULT result = self->handle(message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        self->window_ = 0;
        self->Release();
    }
    self->Release();
    return result;
}

LRESULT CQZScheduleWindow::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (!site_)
        return CallWindowProc(formProc_, window_, message, wParam, lParam);

    switch (message) {
    case WM_DESTROY:
        onDestroy();
        return 0;
    case WM_ENABLE:
    case WM_SHOWWINDOW:
        if (!wParam && IsChild(window_, GetFocus()))
            SetFocus(GetParent(window_));
        break;
    case WM_NOTIFY:
        if (wParam == kCalendarId)
            onCalendarNotice(*reinterpret_cast<NMHDR*>(lParam));
        else if (wParam == kEventListId)
            onListNotice(*reinterpret_cast<NMHDR*>(lParam));
        return 0;
    case WM_COMMAND:
        onCommand(LOWORD(wParam), HIWORD(wParam));
        return 0;
    case WM_TIMER:
        // Another day would take the fields away from under the owner's hands.
        if (!isEdited() && !SendMessage(GetFocus(), EM_GETMODIFY, 0, 0))
            followToday();
        return 0;
    case kTellRefusal:
        tellRefusal(window_);
        return 0;
    case WM_ENDSESSION:
        if (!saveDiaryIfEdited()) {
            refusal_ = Refusal::Told; // nobody would read it
            platform::logError("schedule", "title and comment of %d could not be saved", shownDay_);
        }
        return 0;
    }
    return CallWindowProc(formProc_, window_, message, wParam, lParam);
}

void CQZScheduleWindow::onCalendarNotice(NMHDR& notice) {
    switch (notice.code) {
    case QZMCN_GETDAYINFO:
        return answerDayQuery(reinterpret_cast<QZS_NMDAYINFO&>(notice));
    case QZMCN_VIEWCHANGE:
        return reload();
    case QZMCN_SELCHANGE:
        if (selectedDay() != shownDay_) // else the reload of a new month has shown it
            showSelectedDay();
        return;
    case NM_DBLCLK:
        return newEvent();
    }
}

void CQZScheduleWindow::onListNotice(const NMHDR& notice) {
    switch (notice.code) {
    case LVN_ITEMCHANGED:
        return updateButtons();
    case LVN_ITEMACTIVATE:
        return editEvent();
    case LVN_KEYDOWN:
        if (const int key = reinterpret_cast<const NMLVKEYDOWN&>(notice).wVKey; key == VK_INSERT)
            newEvent();
        else if (key == VK_DELETE)
            deleteEvent();
    }
}

void CQZScheduleWindow::onCommand(int controlId, int code) {
    if (controlId == kDiaryTitleId || controlId == kOwnerCommentId) {
        if (code == EN_KILLFOCUS) {
            saveDiaryIfEdited();
        } else if (code == EN_CHANGE) {
            refusal_ = Refusal::None; // another edit
            updateButtons();
        }
        return;
    }
    if (code != BN_CLICKED && code != kButtonChecked)
        return;

    const auto move = [this](uint32_t step) { send(kCalendarId, QZMCM_MOVE, step); };
    switch (controlId) {
    case kMonthPrevId:
        return move(kMoveMonth | kMoveBack);
    case kMonthNextId:
        return move(kMoveMonth);
    case kDayPrevId:
        return move(kMoveDay | kMoveBack);
    case kDayNextId:
        return move(kMoveDay);
    case kEventImportId:
        return importEvents();
    case kEventNewId:
        return newEvent();
    case kEventEditId:
        return editEvent();
    case kEventDeleteId:
        return deleteEvent();
    case kDeletePhotoId:
        return deletePhoto();
    case kUploadId:
        return upload();
    }
}

HWND CQZScheduleWindow::control(ScheduleControl id) const {
    return window_ ? GetDlgItem(window_, id) : 0;
}

LRESULT CQZScheduleWindow::send(ScheduleControl id, uint32_t message, WPARAM wParam,
                                LPARAM lParam) const {
    const HWND target = control(id);
    return target ? SendMessage(target, message, wParam, lParam) : 0;
}

// --- commands ------------------------------------------------------------------------------------

void CQZScheduleWindow::newEvent() {
    if (site_->CanAcceptMoreEvents() != S_OK)
        return warn(window_, text(Text::TooManyEvents));
    const uint64_t noon = timeOn(selectedDay(), kNoon);
    QZS_DAYENTRY entry{.event = template_};
    entry.event.starttime = noon;
    runEventDialog(std::move(entry), noon);
}

void CQZScheduleWindow::editEvent() {
    if (const auto entry = selectedEntry())
        runEventDialog(*entry, startOf(selectedDay()));
}

void CQZScheduleWindow::runEventDialog(QZS_DAYENTRY entry, uint64_t time) {
    CQZEventDialog dialog(*site_, entry.event, entry.action, dayOf(time));
    if (!dialog.DoModal(window_) || !site_)
        return;
    uint32_t id = entry.id;
    if (site_->Modify(entry.id, &dialog.event(), dialog.action(), false, &id) != S_OK)
        return warn(window_, text(Text::EventNotStored));
    selectChangedEvent(id, dialog.event(), time);
}

void CQZScheduleWindow::selectChangedEvent(uint32_t id, const QZS_EVENT& event, uint64_t time) {
    selectDay(dayOf(GetEventOccurrence(event, time)));
    const LVITEM unselected{.stateMask = LVIS_SELECTED};
    sendRecord(control(kEventListId), LVM_SETITEMSTATE, WPARAM(-1), &unselected);
    if (!selectRowOf(id))
        platform::logLine("schedule", "CQZScheduleWindow: WARNING - selection not found");
    updateButtons();
}

void CQZScheduleWindow::deleteEvent() {
    const auto entry = selectedEntry();
    if (!entry)
        return;
    const platform::CalendarTime start = localTime(entry->event.starttime);
    const std::u16string description =
        text(Text::EventDescription,
             {orEmpty(entry->event.name), formatTime(platform::DatePicture::Short, start),
              formatTime(platform::DatePicture::TimeNoSeconds, start), entry->actionText()});
    const int day = selectedDay();
    const int answer = MessageBox(window_, text(Text::DeleteQuestion, {description}).c_str(),
                                  text(Text::Caption).c_str(), MB_OKCANCEL | MB_ICONQUESTION);
    if (answer != IDOK || !site_)
        return;
    if (site_->Modify(entry->id, nullptr, kQzsKeepAction, false, nullptr) != S_OK)
        warn(window_, text(Text::EventNotDeleted));
    selectDay(day);
}

void CQZScheduleWindow::importEvents() {
    if (std::exchange(isImporting_, true))
        return;
    importCalendar(window_, *site_, template_);
    isImporting_ = false;
    Update();
}

void CQZScheduleWindow::upload() {
    if (saveDiaryIfEdited() && site_)
        site_->UploadDiary(startOf(selectedDay()));
}

void CQZScheduleWindow::deletePhoto() {
    if (site_->DeleteDiaryPhoto(startOf(selectedDay())) == S_OK)
        reload();
}
