#include "schedule/kit/monthcalendar.h"

#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"
#include "schedule/local_days.h"

#include <algorithm>

using schedule::dayFromSystemTime;
using schedule::dayToSystemTime;

namespace {

constexpr size_t kToolTipLength = 80;
constexpr int kFocusFrame = 2; ///< a dotted line inside so small a cell would cross the number

struct KeyMove {
    int key;
    uint32_t move;
};
constexpr KeyMove kKeyMoves[] = {{VK_RIGHT, kMoveDay},  {VK_LEFT, kMoveDay | kMoveBack},
                                 {VK_DOWN, kMoveWeek},  {VK_UP, kMoveWeek | kMoveBack},
                                 {VK_NEXT, kMoveMonth}, {VK_PRIOR, kMoveMonth | kMoveBack}};

int firstOfMonth(int day) {
    return day / 100 * 100 + 1;
}

/// The same day of another month, or the last one of a month that is too short for it.
int addMonths(int day, int count) {
    const platform::CalendarTime from = days::toCalendar(day);
    const int months = from.year * 12 + from.month - 1 + count;
    platform::CalendarTime to{months / 12, months % 12 + 1, from.day};
    while (to.day > 28 && !platform::isValidDate(to.year, to.month, to.day))
        --to.day;
    return days::fromCalendar(to);
}

/// All six weeks around it have to exist.
bool canBeShown(int day) {
    return day >= 1602'01'01 && day <= 9998'12'31 && days::isValid(day);
}

LRESULT giveDay(int day, uintptr_t record) {
    if (record)
        *reinterpret_cast<SYSTEMTIME*>(record) = dayToSystemTime(day);
    return 1;
}

RECT quarterOf(const RECT& cell, int part) {
    const int x = (cell.left + cell.right) / 2, y = (cell.top + cell.bottom) / 2;
    const bool isRight = part & 1, isLower = part & 2;
    return {isRight ? x : cell.left, isLower ? y : cell.top, isRight ? cell.right : x,
            isLower ? cell.bottom : y};
}

bool meet(const RECT& a, const RECT& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

} // namespace

LRESULT CQZMonthCalendar::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    const size_t index = LOWORD(wParam);
    switch (message) {
    case WM_CREATE:
        onCreate();
        return 0;
    case WM_SIZE:
    case WM_SETFONT:
        CQZControlBase::handle(message, wParam, lParam);
        layOut();
        return 0;
    case QZMCM_GETCOLOR:
        return index < colors_.size() ? colors_[index] : 0;
    case QZMCM_SETCOLOR:
        if (index >= colors_.size())
            return 0;
        colors_[index] = COLORREF(lParam);
        redraw(HIWORD(wParam));
        return 1;
    case QZMCM_GETMETRIC:
        return index < metrics_.size() ? metrics_[index] : 0;
    case QZMCM_SETMETRIC:
        if (index >= metrics_.size())
            return 0;
        metrics_[index] = int(lParam);
        layOut();
        redraw(HIWORD(wParam));
        return 1;
    case QZMCM_GETCURSEL:
        return giveDay(selected_, lParam);
    case QZMCM_GETTODAY:
        return giveDay(today_, lParam);
    case QZMCM_GETMONTH:
        return giveDay(month_, lParam);
    case QZMCM_GETRANGE:
        giveDay(firstInView_, wParam);
        return giveDay(dayIn(kDays), lParam);
    case QZMCM_SETTODAY:
        today_ = dayFromSystemTime(*recordOf<SYSTEMTIME>(lParam));
        redraw();
        [[fallthrough]];
    case QZMCM_SETCURSEL:
        select(dayFromSystemTime(*recordOf<SYSTEMTIME>(lParam)),
               wParam ? View::ShowMonth : View::Keep);
        return 1;
    case QZMCM_MOVE:
        move(uint32_t(wParam));
        return 1;
    case QZMCM_HITTEST: {
        auto& hit = *recordOf<QZS_MCHITTEST>(lParam);
        const Spot spot = spotAt(hit.pt);
        hit.day = spot.cell < 0 ? SYSTEMTIME{} : dayToSystemTime(dayIn(spot.cell));
        hit.part = spot.part;
        return spot.cell >= 0;
    }
    }
    if (const auto answer = handleInput(message, wParam, lParam))
        return *answer;
    return CQZControlBase::handle(message, wParam, lParam);
}

