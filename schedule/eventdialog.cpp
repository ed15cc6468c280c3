#include "schedule/eventdialog.h"

#include "platform/text/unicode.h"
#include "schedule/kit/kit.h"
#include "schedule/local_days.h"
#include "schedule/resources.h"

#include <algorithm>

using namespace schedule;

namespace {

constexpr char16_t kTemplate[] = u"202";

enum Control {
    kSubject = 1009,
    kIcon = 1010,
    kAnnounce = 1011,
    kStart = 1012,
    kLead = 1014,
    kLeadSpin = 1015,
    kAction = 1016,
    kBrowse = 1017,
    kRecurring = 1018,
    kWeekly = 1019,
    kDaily = 1020,
    kMonday = 1021, ///< up to Sunday
    kEnds = 1028,
    kEnd = 1029,
};

constexpr std::pair<Control, QZS_EVENTF> kFlagBoxes[] = {{kAnnounce, QZS_EVENTF_SPEECH},
                                                         {kRecurring, QZS_EVENTF_RECURRING},
                                                         {kDaily, QZS_EVENTF_EVERYDAY},
                                                         {kEnds, QZS_EVENTF_TIMELIMITED}};
constexpr int kSpinMinutes = 60;
constexpr uint64_t kLongestLead = 24 * 60 * kMinute;

constexpr uint32_t weekdayOfBox(int box) {
    return 1u << (box + 1) % 7;
}

/// The control with the first thing that is wrong. An imported lead may be longer than one that is
/// typed, and can stay.
std::optional<Control> faultOf(const QZS_EVENT& event, uint64_t formerLead) {
    if (event.leading > kLongestLead && event.leading != formerLead)
        return kLead;
    if (event.flags & QZS_EVENTF_RECURRING && event.flags & QZS_EVENTF_TIMELIMITED &&
        event.starttime > event.endtime)
        return kEnd;
    if (GetEventOccurrence(event, 0) == 0)
        return event.flags & QZS_EVENTF_EVERYDAY ? kDaily : kWeekly;
    return {};
}

} // namespace

CQZEventDialog::CQZEventDialog(IQZScheduleSite& site, const QZS_EVENT& event,
                               std::optional<std::u16string> action, int day)
    : site_(site), event_(event), currentAction_(std::move(action)), day_(day) {
    site_.AddRef();
    AddCallback(WM_INITDIALOG, &CQZEventDialog::onInit);
    AddCallback(WM_DRAWITEM, &CQZEventDialog::drawAction);
    AddCommandCallback(IDOK, kAnyCode, &CQZEventDialog::onOk);
    AddCommandCallback(IDCANCEL, kAnyCode, &CQZEventDialog::onCancel);
    AddCommandCallback(kBrowse, BN_CLICKED, &CQZEventDialog::onBrowse);
    for (const Control button : {kRecurring, kWeekly, kDaily, kEnds})
        AddCommandCallback(button, BN_CLICKED, &CQZEventDialog::updateEnabling);
}

CQZEventDialog::~CQZEventDialog() {
    ImageList_Destroy(icons_);
    site_.Release();
}

bool CQZEventDialog::DoModal(HWND owner) {
    return XS_WNDDIALOG_wnddlg1::DoModal(resourceModule(), kTemplate, owner) == IDOK;
}

void CQZEventDialog::onInit() {
    send(kSubject, EM_LIMITTEXT, kLongestSubject, nullptr);
    icons_ = loadStrip(resourceModule(), kEventIconStrip, kEventIconCount);
    SendDlgItemMessage(GetHwnd(), kIcon, QZIPM_SETIMAGELIST, 0, icons_);
    send(kIcon, QZIPM_SETTEXT, 0, text(Text::IconNames).c_str());
    SetSpinRange(kLeadSpin, 0, kSpinMinutes);

    const std::u16string date(platform::picture(platform::DatePicture::Short));
    const std::u16string time(platform::picture(platform::DatePicture::TimeNoSeconds));
    send(kStart, DTM_SETFORMAT, 0, (date + u' ' + time).c_str());
    send(kEnd, DTM_SETFORMAT, 0, date.c_str());

    if (!(event_.flags & QZS_EVENTF_RECURRING)) {
        event_.flags &= ~(QZS_EVENTF_EVERYDAY | QZS_EVENTF_TIMELIMITED);
        event_.daysofweek = weekdayBit(day_);
        event_.endtime = endOf(day_);
    }
    fillActions(Choose::Current);
    showEvent();
    updateEnabling();
}

void CQZEventDialog::showEvent() {
    SetItemText(kSubject, orEmpty(event_.name));
    SendDlgItemMessage(GetHwnd(), kIcon, QZIPM_SETCURSEL, WPARAM(imageOfIcon(event_.iconid)), true);
    showTime(kStart, event_.starttime);
    showTime(kEnd, event_.endtime);
    SetItemText(kLead, platform::toWide(std::to_string(event_.leading / kMinute)).c_str());
    for (const auto& [box, flag] : kFlagBoxes)
        SetCheck(box, event_.flags & flag);
    SetCheck(kWeekly, !(event_.flags & QZS_EVENTF_EVERYDAY));
    for (int box = 0; box < 7; ++box)
        SetCheck(kMonday + box, event_.daysofweek & weekdayOfBox(box));
}

