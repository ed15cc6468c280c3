#pragma once
// The standard controls: their window classes, styles, messages and notifications. They are real
// controls of the desktop's toolkit; a class of one's own may stand on one by calling its
// procedure (`GetClassInfo`) for what it does not handle itself.
//
// Texts that a control gives out (`pszText`) are its own: valid until the control changes.
//
// What the program itself changes is notified for: the text of a single-line edit; list view rows
// inserted, deleted, selected; the selection of a tree. Nothing else is.

#include "platform/core/types.h"
#include "platform/window/drawing/device_context.h"

#include <string>

#define WC_STATIC u"STATIC"
#define WC_BUTTON u"BUTTON"
#define WC_EDIT u"EDIT"
#define WC_LISTBOX u"LISTBOX"
#define WC_COMBOBOX u"COMBOBOX"
#define WC_COMBOBOXEX u"ComboBoxEx32"
#define WC_LISTVIEW u"SysListView32"
#define WC_TREEVIEW u"SysTreeView32"
#define WC_TABCONTROL u"SysTabControl32"
#define WC_IPADDRESS u"SysIPAddress32"
#define PROGRESS_CLASS u"msctls_progress32"
#define TRACKBAR_CLASS u"msctls_trackbar32"
#define UPDOWN_CLASS u"msctls_updown32"
#define DATETIMEPICK_CLASS u"SysDateTimePick32"

/// At the head of what lParam of WM_NOTIFY points to.
struct NMHDR {
    HWND hwndFrom = 0;
    uint32_t idFrom = 0;
    int32_t code = 0;
};

constexpr int32_t NM_CLICK = -2, NM_DBLCLK = -3, NM_RCLICK = -5, NM_SETFOCUS = -7,
                  NM_KILLFOCUS = -8, NM_CUSTOMDRAW = -12;

// --- pictures of lists -------------------------------------------------------------------------

/// A list of pictures of one size. Controls that show one forget it when it is destroyed.
using HIMAGELIST = uint32_t;
HIMAGELIST ImageList_Create(int width, int height);
bool ImageList_Destroy(HIMAGELIST list);
/// A picture of another size is scaled. Returns its index, -1 on failure.
int ImageList_Add(HIMAGELIST list, const platform::Raster& picture);
int ImageList_GetImageCount(HIMAGELIST list);
SIZE ImageList_GetIconSize(HIMAGELIST list);
bool ImageList_Draw(HIMAGELIST list, int index, HDC context, int x, int y);

// --- owner-drawn items -------------------------------------------------------------------------

constexpr uint32_t ODT_COMBOBOX = 3, ODT_BUTTON = 4, ODT_LISTVIEW = 102;
constexpr uint32_t ODS_SELECTED = 0x0001, ODS_DISABLED = 0x0004, ODS_FOCUS = 0x0010;

struct DRAWITEMSTRUCT {
    uint32_t CtlType = 0, CtlID = 0;
    uint32_t itemID = 0;
    uint32_t itemAction = 1, itemState = 0;
    HWND hwndItem = 0;
    HDC hDC = nullptr;
    RECT rcItem;
    LPARAM itemData = 0;
};

struct MEASUREITEMSTRUCT {
    uint32_t CtlType = 0, CtlID = 0;
    uint32_t itemID = 0, itemWidth = 0, itemHeight = 0;
    LPARAM itemData = 0;
};

constexpr uint32_t CDDS_PREPAINT = 1, CDDS_ITEMPREPAINT = 0x10001;
constexpr LRESULT CDRF_DODEFAULT = 0, CDRF_NEWFONT = 2, CDRF_NOTIFYITEMDRAW = 0x20;

/// NM_CUSTOMDRAW of a list view. Colours that the parent sets count for the row.
struct NMLVCUSTOMDRAW {
    NMHDR hdr;
    uint32_t dwDrawStage = 0;
    RECT rc;
    uintptr_t dwItemSpec = 0; ///< row
    uint32_t uItemState = 0;
    LPARAM lItemlParam = 0;
    COLORREF clrText = 0, clrTextBk = 0;
};

// --- static ------------------------------------------------------------------------------------

