// Pages behind tabs, each a dialog that is made when its tab is first shown.
#include "platform/window/body.h"
#include "platform/window/controls.h"
#include "platform/window/dialog.h"
#include "platform/window/dialog_template.h"

#include <QCoreApplication>

#include <algorithm>

namespace platform {
namespace {

constexpr int kTabId = 100, kGap = 8, kButtonWidth = 88, kButtonHeight = 26;
constexpr int kMargin = 12; ///< which the pages keep too

class Sheet {
public:
    explicit Sheet(const PROPSHEETHEADER& header) : header_(header) {
        for (const PROPSHEETPAGE& page : header.pages)
            forms_.push_back(DialogTemplate::load(page.instance, page.templateName.c_str()));
        windows_.resize(forms_.size());
    }

    intptr_t run() {
        // A page without its template would lose settings in silence.
        if (forms_.empty() ||
            std::any_of(forms_.begin(), forms_.end(), [](const auto& form) { return !form; }))
            return -1;
        window_ = make();
        if (!window_)
            return -1;
        show(std::clamp(header_.startPage, 0, int(forms_.size()) - 1));
        runModal(window_, header_.parent, [this] { return isEnded_ || !IsWindow(window_); });
        return result_;
    }

private:
    static LRESULT proc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_NCCREATE)
            SetWindowLongPtr(window, GWLP_USERDATA,
                             intptr_t(reinterpret_cast<const CREATESTRUCT*>(lParam)->createParams));
        auto* sheet = reinterpret_cast<Sheet*>(GetWindowLongPtr(window, GWLP_USERDATA));
        const auto answer =
            sheet ? sheet->handle(window, message, wParam, lParam) : std::optional<LRESULT>();
        return answer ? *answer : DefWindowProc(window, message, wParam, lParam);
    }

