#pragma once
// The window classes that the schedule window is made of, and their messages. None of them owns a
// picture list or a font that it is given, unless it says so.

#include "platform/core/messages.h"
#include "platform/window/controls.h"

constexpr char16_t kQzStaticClass[] = u"qzs:static";
constexpr char16_t kQzIconBarClass[] = u"qzs:iconbar";
constexpr char16_t kQzPictureClass[] = u"qzs:picture";
constexpr char16_t kQzEditClass[] = u"qzs:edit";
constexpr char16_t kQzMonthCalendarClass[] = u"qzs:monthcal";
constexpr char16_t kQzMultiLineListClass[] = u"qzs:multilinelist";
constexpr char16_t kQzIconPickerClass[] = u"qziconpick";

/// Before the first of them is made. They stay registered until the program ends.
void RegisterKitClasses();

// --- all "qzs:" classes ------------------------------------------------------------------------

/// The setters take the value in wParam, and redraw when lParam is not 0.
enum : uint32_t {
    QZSM_GETBKIMAGELIST = 0x0480, ///< its first picture is the background of the parent
    QZSM_SETBKIMAGELIST,
    QZSM_GETIMAGELIST,
    QZSM_SETIMAGELIST,
    QZSM_GETBKCOLOR,
    QZSM_SETBKCOLOR,
    QZSM_GETTEXTCOLOR,
    QZSM_SETTEXTCOLOR,
    QZSM_GETALIGN,
    QZSM_SETALIGN,
};

enum : uint32_t {
    kAlignLeft = 0,
    kAlignHCenter = 1,
    kAlignRight = 2,
    kAlignHorizontal = 3,
    kAlignTop = 0,
    kAlignVCenter = 4,
    kAlignBottom = 8,
    kAlignVertical = 12,
};

// --- icon bar, picture, text field -------------------------------------------------------------

enum : uint32_t {
    QZIBM_GETCOUNT = 0x0500,
    QZIBM_SETCOUNT = 0x0501, ///< wParam: count, lParam: redraw
    /// wParam: path or null, lParam: redraw. 0 for a file that is no picture.
    QZPM_SETPICTURE = 0x0500,
    /// wParam: the limit, lParam: not 0 for bytes of the Japanese code page, 0 for units.
    kEditSetLimit = 0x0500,
};

// --- list of rows with two lines ---------------------------------------------------------------

enum : uint32_t {
    QZMLM_GETCOLOR = 0x0500, ///< wParam: kListColor...
    QZMLM_SETCOLOR =
        0x0501, ///< wParam: kListColor..., with redraw in its high word; lParam: the colour
    QZMLM_RELAYOUT = 0x0502, ///< after the columns have changed
};
enum { kListColorBack, kListColorText, kListColorSelection, kListColorHot };

// --- month calendar ----------------------------------------------------------------------------

enum : uint32_t {
    QZMCM_GETCOLOR = 0x0500, ///< wParam: kMonthColor...
    QZMCM_SETCOLOR,  ///< wParam: kMonthColor..., with redraw in its high word; lParam: the colour
    QZMCM_GETMETRIC, ///< likewise with kMetric... and pixels
    QZMCM_SETMETRIC,
    QZMCM_GETCURSEL, ///< lParam: SYSTEMTIME*, as for the next four
    QZMCM_SETCURSEL, ///< wParam: show its month, though the day is in view
    QZMCM_GETTODAY,
    QZMCM_SETTODAY, ///< selects it too
    QZMCM_GETMONTH,
    QZMCM_GETRANGE, ///< wParam: the first day in view, lParam: the day after the last; or null
    QZMCM_MOVE,     ///< wParam: kMove...
    QZMCM_HITTEST,  ///< lParam: QZS_MCHITTEST*
};

enum {
    kMonthColorShade, ///< kept, not drawn
    kMonthColorText,
    kMonthColorSelection,
    kMonthColorHot,
    kMonthColorBack,
    kMonthColorHeader,
    kMonthColorToday,
    kMonthColorSunday,
    kMonthColorSaturday,
    kMonthColorMarked,
    kMonthColorCount,
};
enum { kMetricInset, kMetricMargin, kMetricGap, kMetricCount };
enum : uint32_t { kMoveBack = 1, kMoveDay = 0, kMoveWeek = 2, kMoveMonth = 4, kMoveYear = 6 };

/// Codes of WM_NOTIFY, beside NM_CLICK, NM_DBLCLK and NM_RCLICK.
enum : int32_t {
    QZMCN_GETDAYINFO = 1, ///< while it paints, and for tooltips
    QZMCN_SELCHANGE = 2,
    QZMCN_VIEWCHANGE = 3, ///< also during its creation
};
enum : uint32_t { kAsksIcon = 1, kAsksText = 2, kAsksStyle = 4 };
enum : uint32_t { kDayStyleNormal, kDayStyleBold, kDayStyleUnderlined, kDayStyleMarked };
/// The quarters of a day's cell; the number stands in the first.
enum : int32_t {
    kQuarterNone = -1,
    kQuarterNumber,
    kQuarterTopRight,
    kQuarterBottomLeft,
    kQuarterBottomRight
};

struct QZS_NMDAYINFO {
    NMHDR hdr;
    SYSTEMTIME day;
    uint32_t mask = 0; ///< what is asked: kAsks...
    int32_t part = 0;
    // The answers.
    int32_t icon = -1;
    char16_t text[128] = {};
    uint32_t style = kDayStyleNormal;
};
static_assert(sizeof(QZS_NMDAYINFO) == 300);

struct QZS_MCHITTEST {
    POINT pt;
    SYSTEMTIME day;
    int32_t part = kQuarterNone;
};

// --- icon picker -------------------------------------------------------------------------------

/// Style: the picker destroys its picture list.
constexpr uint32_t kPickerOwnsImageList = 0x0001;

enum : uint32_t {
    QZIPM_GETIMAGELIST = 0x0500,
    QZIPM_SETIMAGELIST, ///< lParam: the list; its first picture is the choice "no icon"
    QZIPM_GETTEXT,      ///< wParam: size, lParam: buffer
    QZIPM_SETTEXT,      ///< lParam: the captions, a line for each picture
    QZIPM_GETCURSEL,
    QZIPM_SETCURSEL, ///< wParam: index or -1, lParam: redraw
};

/// Code of WM_NOTIFY: the user has chosen another icon.
constexpr int32_t QZIPN_SELCHANGE = 2;
struct QZS_NMICONPICK {
    NMHDR hdr;
    int32_t selection = -1;
};

/// SendMessage with a record or a text as lParam.
inline LRESULT sendRecord(HWND window, uint32_t message, WPARAM wParam, const void* record) {
    return SendMessage(window, message, wParam, reinterpret_cast<LPARAM>(record));
}
