#include "schedule/kit/edit.h"

#include "platform/text/unicode.h"
#include "platform/window/transfer.h"

LRESULT CQZEdit::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE:
        prepare(*recordOf<CREATESTRUCT>(lParam));
        break;
    case kEditSetLimit:
        byDefault(lParam ? EM_LIMITBYTES : EM_LIMITTEXT, wParam, 0);
        return 1;
    case WM_CHAR:
    case WM_IME_CHAR:
        type(message, char16_t(wParam), lParam);
        return 0;
    case WM_PASTE:
        paste();
        return 0;
    case EM_SETREADONLY:
        if (std::exchange(isReadOnly_, wParam != 0) != (wParam != 0))
            applyColors();
        break;
    case QZSM_SETBKCOLOR:
    case QZSM_SETTEXTCOLOR:
        CQZControlBase::handle(message, wParam, lParam);
        applyColors();
        return 0;
    }
    return CQZControlBase::handle(message, wParam, lParam);
}

void CQZEdit::prepare(CREATESTRUCT& creation) {
    creation.style |=
        ES_NOHIDESEL | (creation.style & WS_VSCROLL ? ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN
                                                    : ES_AUTOHSCROLL);
    SetWindowLongPtr(window(), GWL_STYLE, creation.style);
}

void CQZEdit::applyColors() {
    SetControlColors(window(), textColor_, isReadOnly_ ? GetSysColor(COLOR_BTNFACE) : backColor_);
}

void CQZEdit::type(uint32_t message, char16_t unit, LPARAM lParam) {
    if (isReadOnly_ || unit == u'\t')
        return;
    // A voicing mark is typed after its letter, and the two become one.
    const auto selection = uintptr_t(byDefault(EM_GETSEL, 0, 0));
    const size_t start = LOWORD(selection);
    const std::u16string text = GetWindowText(window());
    std::u16string typed(1, unit);
    if (start > 0 && start <= text.size()) {
        if (auto joined = platform::widenKatakana(text[start - 1] + typed); joined.size() == 1) {
            byDefault(EM_SETSEL, start - 1, HIWORD(selection));
            typed = joined;
        }
    }
    byDefault(message, platform::widenKatakana(typed).front(), lParam);
}

void CQZEdit::paste() {
    const auto text = platform::clipboardText();
    if (text && !isReadOnly_)
        byDefault(EM_REPLACESEL, true, LPARAM(platform::widenKatakana(*text).c_str()));
}