constexpr uint32_t SS_LEFT = 0x00, SS_CENTER = 0x01, SS_RIGHT = 0x02, SS_ICON = 0x03,
                   SS_BITMAP = 0x0E, SS_LEFTNOWORDWRAP = 0x0C, SS_ETCHEDHORZ = 0x10,
                   SS_ETCHEDFRAME = 0x12, SS_NOPREFIX = 0x80, SS_NOTIFY = 0x100,
                   SS_CENTERIMAGE = 0x200;
constexpr uint32_t STM_SETIMAGE =
    0x0172; ///< lParam: const platform::Raster*, copied; null for none
constexpr int STN_CLICKED = 0, STN_DBLCLK = 1;

/// Text and background of a text control; also of an edit.
void SetControlColors(HWND control, COLORREF text, COLORREF background);

// --- buttons -----------------------------------------------------------------------------------

constexpr uint32_t BS_PUSHBUTTON = 0, BS_DEFPUSHBUTTON = 1, BS_CHECKBOX = 2, BS_AUTOCHECKBOX = 3,
                   BS_RADIOBUTTON = 4, BS_3STATE = 5, BS_AUTO3STATE = 6, BS_GROUPBOX = 7,
                   BS_AUTORADIOBUTTON = 9, BS_OWNERDRAW = 11, BS_PUSHLIKE = 0x1000,
                   BS_MULTILINE = 0x2000;
constexpr uint32_t BM_GETCHECK = 0x00F0, BM_SETCHECK = 0x00F1, BM_SETSTYLE = 0x00F4,
                   BM_CLICK = 0x00F5; ///< as if the user had clicked
constexpr int BST_UNCHECKED = 0, BST_CHECKED = 1, BST_INDETERMINATE = 2;
constexpr int BN_CLICKED = 0;

// --- edit --------------------------------------------------------------------------------------

// However the user pastes (keys, menu, middle button, a dropped text), the window gets WM_PASTE,
// and `clipboardText` gives that text meanwhile. A letter beyond the limit is refused with a beep;
// a pasted text is cut.

constexpr uint32_t ES_LEFT = 0, ES_CENTER = 1, ES_RIGHT = 2, ES_MULTILINE = 0x0004,
                   ES_PASSWORD = 0x0020, ES_AUTOVSCROLL = 0x0040, ES_AUTOHSCROLL = 0x0080,
                   ES_NOHIDESEL = 0x0100, ES_READONLY = 0x0800, ES_WANTRETURN = 0x1000,
                   ES_NUMBER = 0x2000;
constexpr uint32_t
    EM_GETSEL = 0x00B0, ///< low word start, high word end
    EM_SETSEL = 0x00B1, ///< 0, -1: everything; -1: nothing
    EM_GETMODIFY = 0x00B8, EM_SETMODIFY = 0x00B9, EM_GETLINECOUNT = 0x00BA,
    EM_REPLACESEL = 0x00C2, ///< lParam: text; wParam: can be undone
    EM_LIMITTEXT = 0x00C5,  ///< in units, for what is typed or pasted; 0 for no limit
    EM_SETLIMITTEXT = EM_LIMITTEXT, EM_CANUNDO = 0x00C6, EM_UNDO = 0x00C7, EM_SETREADONLY = 0x00CF,
    EM_GETLIMITTEXT = 0x00D5,
    /// Our own, in place of EM_LIMITTEXT: counts as `codePageLength` does, two for a kanji.
    EM_LIMITBYTES = 0x00DF;
constexpr int EN_SETFOCUS = 0x0100, EN_KILLFOCUS = 0x0200, EN_CHANGE = 0x0300, EN_UPDATE = 0x0400,
              EN_MAXTEXT = 0x0501;

// --- list box and combo box --------------------------------------------------------------------

constexpr uint32_t LBS_NOTIFY = 0x0001, LBS_SORT = 0x0002, LBS_MULTIPLESEL = 0x0008,
                   LBS_HASSTRINGS = 0x0040, LBS_NOINTEGRALHEIGHT = 0x0100;
constexpr uint32_t LB_ADDSTRING = 0x0180, LB_INSERTSTRING = 0x0181, LB_DELETESTRING = 0x0182,
                   LB_RESETCONTENT = 0x0184, LB_SETSEL = 0x0185, LB_SETCURSEL = 0x0186,
                   LB_GETSEL = 0x0187, LB_GETCURSEL = 0x0188,
                   LB_GETTEXT = 0x0189, ///< lParam: std::u16string*; returns the length
    LB_GETTEXTLEN = 0x018A, LB_GETCOUNT = 0x018B, LB_SETTOPINDEX = 0x0197, LB_GETITEMDATA = 0x0199,
                   LB_SETITEMDATA = 0x019A, LB_FINDSTRINGEXACT = 0x01A2;
