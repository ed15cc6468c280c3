#include "schedule/kit/iconpicker.h"

#include "platform/window/dialogs.h"

#include <algorithm>

namespace {

constexpr int kKeyF4 = VK_F1 + 3;
constexpr int kEdge = 2, kButtonWidth = 18, kCornerRadius = 4; ///< of the closed picker
constexpr int kGridInset = 2;                                  ///< the border, and a pixel of air
constexpr int kCellMargin = 4;
constexpr unsigned kOneLine = platform::kDrawSingleLine | platform::kDrawVCenter;

/// The side of the square that has room for all pictures but the first.
int columnsFor(const IconChoices& choices) {
    int columns = 1;
    while (columns * columns < choices.count() - 1)
        ++columns;
    return columns;
}

SIZE cellSize(const IconChoices& choices) {
    const SIZE image = ImageList_GetIconSize(choices.images);
    return {image.cx + 2 * kCellMargin, image.cy + 2 * kCellMargin};
}

void drawCentered(platform::DeviceContext& context, HIMAGELIST list, int index, const RECT& rect) {
    const POINT at = centered(ImageList_GetIconSize(list), rect);
    ImageList_Draw(list, index, &context, at.x, at.y);
}

} // namespace

std::u16string_view IconChoices::caption(int index) const {
    std::u16string_view rest = index < 0 ? std::u16string_view() : captions;
    for (; index > 0 && !rest.empty(); --index)
        rest.remove_prefix(std::min(rest.find(u'\n'), rest.size() - 1) + 1);
    return rest.substr(0, rest.find(u'\n'));
}

// --- the closed picker ---------------------------------------------------------------------------

LRESULT CQZIconPicker::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_DESTROY:
        close();
        setImages(0);
        return 0;
    case QZIPM_GETIMAGELIST:
        return choices_.images;
    case QZIPM_SETIMAGELIST:
        setImages(HIMAGELIST(lParam));
        return 1;
    case QZIPM_GETTEXT:
        if (auto* buffer = recordOf<char16_t>(lParam); buffer && wParam > 0)
            buffer[choices_.captions.copy(buffer, wParam - 1)] = 0;
        return 1;
    case QZIPM_SETTEXT:
        choices_.captions = lParam ? recordOf<const char16_t>(lParam) : u"";
        redraw();
        return 1;
    case QZIPM_GETCURSEL:
        return selection_;
    case QZIPM_SETCURSEL:
        if (int(wParam) < -1 || int(wParam) >= choices_.count())
            return 0;
        selection_ = int(wParam);
        redraw(lParam);
        return 1;
    case WM_COMMAND:
        button_ = Button::Normal;
        redraw();
        if (wParam == CQZIconPickerDropDown::Picked)
            choose(int(lParam));
        return 0;
    }
    if (const auto answer = handleInput(message, wParam, lParam))
        return *answer;
    return KitWindow::handle(message, wParam, lParam);
}

std::optional<LRESULT> CQZIconPicker::handleInput(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS |
               (isOpen() && (wParam == VK_RETURN || wParam == VK_ESCAPE) ? DLGC_WANTALLKEYS : 0);
    case WM_KILLFOCUS:
        close();
        [[fallthrough]];
    case WM_SETFOCUS:
        redraw();
        return 0;
    case WM_KEYDOWN:
        onKey(int(wParam));
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(window());
        setButton(Button::Pressed);
        isOpen() ? close() : open();
        return 0;
    case WM_MOUSEMOVE:
        TrackMouseLeave(window());
        [[fallthrough]];
    case WM_LBUTTONUP:
        setButton(contains(clientRect(), pointOf(lParam)) ? Button::Hot : Button::Normal);
        return 0;
    case WM_MOUSELEAVE:
        setButton(GetKeyState(VK_LBUTTON) < 0 && isOpen() ? Button::Pressed : Button::Normal);
        return 0;
    }
    return {};
}

