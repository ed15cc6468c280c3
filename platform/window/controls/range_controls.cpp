// Controls that show or take a number: progress bar, track bar, up-down arrows.
#include "platform/window/control.h"

#include <QProgressBar>
#include <QSlider>
#include <QToolButton>

#include <algorithm>

namespace platform {
namespace {

class Progress : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT&) override {
        bar_ = new QProgressBar(parent);
        bar_->setTextVisible(false);
        bar_->setRange(0, 100);
        bar_->setValue(0);
        return bar_;
    }

protected:
    bool takesFocus() const override { return false; }
    intptr_t dialogCode(int) const override { return DLGC_STATIC; }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        const int low = bar_->minimum(), high = bar_->maximum(), before = bar_->value();
        switch (message) {
        case PBM_SETRANGE:
            bar_->setRange(LOWORD(WPARAM(lParam)), HIWORD(WPARAM(lParam)));
            return 1;
        case PBM_SETRANGE32:
            bar_->setRange(int(wParam), int(lParam));
            return 1;
        case PBM_SETPOS:
            bar_->setValue(std::clamp(int(wParam), low, high));
            return before;
        case PBM_DELTAPOS:
            bar_->setValue(std::clamp(before + int(wParam), low, high));
            return before;
        case PBM_SETSTEP:
            return std::exchange(step_, int(wParam));
        case PBM_STEPIT: {
            const int next = before + step_;
            bar_->setValue(next > high ? low + (next - low) % std::max(1, high - low) : next);
            return before;
        }
        case PBM_GETPOS:
            return before;
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    QProgressBar* bar_ = nullptr;
    int step_ = 10;
};

class TrackBar : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        slider_ = new QSlider(create.style & TBS_VERT ? Qt::Vertical : Qt::Horizontal, parent);
        slider_->setInvertedAppearance(create.style & TBS_VERT); // the lowest value is on top
        slider_->setRange(0, 100);
        slider_->setPageStep(20);
        if (!(create.style & TBS_NOTICKS) && create.style & TBS_AUTOTICKS)
            slider_->setTickPosition(QSlider::TicksBelow);
        connect(slider_, &QSlider::actionTriggered, this, [this](int action) { action_ = action; });
        connect(slider_, &QSlider::valueChanged, this, [this] {
            if (!isOwn_)
                scroll(scrollCodeOf(action_));
        });
        connect(slider_, &QSlider::sliderReleased, this, [this] { scroll(SB_ENDSCROLL); });
        return slider_;
    }

protected:
    intptr_t dialogCode(int) const override { return DLGC_WANTARROWS; }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        isOwn_ = true;
        const auto answer = handleOwn(message, wParam, lParam);
        isOwn_ = false;
        return answer ? answer : Control::handle(message, wParam, lParam);
    }

private:
    std::optional<LRESULT> handleOwn(uint32_t message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case TBM_GETPOS:
            return slider_->value();
        case TBM_SETPOS:
            slider_->setValue(int(lParam));
            return 0;
        case TBM_SETRANGE:
            slider_->setRange(int16_t(LOWORD(WPARAM(lParam))), int16_t(HIWORD(WPARAM(lParam))));
            return 0;
        case TBM_SETRANGEMIN:
            slider_->setMinimum(int(lParam));
            return 0;
        case TBM_SETRANGEMAX:
            slider_->setMaximum(int(lParam));
            return 0;
        case TBM_SETTICFREQ:
            slider_->setTickInterval(int(wParam));
            return 0;
        case TBM_SETPAGESIZE: {
            const int before = slider_->pageStep();
            slider_->setPageStep(int(lParam));
            return before;
        }
        case TBM_SETLINESIZE: {
            const int before = slider_->singleStep();
            slider_->setSingleStep(int(lParam));
            return before;
        }
        }
        return std::nullopt;
    }

    void scroll(int code) {
        const uint32_t message = slider_->orientation() == Qt::Vertical ? WM_VSCROLL : WM_HSCROLL;
        const auto position = WPARAM(uint16_t(slider_->value()));
        SendMessage(GetParent(handle_), message, WPARAM(code) | position << 16, LPARAM(handle_));
    }

    QSlider* slider_ = nullptr;
    int action_ = 0;
    bool isOwn_ = false;
};

/// Two arrows that change the number in the text box beside them, their buddy.
class UpDown : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        box_ = new Arrows(parent, *this);
        if (create.style & UDS_AUTOBUDDY) {
            // The window that was made before this one.
            const std::vector<HWND> siblings = GetChildWindows(create.parent);
            const auto self = std::find(siblings.begin(), siblings.end(), handle_);
            if (self != siblings.begin() && self != siblings.end())
                setBuddy(*(self - 1), create.style);
        }
        return box_;
    }