constexpr LRESULT LB_ERR = -1;
constexpr int LBN_SELCHANGE = 1, LBN_DBLCLK = 2, LBN_SETFOCUS = 4, LBN_KILLFOCUS = 5;

constexpr uint32_t CBS_DROPDOWNLIST = 0x0003, CBS_OWNERDRAWFIXED = 0x0010, CBS_SORT = 0x0100,
                   CBS_HASSTRINGS = 0x0200;
constexpr uint32_t CB_ADDSTRING = 0x0143, CB_DELETESTRING = 0x0144, CB_GETCOUNT = 0x0146,
                   CB_GETCURSEL = 0x0147,
                   CB_GETLBTEXT = 0x0148, ///< lParam: std::u16string*; returns the length
    CB_GETLBTEXTLEN = 0x0149, CB_INSERTSTRING = 0x014A, CB_RESETCONTENT = 0x014B,
                   CB_SETCURSEL = 0x014E, CB_SHOWDROPDOWN = 0x014F, CB_GETITEMDATA = 0x0150,
                   CB_SETITEMDATA = 0x0151, CB_GETDROPPEDSTATE = 0x0157,
                   CB_FINDSTRINGEXACT = 0x0158,
                   CBEM_INSERTITEM = 0x040B, ///< lParam: const COMBOBOXEXITEM*
    CBEM_SETIMAGELIST = 0x0402;              ///< lParam: HIMAGELIST
constexpr LRESULT CB_ERR = -1;
constexpr int CBN_SELCHANGE = 1, CBN_SETFOCUS = 3, CBN_KILLFOCUS = 4;
struct COMBOBOXEXITEM {
    int iItem = -1; ///< -1 appends
    const char16_t* pszText = nullptr;
    int iImage = -1, iSelectedImage = -1;
    LPARAM lParam = 0;
};

// --- list view ---------------------------------------------------------------------------------

constexpr uint32_t LVS_REPORT = 0x0001, LVS_SINGLESEL = 0x0004, LVS_SHOWSELALWAYS = 0x0008,
                   LVS_EDITLABELS = 0x0200, LVS_OWNERDRAWFIXED = 0x0400,
                   LVS_NOCOLUMNHEADER = 0x4000, LVS_NOSORTHEADER = 0x8000,
                   LVS_EX_FULLROWSELECT = 0x0020;
constexpr uint32_t LVIF_TEXT = 0x0001, LVIF_IMAGE = 0x0002, LVIF_PARAM = 0x0004,
                   LVIF_STATE = 0x0008, LVIS_FOCUSED = 0x0001, LVIS_SELECTED = 0x0002,
                   LVCF_FMT = 0x0001, LVCF_WIDTH = 0x0002, LVCF_TEXT = 0x0004, LVNI_ALL = 0x0000,
                   LVNI_FOCUSED = 0x0001, LVNI_SELECTED = 0x0002, LVHT_NOWHERE = 0x0001,
                   LVHT_ONITEMICON = 0x0002, LVHT_ONITEMLABEL = 0x0004, LVIR_BOUNDS = 0,
                   LVIR_ICON = 1, LVIR_LABEL = 2, LVSIL_NORMAL = 0, LVSIL_SMALL = 1;
constexpr int32_t LVCFMT_LEFT = 0, LVCFMT_RIGHT = 1, LVCFMT_CENTER = 2;

struct LVITEM {
    uint32_t mask = 0;
    int iItem = 0, iSubItem = 0;
    uint32_t state = 0, stateMask = 0;
    const char16_t* pszText = nullptr;
    int iImage = -1;
    LPARAM lParam = 0;
};
struct LVCOLUMN {
    uint32_t mask = 0;
    int fmt = LVCFMT_LEFT;
    int cx = 0;
    const char16_t* pszText = nullptr;
};
struct LVHITTESTINFO {
    POINT pt;
    uint32_t flags = 0;
    int iItem = -1, iSubItem = 0;
};