std::optional<LRESULT> CQZMonthCalendar::handleInput(uint32_t message, WPARAM wParam,
                                                     LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        redraw();
        return 0;
    case WM_KEYDOWN:
        if (const auto* found = std::ranges::find(kKeyMoves, int(wParam), &KeyMove::key);
            found != std::end(kKeyMoves)) {
            move(found->move);
            return 0;
        }
        break;
    case WM_MOUSEMOVE:
        hover(spotAt(pointOf(lParam)));
        return 0;
    case WM_MOUSELEAVE:
        hover({});
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN: {
        const Spot spot = spotAt(pointOf(lParam));
        const int day = spot.cell < 0 ? 0 : dayIn(spot.cell);
        if (message == WM_LBUTTONDOWN) {
            SetFocus(window());
            select(day, View::Keep);
        }
        const int32_t code = message == WM_LBUTTONDOWN   ? NM_CLICK
                             : message == WM_RBUTTONDOWN ? NM_RCLICK
                                                         : NM_DBLCLK;
        if (day)
            tellParent(code, day, spot.part);
        return 0;
    }
    }
    return {};
}

void CQZMonthCalendar::onCreate() {
    today_ = selected_ = days::today();
    SetToolTipSource(
        window(),
        [](void* self, POINT at) { return static_cast<CQZMonthCalendar*>(self)->toolTipAt(at); },
        this);
    layOut();
    showMonthOf(today_);
}

// --- the selected day and the view ---------------------------------------------------------------

void CQZMonthCalendar::select(int day, View view) {
    if (day == selected_ || !canBeShown(day))
        return;
    selected_ = day;
    announceSelection(view);
}

void CQZMonthCalendar::move(uint32_t code) {
    const int direction = code & kMoveBack ? -1 : 1;
    switch (code & ~kMoveBack) {
    case kMoveDay:
        return select(days::add(selected_, direction), View::Keep);
    case kMoveWeek:
        return select(days::add(selected_, direction * kColumns), View::Keep);
    case kMoveYear:
        return select(addMonths(selected_, direction * 12), View::ShowMonth);
    case kMoveMonth:
        // A day of the neighbouring month that is selected already stays so.
        if (firstOfMonth(selected_) == addMonths(month_, direction))
            return announceSelection(View::ShowMonth);
        return select(addMonths(selected_, direction), View::ShowMonth);
    }
}

void CQZMonthCalendar::announceSelection(View view) {
    if (view == View::ShowMonth || selected_ < firstInView_ || selected_ >= dayIn(kDays))
        showMonthOf(selected_);
    redraw();
    tellParent(QZMCN_SELCHANGE, selected_);
}

void CQZMonthCalendar::showMonthOf(int day) {
    if (firstOfMonth(day) == month_)
        return;
    month_ = firstOfMonth(day);
    firstInView_ = days::add(month_, -days::toCalendar(month_).weekday);
    tellParent(QZMCN_VIEWCHANGE, month_);
}

void CQZMonthCalendar::tellParent(int32_t code, int day, int part) const {
    QZS_NMDAYINFO info{.day = dayToSystemTime(day), .part = part};
    notify(info.hdr, code);
}

QZS_NMDAYINFO CQZMonthCalendar::askParent(int day, uint32_t mask, int part) const {
    QZS_NMDAYINFO info{.day = dayToSystemTime(day), .mask = mask, .part = part};
    notify(info.hdr, QZMCN_GETDAYINFO);
    return info;
}

// --- the grid ------------------------------------------------------------------------------------

void CQZMonthCalendar::layOut() {
    const RECT area = inset(clientRect(), metrics_[kMetricInset]);
    const int gap = metrics_[kMetricGap];
    // Where the k-th of `count` equal shares of a span begins, or (`k` + 1 shares, k gaps) ends.
    const auto edge = [gap](int begin, int end, int count, int shares, int gaps) {
        return begin + MulDiv(shares, end - begin - (count - 1) * gap, count) + gaps * gap;
    };
    for (int k = 0; k < kColumns; ++k) {
        edges_[k].left = edge(area.left, area.right, kColumns, k, k);
        edges_[k].right = edge(area.left, area.right, kColumns, k + 1, k);
    }
    edges_[0].top = area.top;
    edges_[0].bottom = area.top + font().lineStep() + 2 * metrics_[kMetricMargin];
    for (int week = 0; week < kWeeks; ++week) {
        edges_[week + 1].top = edge(edges_[0].bottom + gap, area.bottom, kWeeks, week, week);
        edges_[week + 1].bottom = edge(edges_[0].bottom + gap, area.bottom, kWeeks, week + 1, week);
    }
}

int CQZMonthCalendar::dayIn(int cell) const {
    return days::add(firstInView_, cell);
}

RECT CQZMonthCalendar::rectOf(int cell) const {
    const RECT &column = edges_[cell % kColumns], &row = edges_[cell / kColumns + 1];
    return {column.left, row.top, column.right, row.bottom};
}