void CQZIconPicker::setImages(HIMAGELIST images) {
    if (GetWindowLongPtr(window(), GWL_STYLE) & kPickerOwnsImageList && images != choices_.images)
        ImageList_Destroy(choices_.images);
    choices_.images = images;
    redraw();
}

void CQZIconPicker::setButton(Button state) {
    redraw(std::exchange(button_, state) != state);
}

void CQZIconPicker::onKey(int key) {
    if (key == kKeyF4)
        isOpen() ? close() : open();
    else if (isOpen())
        SendMessage(dropDown_, WM_KEYDOWN, WPARAM(key), 0);
    else if (key == VK_HOME || key == VK_END)
        choose(choices_.clamp(key == VK_HOME ? 0 : choices_.count()));
    else if (key == VK_LEFT || key == VK_UP)
        choose(choices_.clamp(selection_ - 1));
    else if (key == VK_RIGHT || key == VK_DOWN)
        choose(choices_.clamp(selection_ + 1));
}

void CQZIconPicker::choose(int index) {
    if (index == selection_ || index >= choices_.count())
        return;
    selection_ = index;
    redraw();
    QZS_NMICONPICK notice{.selection = index};
    notify(notice.hdr, QZIPN_SELCHANGE);
}

void CQZIconPicker::open() {
    dropDown_ = CQZIconPickerDropDown::open(window(), choices_, selection_);
    redraw();
}

void CQZIconPicker::close() {
    if (isOpen())
        SendMessage(dropDown_, WM_CLOSE, 0, 0);
}

void CQZIconPicker::paint(platform::DeviceContext& context, const RECT&) {
    const bool isFocused = GetFocus() == window() && !isOpen();
    const RECT client = clientRect(), content = inset(client, kEdge);
    const COLORREF ground = GetSysColor(COLOR_WINDOW), ink = GetSysColor(COLOR_WINDOWTEXT);
    const platform::Pen rim{GetSysColor(isFocused ? COLOR_HOTLIGHT : COLOR_WINDOWFRAME),
                            isFocused ? 2 : 1};
    context.fillRect(client, GetSysColor(COLOR_BTNFACE));
    context.drawRoundRect(client, kCornerRadius, &rim, &ground);

    const RECT button{content.right - kButtonWidth, content.top, content.right, content.bottom};
    if (button_ != Button::Normal)
        context.fillRect(button, blend(ground, ink, button_ == Button::Hot ? 15 : 6, 1));
    const POINT tip{(button.left + button.right) / 2, (button.top + button.bottom) / 2 + 2};
    for (int line = 0; line < 4; ++line)
        context.fillRect({tip.x - line, tip.y - line - 1, tip.x + line + 1, tip.y - line},
                         GetSysColor(COLOR_GRAYTEXT));

    const int imageEnd = content.left + ImageList_GetIconSize(choices_.images).cx + 2 * kEdge;
    drawCentered(context, choices_.images, selection_,
                 {content.left, content.top, imageEnd, content.bottom});
    const RECT caption = inset({imageEnd, content.top, button.left, content.bottom}, 1);
    context.drawText({caption.left + kEdge, caption.top, caption.right, caption.bottom},
                     choices_.caption(selection_), font(), ink, kOneLine);
}

// --- the grid ------------------------------------------------------------------------------------

HWND CQZIconPickerDropDown::open(HWND picker, const IconChoices& choices, int selection) {
    const int columns = columnsFor(choices);
    const SIZE cell = cellSize(choices);
    RECT below;
    GetWindowRect(picker, &below);
    Start start{picker, choices, selection};
    const HWND dropDown = CreateWindowEx(
        WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW, kClassName, u"", WS_POPUP, below.left, below.bottom,
        cell.cx * columns + 2 * kGridInset, cell.cy * (columns + 1) + 2 * kGridInset,
        GetTopLevelWindow(picker), 0, nullptr, &start);
    SendMessage(dropDown, WM_SETFONT, WPARAM(SendMessage(picker, WM_GETFONT, 0, 0)), 0);
    ShowWindow(dropDown, SW_SHOWNOACTIVATE);
    SetCapture(dropDown);
    return dropDown;
}