constexpr uint32_t LVM_GETIMAGELIST = 0x1002,
                   LVM_SETIMAGELIST =
                       0x1003, ///< wParam: LVSIL_SMALL counts in report view; returns the old one
    LVM_GETITEMCOUNT = 0x1004, LVM_DELETEITEM = 0x1008, LVM_DELETEALLITEMS = 0x1009,
                   LVM_GETNEXTITEM =
                       0x100C, ///< wParam: the row before (-1: from the top), lParam: LVNI_
    LVM_GETITEMRECT = 0x100E,  ///< lParam: RECT*, whose left says which part (LVIR_)
    LVM_HITTEST = 0x1012,      ///< lParam: LVHITTESTINFO*
    LVM_ENSUREVISIBLE = 0x1013, LVM_SCROLL = 0x1014,
                   LVM_REDRAWITEMS = 0x1015, ///< first, last
    LVM_GETEDITCONTROL = 0x1018, LVM_DELETECOLUMN = 0x101C, LVM_GETCOLUMNWIDTH = 0x101D,
                   LVM_SETCOLUMNWIDTH = 0x101E, LVM_SETTEXTCOLOR = 0x1024, LVM_SETBKCOLOR = 0x1001,
                   LVM_GETTOPINDEX = 0x1027, LVM_GETCOUNTPERPAGE = 0x1028,
                   LVM_SETITEMSTATE = 0x102B, ///< wParam: row, -1 for all; lParam: LVITEM*
    LVM_GETITEMSTATE = 0x102C, LVM_GETSELECTEDCOUNT = 0x1032,
                   LVM_SETEXTENDEDLISTVIEWSTYLE = 0x1036, ///< mask (0: all), style
    LVM_GETEXTENDEDLISTVIEWSTYLE = 0x1037,
                   LVM_GETSUBITEMRECT = 0x1038, ///< lParam: RECT*, whose top says which column
    LVM_SUBITEMHITTEST = 0x1039, LVM_GETITEM = 0x104B, LVM_SETITEM = 0x104C,
                   LVM_INSERTITEM = 0x104D, LVM_GETCOLUMNCOUNT = 0x105E, LVM_SETCOLUMN = 0x1060,
                   LVM_INSERTCOLUMN = 0x1061, LVM_SETITEMTEXT = 0x1074, LVM_EDITLABEL = 0x1076;
constexpr int32_t LVN_ITEMCHANGED = -101, ///< NMLISTVIEW
    LVN_INSERTITEM = -102,                ///< NMLISTVIEW
    LVN_DELETEITEM = -103,                ///< NMLISTVIEW
    LVN_COLUMNCLICK = -108,               ///< NMLISTVIEW, iSubItem
    LVN_BEGINDRAG = -109,                 ///< NMLISTVIEW, ptAction
    LVN_ITEMACTIVATE = -114,              ///< NMLISTVIEW
    LVN_KEYDOWN = -155,                   ///< NMLVKEYDOWN
    LVN_BEGINLABELEDIT = -175,            ///< NMLVDISPINFO; an answer other than 0 forbids it
    LVN_ENDLABELEDIT = -176; ///< NMLVDISPINFO, text null when cancelled; not 0 takes the text
struct NMLISTVIEW {
    NMHDR hdr;
    int iItem = -1, iSubItem = 0;
    uint32_t uNewState = 0, uOldState = 0, uChanged = 0;
    POINT ptAction;
    LPARAM lParam = 0;
};
struct NMLVKEYDOWN {
    NMHDR hdr;
    uint16_t wVKey = 0;
};
struct NMLVDISPINFO {
    NMHDR hdr;
    LVITEM item;
};

// --- tree view ---------------------------------------------------------------------------------

/// A node; 0 for none. Numbers of deleted nodes are not used again.
using HTREEITEM = uintptr_t;
constexpr HTREEITEM TVI_ROOT = 0;
constexpr HTREEITEM TVI_FIRST = 1, TVI_LAST = 0; ///< as hInsertAfter

constexpr uint32_t TVS_HASBUTTONS = 0x0001, TVS_LINESATROOT = 0x0004, TVS_DISABLEDRAGDROP = 0x0010,
                   TVS_SHOWSELALWAYS = 0x0020;