void CQZEventDialog::updateEnabling() {
    const bool isRecurring = IsItemChecked(kRecurring);
    for (const Control button : {kWeekly, kDaily, kEnds})
        EnableItem(button, isRecurring);
    for (int box = 0; box < 7; ++box)
        EnableItem(kMonday + box, isRecurring && !IsItemChecked(kDaily));
    EnableItem(kEnd, isRecurring && IsItemChecked(kEnds));
}

Event CQZEventDialog::readEvent() const {
    Event event;
    setText(event.name, GetItemText(kSubject));
    if (const LRESULT image = send(kIcon, QZIPM_GETCURSEL, 0, nullptr); image >= 1)
        event.iconid = uint32_t(image - 1);
    event.starttime = platform::toUtc(platform::toFileTime(timeIn(kStart)));
    event.endtime = endOf(days::fromCalendar(timeIn(kEnd)));

    // An empty field is no lead. What is no number, or below 0, is more than any check allows.
    const WSTRING lead = GetItemText(kLead);
    int minutes = 0;
    const bool isLead = lead.IsEmpty() || (lead.ToInt(&minutes) && minutes >= 0);
    event.leading = isLead ? uint64_t(minutes) * kMinute : UINT64_MAX;

    for (const auto& [box, flag] : kFlagBoxes)
        event.flags |= IsItemChecked(box) ? uint32_t(flag) : 0;
    for (int box = 0; box < 7; ++box)
        event.daysofweek |= IsItemChecked(kMonday + box) ? weekdayOfBox(box) : 0;
    return event;
}

void CQZEventDialog::onOk() {
    Event event = readEvent();
    if (const auto fault = faultOf(event, event_.leading)) {
        MessageBeep();
        ::SetFocus(GetDlgItem(GetHwnd(), *fault));
        return;
    }
    event_ = std::move(event);
    const int chosen = GetComboSel(kAction);
    action_ = chosen < 0 ? kQzsKeepAction : actions_[size_t(chosen)].value;
    End(IDOK);
}

// --- the action ----------------------------------------------------------------------------------

void CQZEventDialog::fillActions(Choose choice) {
    std::vector<std::u16string> history;
    site_.GetActionHistory(&history);
    const auto current =
        currentAction_ ? std::ranges::find(history, *currentAction_) : history.end();

    actions_ = {{text(Text::NoAction), currentAction_ ? kQzsNoAction : kQzsKeepAction}};
    if (currentAction_ && current == history.end())
        actions_.push_back({*currentAction_, kQzsKeepAction});
    const int newest = int(actions_.size());
    for (auto title = history.begin(); title != history.end(); ++title)
        actions_.push_back({*title, int32_t(title - history.begin())});

    // What the owner has just chosen counts, though it has the title of the present action.
    const bool isChosenAnew = choice == Choose::Newest && current == history.begin();
    if (current != history.end() && !isChosenAnew)
        actions_[size_t(newest + (current - history.begin()))].value = kQzsKeepAction;

    ResetComboContent(kAction);
    for (const ActionEntry& entry : actions_)
        AddComboString(kAction, entry.text.c_str());
    const auto kept = std::ranges::find(actions_, kQzsKeepAction, &ActionEntry::value);
    SetComboSel(kAction, choice == Choose::Newest ? newest : int(kept - actions_.begin()));
}

void CQZEventDialog::onBrowse() {
    if (site_.BrowseAction(GetHwnd()) == S_OK)
        fillActions(Choose::Newest);
}

/// A star marks the action that the event has.
void CQZEventDialog::drawAction() {
    const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(GetLParam());
    const bool isSelected = item.itemState & ODS_SELECTED;
    item.hDC->fillRect(item.rcItem, GetSysColor(isSelected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    if (item.itemID >= actions_.size())
        return;

    const ActionEntry& entry = actions_[item.itemID];
    const platform::Font& font = platform::Font::get({});
    const COLORREF ink = GetSysColor(isSelected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT);
    constexpr unsigned kFormat = platform::kDrawSingleLine | platform::kDrawVCenter;
    RECT place = item.rcItem;
    place.left += 2;
    if (entry.value == kQzsKeepAction)
        item.hDC->drawText(place, u"*", font, ink, kFormat);
    place.left += font.width(u"*") + 2;
    item.hDC->drawText(place, entry.text, font, ink, kFormat | platform::kDrawEllipsis);
}

// --- controls ------------------------------------------------------------------------------------

LRESULT CQZEventDialog::send(int id, uint32_t message, WPARAM wParam, const void* record) const {
    return sendRecord(GetDlgItem(GetHwnd(), id), message, wParam, record);
}

void CQZEventDialog::showTime(int id, uint64_t utc) {
    const SYSTEMTIME time = toSystemTime(localTime(utc));
    send(id, DTM_SETSYSTEMTIME, 0, &time);
}

platform::CalendarTime CQZEventDialog::timeIn(int id) const {
    SYSTEMTIME time;
    send(id, DTM_GETSYSTEMTIME, 0, &time);
    return fromSystemTime(time);
}