protected:
    bool takesFocus() const override { return false; }
    intptr_t dialogCode(int) const override { return DLGC_STATIC; }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case UDM_SETRANGE: // the highest comes first
            low_ = int16_t(HIWORD(WPARAM(lParam)));
            high_ = int16_t(LOWORD(WPARAM(lParam)));
            return 0;
        case UDM_SETRANGE32:
            low_ = int(wParam);
            high_ = int(lParam);
            return 0;
        case UDM_SETPOS:
        case UDM_SETPOS32: {
            const int before = position();
            setPosition(message == UDM_SETPOS ? int16_t(lParam) : int(lParam));
            return before;
        }
        case UDM_GETPOS:
        case UDM_GETPOS32:
            return position();
        case UDM_SETBUDDY:
            return LRESULT(setBuddy(HWND(wParam), style()));
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    class Arrows : public QWidget {
    public:
        Arrows(QWidget* parent, UpDown& owner) : QWidget(parent) {
            for (const int step : {1, -1}) {
                auto* button = new QToolButton(this);
                button->setArrowType(step > 0 ? Qt::UpArrow : Qt::DownArrow);
                button->setAutoRepeat(true);
                connect(button, &QToolButton::clicked, &owner, [&owner, step] {
                    Backend::get().notice([window = owner.handle_, step] {
                        const Body* body = bodyOf(window);
                        if (body && body->control)
                            static_cast<UpDown*>(body->control.get())->step(step);
                    });
                });
                buttons_.push_back(button);
            }
        }

    protected:
        void resizeEvent(QResizeEvent*) override {
            const int half = height() / 2;
            buttons_[0]->setGeometry(0, 0, width(), half);
            buttons_[1]->setGeometry(0, half, width(), height() - half);
        }

    private:
        std::vector<QToolButton*> buttons_;
    };

    /// The arrow keys of the buddy count too.
    static LRESULT buddyProc(HWND buddy, uint32_t message, WPARAM wParam, LPARAM lParam) {
        const auto found = buddies().find(buddy);
        if (found == buddies().end())
            return DefWindowProc(buddy, message, wParam, lParam);
        const auto [arrows, proc] = found->second;
        if (message == WM_NCDESTROY)
            buddies().erase(found);
        const Body* body = bodyOf(arrows);
        if (message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN) && body &&
            body->control) {
            static_cast<UpDown*>(body->control.get())->step(wParam == VK_UP ? 1 : -1);
            return 0;
        }
        return CallWindowProc(proc, buddy, message, wParam, lParam);
    }
    static std::map<HWND, std::pair<HWND, WNDPROC>>& buddies() {
        static auto* everlasting = new std::map<HWND, std::pair<HWND, WNDPROC>>;
        return *everlasting;
    }

    HWND setBuddy(HWND buddy, uint32_t style) {
        const HWND before = std::exchange(buddy_, buddy);
        if (style & UDS_ARROWKEYS && IsWindow(buddy) && !buddies().contains(buddy))
            buddies()[buddy] = {
                handle_, WNDPROC(SetWindowLongPtr(buddy, GWLP_WNDPROC, intptr_t(buddyProc)))};
        const Window* text = findWindow(buddy);
        Window* self = findWindow(handle_);
        if (!text || !(style & UDS_ALIGNRIGHT))
            return before;
        const RECT place = text->rect;
        const int width = std::min(18, place.width() / 2);
        MoveWindow(buddy, place.left, place.top, place.width() - width, place.height());
        self->rect = {place.right - width, place.top, place.right, place.bottom};
        box_->setGeometry(toQt(self->rect));
        return before;
    }

    int position() const {
        if (!(style() & UDS_SETBUDDYINT) || !IsWindow(buddy_))
            return position_;
        bool isNumber = false;
        const int shown = toQt(GetWindowText(buddy_)).trimmed().toInt(&isNumber);
        return isNumber ? std::clamp(shown, std::min(low_, high_), std::max(low_, high_))
                        : position_;
    }

    void setPosition(int position) {
        position_ = std::clamp(position, std::min(low_, high_), std::max(low_, high_));
        if (style() & UDS_SETBUDDYINT && IsWindow(buddy_))
            SetWindowText(buddy_, QString::number(position_).toStdU16String().c_str());
    }

    void step(int step) {
        const int next = position() + (low_ <= high_ ? step : -step);
        setPosition(next);
        SendMessage(GetParent(handle_), WM_VSCROLL,
                    WPARAM(SB_THUMBPOSITION) | WPARAM(uint16_t(position_)) << 16, LPARAM(handle_));
    }

    Arrows* box_ = nullptr;
    HWND buddy_ = 0;
    int low_ = 0, high_ = 100, position_ = 0;
};

const bool isRegistered = registerControl<Progress>(PROGRESS_CLASS) &&
                          registerControl<TrackBar>(TRACKBAR_CLASS) &&
                          registerControl<UpDown>(UPDOWN_CLASS);

} // namespace
} // namespace platform