constexpr uint32_t TVIF_TEXT = 0x0001, TVIF_IMAGE = 0x0002, TVIF_PARAM = 0x0004,
                   TVIF_STATE = 0x0008, TVIF_SELECTEDIMAGE = 0x0020, TVIF_CHILDREN = 0x0040,
                   TVIS_SELECTED = 0x0002, TVIS_DROPHILITED = 0x0008, TVIS_EXPANDED = 0x0020,
                   TVE_COLLAPSE = 0x0001, TVE_EXPAND = 0x0002, TVE_TOGGLE = 0x0003, TVGN_ROOT = 0,
                   TVGN_NEXT = 1, TVGN_PREVIOUS = 2, TVGN_PARENT = 3, TVGN_CHILD = 4,
                   TVGN_FIRSTVISIBLE = 5, TVGN_DROPHILITE = 8, TVGN_CARET = 9,
                   TVHT_NOWHERE = 0x0001, TVHT_ONITEMICON = 0x0002, TVHT_ONITEMLABEL = 0x0004,
                   TVHT_ONITEMBUTTON = 0x0010, TVHT_ONITEMRIGHT = 0x0020, TVHT_ONITEM = 0x0046;
struct TVITEM {
    uint32_t mask = 0;
    HTREEITEM hItem = 0;
    uint32_t state = 0, stateMask = 0;
    const char16_t* pszText = nullptr;
    int iImage = -1, iSelectedImage = -1;
    int cChildren = 0; ///< 1: a button though it has no child yet; 0: none, and it never opens
    LPARAM lParam = 0;
};
struct TVINSERTSTRUCT {
    HTREEITEM hParent = TVI_ROOT;
    HTREEITEM hInsertAfter = TVI_LAST;
    TVITEM item;
};
struct TVITEMRECT {
    HTREEITEM hItem = 0;
    RECT rect; ///< set when the node shows
};
struct TVHITTESTINFO {
    POINT pt;
    uint32_t flags = 0;
    HTREEITEM hItem = 0;
};
constexpr uint32_t TVM_DELETEITEM = 0x1101, ///< lParam: the node, TVI_ROOT for all
    TVM_EXPAND = 0x1102,                    ///< true when the node is as asked for now
    TVM_GETITEMRECT = 0x1104,               ///< wParam: text only; lParam: TVITEMRECT*
    TVM_GETCOUNT = 0x1105, TVM_SETIMAGELIST = 0x1109, TVM_GETNEXTITEM = 0x110A,
                   TVM_SELECTITEM = 0x110B, TVM_HITTEST = 0x1111, TVM_ENSUREVISIBLE = 0x1114,
                   TVM_INSERTITEM = 0x1132, TVM_GETITEM = 0x113E, TVM_SETITEM = 0x113F;
constexpr int32_t TVN_SELCHANGED = -451, ///< NMTREEVIEW
    TVN_ITEMEXPANDING = -454,            ///< NMTREEVIEW; an answer other than 0 forbids it
    TVN_ITEMEXPANDED = -455,             ///< NMTREEVIEW
    TVN_BEGINDRAG = -456;                ///< NMTREEVIEW
struct NMTREEVIEW {
    NMHDR hdr;
    uint32_t action = 0; ///< TVE_ of an expansion
    TVITEM itemOld, itemNew;
    POINT ptDrag;
};

// --- tab, progress, track bar, up-down, date and time, address ---------------------------------

constexpr uint32_t TCIF_TEXT = 0x0001, TCIF_IMAGE = 0x0002, TCIF_PARAM = 0x0008;
struct TCITEM {
    uint32_t mask = 0;
    const char16_t* pszText = nullptr;
    int iImage = -1;
    LPARAM lParam = 0;
};
constexpr uint32_t TCM_GETITEMCOUNT = 0x1304, TCM_DELETEITEM = 0x1308, TCM_DELETEALLITEMS = 0x1309,
                   TCM_GETCURSEL = 0x130B, TCM_SETCURSEL = 0x130C,
                   TCM_ADJUSTRECT =
                       0x1328, ///< wParam: 0 window to display area, 1 the other way; lParam: RECT*
    TCM_GETITEM = 0x133C, TCM_SETITEM = 0x133D, TCM_INSERTITEM = 0x133E;
constexpr int32_t TCN_SELCHANGE = -551;

constexpr uint32_t PBM_SETRANGE = 0x0401, ///< lParam: low word lowest, high word highest
    PBM_SETPOS = 0x0402, PBM_DELTAPOS = 0x0403, PBM_SETSTEP = 0x0404,
                   PBM_STEPIT = 0x0405, ///< starts over behind the end
    PBM_SETRANGE32 = 0x0406, PBM_GETPOS = 0x0408;