CQZMonthCalendar::Spot CQZMonthCalendar::spotAt(POINT point) const {
    for (int cell = 0; cell < kDays; ++cell) {
        const RECT rect = rectOf(cell);
        if (!contains({rect.left, rect.top, rect.right + 1, rect.bottom + 1}, point))
            continue;
        const RECT number = quarterOf(rect, kQuarterNumber);
        return {cell, (point.x >= number.right ? 1 : 0) + (point.y >= number.bottom ? 2 : 0)};
    }
    return {};
}

void CQZMonthCalendar::hover(Spot spot) {
    if (spot == hovered_)
        return;
    for (const int cell : {hovered_.cell, spot.cell}) {
        if (cell >= 0) {
            const RECT rect = rectOf(cell);
            InvalidateRect(window(), &rect, false);
        }
    }
    hovered_ = spot;
    if (spot.cell >= 0)
        TrackMouseLeave(window());
}

std::u16string CQZMonthCalendar::toolTipAt(POINT point) const {
    const Spot spot = spotAt(point);
    if (spot.cell < 0)
        return {};
    QZS_NMDAYINFO info = askParent(dayIn(spot.cell), kAsksText, spot.part);
    info.text[kToolTipLength] = 0;
    return info.text;
}

// --- painting ------------------------------------------------------------------------------------

void CQZMonthCalendar::paint(platform::DeviceContext& context, const RECT& dirty) {
    paintBackground(context);
    for (int column = 0; column < kColumns; ++column) {
        const RECT rect{edges_[column].left, edges_[0].top, edges_[column].right, edges_[0].bottom};
        if (!meet(rect, dirty))
            continue;
        context.fillRect(rect, colors_[kMonthColorHeader]);
        const std::u16string_view name = platform::shortDayName(column);
        const POINT at = centered({font().width(name), font().height()}, rect);
        context.drawText(at.x, at.y, name, font(), colors_[kMonthColorText]);
    }
    for (int cell = 0; cell < kDays; ++cell) {
        if (meet(rectOf(cell), dirty))
            paintDay(context, cell);
    }
}

void CQZMonthCalendar::paintDay(platform::DeviceContext& context, int cell) const {
    const int day = dayIn(cell);
    const uint32_t style = askParent(day, kAsksStyle, kQuarterNumber).style;
    const RECT rect = rectOf(cell), inner = inset(rect, metrics_[kMetricMargin]);

    const COLORREF ground = colors_[day == today_              ? kMonthColorToday
                                    : style == kDayStyleMarked ? kMonthColorMarked
                                                               : kMonthColorBack];
    context.fillRect(rect,
                     cell == hovered_.cell ? blend(ground, colors_[kMonthColorHot], 8, 2) : ground);
    if (day == selected_)
        context.drawFrame(
            rect, {colors_[kMonthColorSelection], GetFocus() == window() ? kFocusFrame : 1});
    if (images_)
        paintIcons(context, cell, inner);

    platform::FontSpec spec = font().spec();
    spec.bold |= style == kDayStyleBold;
    spec.underline |= style == kDayStyleUnderlined;
    const platform::Font& numberFont = platform::Font::get(spec);
    const std::u16string number = platform::toWide(std::to_string(day % 100));
    const POINT at =
        centered({numberFont.width(number), numberFont.height()}, quarterOf(inner, kQuarterNumber));
    context.drawText(std::max(at.x, inner.left), std::max(at.y, inner.top), number, numberFont,
                     numberColor(cell));
}

void CQZMonthCalendar::paintIcons(platform::DeviceContext& context, int cell,
                                  const RECT& inner) const {
    const int day = dayIn(cell);
    const SIZE size = ImageList_GetIconSize(images_);
    for (const int part : {kQuarterTopRight, kQuarterBottomLeft, kQuarterBottomRight}) {
        const int icon = askParent(day, kAsksIcon, part).icon;
        if (icon < 0)
            continue;
        const RECT place = quarterOf(inner, part);
        if (hovered_ == Spot{cell, part})
            context.fillRect(place,
                             day == today_
                                 ? blend(colors_[kMonthColorToday], colors_[kMonthColorBack], 7, 3)
                                 : blend(colors_[kMonthColorBack], colors_[kMonthColorHot], 7, 3));
        const POINT at = centered(size, place);
        ImageList_Draw(images_, icon, &context,
                       std::max(inner.left, std::min(at.x, inner.right - size.cx)),
                       std::max(inner.top, std::min(at.y, inner.bottom - size.cy)));
    }
}

COLORREF CQZMonthCalendar::numberColor(int cell) const {
    if (firstOfMonth(dayIn(cell)) != month_)
        return GetSysColor(COLOR_GRAYTEXT);
    const int column = cell % kColumns;
    return colors_[column == 0              ? kMonthColorSunday
                   : column == kColumns - 1 ? kMonthColorSaturday
                                            : kMonthColorText];
}