LRESULT CQZIconPickerDropDown::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE: {
        const auto& start = *static_cast<Start*>(recordOf<CREATESTRUCT>(lParam)->createParams);
        picker_ = start.picker;
        choices_ = start.choices;
        hot_ = start.selection;
        return 0;
    }
    case WM_MOUSEMOVE:
        if (const int index = indexAt(pointOf(lParam)); index >= 0)
            setHot(index);
        return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        hot_ = indexAt(pointOf(lParam));
        close(hot_ < 0 ? Cancelled : Picked);
        return 0;
    case WM_LBUTTONUP: { // of the click that opened it
        POINT point = pointOf(lParam);
        ClientToScreen(window(), &point);
        ScreenToClient(picker_, &point);
        return SendMessage(picker_, message, wParam, MAKELPARAM(point.x, point.y));
    }
    case WM_KEYDOWN:
        onKey(int(wParam));
        return 0;
    case WM_CAPTURECHANGED:
        close(Cancelled);
        return 0;
    case WM_CLOSE:
        close(ClosedByPicker);
        return 0;
    case WM_DESTROY:
        isClosing_ = true;
        if (GetCapture() == window())
            ReleaseCapture();
        return 0;
    }
    return KitWindow::handle(message, wParam, lParam);
}

RECT CQZIconPickerDropDown::cellOf(int index) const {
    const RECT grid = inset(clientRect(), kGridInset);
    const SIZE cell = cellSize(choices_);
    if (index == 0)
        return {grid.left, grid.top, grid.right, grid.top + cell.cy};
    const int columns = columnsFor(choices_);
    const int x = grid.left + (index - 1) % columns * cell.cx;
    const int y = grid.top + ((index - 1) / columns + 1) * cell.cy;
    return {x, y, x + cell.cx, y + cell.cy};
}

int CQZIconPickerDropDown::indexAt(POINT point) const {
    for (int index = 0; index < choices_.count(); ++index) {
        if (contains(cellOf(index), point))
            return index;
    }
    return -1;
}

void CQZIconPickerDropDown::setHot(int index) {
    redraw(std::exchange(hot_, index) != index);
}

void CQZIconPickerDropDown::onKey(int key) {
    const int row = hot_ > 0 ? columnsFor(choices_) : 1;
    switch (key) {
    case VK_RETURN:
        return close(Picked);
    case VK_ESCAPE:
        return close(Cancelled);
    case VK_HOME:
        return setHot(0);
    case VK_END:
        return setHot(choices_.clamp(choices_.count()));
    case VK_LEFT:
        return setHot(choices_.clamp(hot_ - 1));
    case VK_RIGHT:
        return setHot(choices_.clamp(hot_ + 1));
    case VK_UP:
        return setHot(choices_.clamp(hot_ - row));
    case VK_DOWN:
        return setHot(choices_.clamp(hot_ + row));
    }
}

void CQZIconPickerDropDown::close(Outcome outcome) {
    if (isClosing_)
        return;
    DestroyWindow(window());
    SendMessage(picker_, WM_COMMAND, outcome, hot_);
}

void CQZIconPickerDropDown::paint(platform::DeviceContext& context, const RECT&) {
    context.fillRect(clientRect(), GetSysColor(COLOR_WINDOW));
    context.drawFrame(clientRect(), {GetSysColor(COLOR_BTNSHADOW)});
    RECT first = cellOf(0), caption = first;
    first.right = caption.left = first.left + cellSize(choices_).cx;
    context.drawText(caption, choices_.caption(0), font(), GetSysColor(COLOR_WINDOWTEXT), kOneLine);
    for (int index = 0; index < choices_.count(); ++index)
        drawCentered(context, choices_.images, index, index == 0 ? first : cellOf(index));
    if (hot_ >= 0)
        context.drawFrame(cellOf(hot_), {GetSysColor(COLOR_HOTLIGHT)});
}