constexpr uint32_t TBS_AUTOTICKS = 0x0001, TBS_VERT = 0x0002, TBS_NOTICKS = 0x0010,
                   TBM_GETPOS = 0x0400, TBM_SETPOS = 0x0405, ///< wParam: redraw, lParam: position
    TBM_SETRANGE = 0x0406, ///< lParam: low word lowest, high word highest
    TBM_SETRANGEMIN = 0x0407, TBM_SETRANGEMAX = 0x0408, TBM_SETTICFREQ = 0x0414,
                   TBM_SETPAGESIZE = 0x0415, TBM_SETLINESIZE = 0x0417;
/// Low word of wParam of WM_HSCROLL and WM_VSCROLL; a track bar gives its handle as lParam.
constexpr int SB_LINEUP = 0, SB_LINEDOWN = 1, SB_PAGEUP = 2, SB_PAGEDOWN = 3, SB_THUMBPOSITION = 4,
              SB_THUMBTRACK = 5, SB_ENDSCROLL = 8, SB_LINELEFT = SB_LINEUP,
              SB_LINERIGHT = SB_LINEDOWN, SB_PAGELEFT = SB_PAGEUP, SB_PAGERIGHT = SB_PAGEDOWN;

/// The bar of a window of one's own with WS_HSCROLL. It lies over the lowest `kScrollBarSize`
/// pixels of the client area, and only while the page is smaller than the range. The window hears
/// WM_HSCROLL, and sets the new position itself.
constexpr int SB_HORZ = 0, kScrollBarSize = 12;
constexpr uint32_t SIF_RANGE = 1, SIF_PAGE = 2, SIF_POS = 4, SIF_ALL = 0x17;
struct SCROLLINFO {
    uint32_t fMask = SIF_ALL; ///< what is set; everything is given out
    int nMin = 0, nMax = 0;
    int nPage = 0;
    int nPos = 0;      ///< nMin to nMax - nPage + 1
    int nTrackPos = 0; ///< where the user has dragged it; the message has room for 16 bits alone
};
/// Returns the position.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO& info);
bool GetScrollInfo(HWND window, int bar, SCROLLINFO* info);

constexpr uint32_t UDS_SETBUDDYINT = 0x0002, UDS_ALIGNRIGHT = 0x0004, UDS_AUTOBUDDY = 0x0010,
                   UDS_ARROWKEYS = 0x0020, UDS_NOTHOUSANDS = 0x0080, UDM_SETRANGE = 0x0465,
                   UDM_SETPOS = 0x0467, UDM_GETPOS = 0x0468, UDM_SETBUDDY = 0x0469,
                   UDM_SETRANGE32 = 0x046F, ///< wParam: lowest, lParam: highest
    UDM_SETPOS32 = 0x0471, UDM_GETPOS32 = 0x0472;

/// Local calendar fields, as the date and time control takes and gives them.
struct SYSTEMTIME {
    uint16_t wYear = 0, wMonth = 0, wDayOfWeek = 0, wDay = 0;
    uint16_t wHour = 0, wMinute = 0, wSecond = 0, wMilliseconds = 0;
};
constexpr uint32_t DTS_UPDOWN = 0x0001, DTS_TIMEFORMAT = 0x0009,
                   DTM_GETSYSTEMTIME = 0x1001, ///< lParam: SYSTEMTIME*
    DTM_SETSYSTEMTIME = 0x1002,
                   DTM_SETFORMAT =
                       0x1032; ///< lParam: a date picture such as u"yyyy'/'MM'/'dd HH':'mm"
constexpr int32_t DTN_DATETIMECHANGE = -759;

constexpr uint32_t IPM_CLEARADDRESS = 0x0464,
                   IPM_SETADDRESS =
                       0x0465, ///< lParam: first field in the highest byte; 0 leaves it empty
    IPM_GETADDRESS = 0x0466;   ///< lParam: uint32_t*; returns the number of fields that are filled

// --- tooltips ----------------------------------------------------------------------------------

/// The text shows as it is when the pointer rests on the window; an empty one takes it away. It is
/// also the window's name for a screen reader.
void SetToolTip(HWND window, const char16_t* text);
/// For a part of the window; `text` is asked when it is about to show.
void SetToolTipSource(HWND window, std::u16string (*text)(void* context, POINT client),
                      void* context);