    std::optional<LRESULT> handle(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case WM_COMMAND:
            if (wParam == IDOK)
                accept();
            else if (wParam == IDCANCEL)
                cancel();
            return 0;
        case WM_CLOSE:
            cancel();
            return 0;
        case WM_SETFOCUS:
            FocusNextControl(window, false);
            return 0;
        case WM_NOTIFY:
            if (reinterpret_cast<const NMHDR*>(lParam)->code == TCN_SELCHANGE)
                show(int(SendMessage(tab_, TCM_GETCURSEL, 0, 0)));
            return 0;
        case PSM_SETCURSEL:
            show(std::clamp(int(wParam), 0, int(forms_.size()) - 1));
            return 1;
        case PSM_PRESSBUTTON:
            wParam == PSBTN_OK ? accept() : cancel();
            return 0;
        case PSM_CHANGED:
            return 0;
        }
        return std::nullopt;
    }

    HWND make() {
        static const bool isRegistered =
            RegisterClass({.name = u"SheetWnd", .proc = proc, .background = COLOR_BTNFACE + 1});
        (void)isRegistered;
        SIZE page;
        for (const auto& form : forms_)
            page = {std::max(page.cx, form->size.cx), std::max(page.cy, form->size.cy)};

        const HWND owner = GetTopLevelWindow(header_.parent);
        const HWND window = CreateWindowEx(0, u"SheetWnd", header_.caption.c_str(),
                                           WS_POPUP | WS_CAPTION | WS_SYSMENU, 0, 0, 1, 1, owner, 0,
                                           header_.instance, this);
        tab_ = CreateWindowEx(0, WC_TABCONTROL, u"", WS_CHILD | WS_VISIBLE | WS_TABSTOP, kGap, kGap,
                              1, 1, window, kTabId, nullptr, nullptr);
        for (size_t i = 0; i < forms_.size(); ++i) {
            const TCITEM item = {.mask = TCIF_TEXT, .pszText = forms_[i]->title.c_str()};
            SendMessage(tab_, TCM_INSERTITEM, i, LPARAM(&item));
        }
        // From the pages' size to that of the tab control, and from there to the window's.
        area_ = {0, 0, page.cx, page.cy};
        SendMessage(tab_, TCM_ADJUSTRECT, 1, LPARAM(&area_));
        const SIZE tab = {area_.width(), area_.height()};
        area_ = {kGap, kGap, kGap + tab.cx, kGap + tab.cy};
        MoveWindow(tab_, kGap, kGap, tab.cx, tab.cy);
        SendMessage(tab_, TCM_ADJUSTRECT, 0, LPARAM(&area_));

        const int width = tab.cx + 2 * kGap, top = tab.cy + 2 * kGap;
        int left = area_.right - kMargin - 2 * kButtonWidth - kGap;
        for (const auto& [id, text] : {std::pair(IDCANCEL, "Cancel"), std::pair(IDOK, "OK")}) {
            const QString caption = QCoreApplication::translate("QPlatformTheme", text);
            CreateWindowEx(0, WC_BUTTON, fromQt(caption).c_str(),
                           WS_CHILD | WS_VISIBLE | WS_TABSTOP |
                               (id == IDOK ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
                           left, top, kButtonWidth, kButtonHeight, window, id, nullptr, nullptr);
            left += kButtonWidth + kGap;
        }
        MoveWindow(window, 0, 0, width, top + kButtonHeight + kMargin);
        placeOver(window, header_.parent);
        return window;
    }

    /// What the page answers; not 0 refuses.
    LRESULT tell(int page, int32_t code) {
        const HWND window = page < 0 ? 0 : windows_[size_t(page)];
        NMHDR header = {window_ ? window_ : GetParent(window), 0, code};
        return window ? SendMessage(window, WM_NOTIFY, 0, LPARAM(&header)) : 0;
    }

    void show(int page) {
        if (page == shown_)
            return;
        if (tell(shown_, PSN_KILLACTIVE) != 0) {
            SendMessage(tab_, TCM_SETCURSEL, WPARAM(shown_), 0);
            return;
        }
        const int before = std::exchange(shown_, page);
        SendMessage(tab_, TCM_SETCURSEL, WPARAM(page), 0);
        HWND& window = windows_[size_t(page)];
        if (!window) {
            const PROPSHEETPAGE& wanted = header_.pages[size_t(page)];
            window = createDialog(*forms_[size_t(page)], wanted.instance, window_, true,
                                  wanted.proc, wanted.initParam);
            // Before the buttons in the order of the Tab key.
            SetWindowPos(window, tab_, area_.left, area_.top, area_.width(), area_.height(),
                         SWP_NOACTIVATE);
            if (const Body* body = bodyOf(window); body && body->widget)
                body->widget->raise(); // above the tab control on the screen
        }
        tell(page, PSN_SETACTIVE);
        ShowWindow(window, SW_SHOW);
        if (before >= 0)
            ShowWindow(windows_[size_t(before)], SW_HIDE);
    }

    void accept() {
        if (tell(shown_, PSN_KILLACTIVE) != 0)
            return;
        for (int page = 0; page < int(windows_.size()); ++page)
            if (tell(page, PSN_APPLY) != 0) {
                tell(shown_, PSN_SETACTIVE);
                show(page);
                return;
            }
        end(1);
    }

    void cancel() {
        if (tell(shown_, PSN_QUERYCANCEL) != 0)
            return;
        for (int page = 0; page < int(windows_.size()); ++page)
            tell(page, PSN_RESET);
        end(0);
    }

    void end(intptr_t result) {
        isEnded_ = true;
        result_ = result;
        PostMessage(window_, WM_NULL, 0, 0); // the loop may be waiting
    }

    const PROPSHEETHEADER& header_;
    std::vector<std::optional<DialogTemplate>> forms_;
    std::vector<HWND> windows_; ///< 0 for pages that were not shown yet
    HWND window_ = 0, tab_ = 0;
    RECT area_; ///< of the pages
    int shown_ = -1;
    bool isEnded_ = false;
    intptr_t result_ = 0;
};

} // namespace
} // namespace platform

intptr_t PropertySheet(const PROPSHEETHEADER& header) {
    return platform::Sheet(header).run();
}
