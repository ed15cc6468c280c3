// The scroll bar of a window that paints itself: a child along its lower edge.
#include "platform/window/controls/scroll_bar.h"

#include "platform/window/control.h"

#include <QScrollBar>

#include <algorithm>

namespace platform {
namespace {

constexpr char16_t kScrollBarClass[] = u"ScrollBar";
constexpr int kNoControlId = -1;

class ScrollBar : public Control {
public:
    using Control::Control;

    static ScrollBar* of(HWND window) {
        const Body* owner = bodyOf(window);
        const Body* body = owner ? bodyOf(owner->scrollBar) : nullptr;
        return body ? static_cast<ScrollBar*>(body->control.get()) : nullptr;
    }

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT&) override {
        bar_ = new QScrollBar(Qt::Horizontal, parent);
        connect(bar_, &QScrollBar::actionTriggered, this,
                [this](int action) { report(scrollCodeOf(action)); });
        connect(bar_, &QScrollBar::sliderReleased, this, [this] { report(SB_THUMBPOSITION); });
        return bar_;
    }

    const SCROLLINFO& info() const { return info_; }

    void set(const SCROLLINFO& wanted) {
        if (wanted.fMask & SIF_RANGE) {
            info_.nMin = wanted.nMin;
            info_.nMax = wanted.nMax;
        }
        if (wanted.fMask & SIF_PAGE)
            info_.nPage = wanted.nPage;
        const int last = std::max(info_.nMin, info_.nMax - std::max(info_.nPage - 1, 0));
        info_.nPos =
            std::clamp(wanted.fMask & SIF_POS ? wanted.nPos : info_.nPos, info_.nMin, last);
        bar_->setRange(info_.nMin, last);
        bar_->setPageStep(info_.nPage);
        bar_->setValue(info_.nPos);
        if (const bool isNeeded = last > info_.nMin; isNeeded != bool(style() & WS_VISIBLE))
            ShowWindow(handle_, isNeeded ? SW_SHOW : SW_HIDE);
    }

protected:
    bool takesFocus() const override { return false; }

private:
    void report(int code) {
        info_.nTrackPos = bar_->sliderPosition();
        // A held button repeats from inside Qt.
        Backend::get().notice([owner = GetParent(handle_), code, position = info_.nTrackPos] {
            SendMessage(owner, WM_HSCROLL, WPARAM(code) | WPARAM(uint16_t(position)) << 16, 0);
        });
    }

    QScrollBar* bar_ = nullptr;
    SCROLLINFO info_;
};

const bool isRegistered = registerControl<ScrollBar>(kScrollBarClass);

} // namespace

void placeScrollBar(HWND handle) {
    const Window* window = findWindow(handle);
    if (const Body* body = bodyOf(window); body && body->scrollBar)
        MoveWindow(body->scrollBar, 0, window->rect.height() - kScrollBarSize, window->rect.width(),
                   kScrollBarSize);
}

} // namespace platform

using namespace platform;

int SetScrollInfo(HWND window, int bar, const SCROLLINFO& info) {
    Body* body = bodyOf(window);
    if (!body || bar != SB_HORZ)
        return 0;
    if (!body->scrollBar) {
        body->scrollBar = CreateWindowEx(0, kScrollBarClass, u"", WS_CHILD, 0, 0, 1, 1, window,
                                         kNoControlId, nullptr, nullptr);
        placeScrollBar(window);
    }
    ScrollBar* found = ScrollBar::of(window);
    if (found)
        found->set(info);
    return found ? found->info().nPos : 0;
}

bool GetScrollInfo(HWND window, int bar, SCROLLINFO* info) {
    const ScrollBar* found = bar == SB_HORZ ? ScrollBar::of(window) : nullptr;
    if (found)
        *info = found->info();
    return found != nullptr;
}
