// Tab control, date and time, network address.
#include "platform/window/control.h"
#include "platform/window/drawing/theme.h"

#include <QCalendarWidget>
#include <QDateTimeEdit>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QRegularExpressionValidator>
#include <QTabBar>
#include <QToolButton>

#include <algorithm>

namespace platform {
namespace {

class Tab : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT&) override {
        frame_ = new Frame(parent);
        connect(frame_->bar, &QTabBar::currentChanged, this, [this](int) {
            if (isOwn_)
                return;
            NMHDR header;
            notify(header, TCN_SELCHANGE);
        });
        return frame_;
    }

protected:
    intptr_t dialogCode(int) const override { return DLGC_WANTARROWS; }
    void focusChanged(bool) override { frame_->bar->update(); }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_KEYDOWN && (wParam == VK_LEFT || wParam == VK_RIGHT)) {
            QTabBar& bar = *frame_->bar;
            if (const int count = bar.count())
                bar.setCurrentIndex((bar.currentIndex() + (wParam == VK_LEFT ? count - 1 : 1)) %
                                    count);
            return 0;
        }
        isOwn_ = true;
        const auto answer = handleOwn(message, wParam, lParam);
        isOwn_ = false;
        return answer ? answer : Control::handle(message, wParam, lParam);
    }

private:
    /// Captions on one line; the chosen one is underlined.
    class Captions : public QTabBar {
    public:
        using QTabBar::QTabBar;

    protected:
        QSize tabSizeHint(int index) const override {
            return QTabBar::tabSizeHint(index) - QSize(8, 0); // no frame needs room
        }

        void paintEvent(QPaintEvent*) override {
            QPainter painter(this);
            const int bottom = height() - 1;
            painter.setPen(palette().color(QPalette::Mid));
            painter.drawLine(0, bottom, width(), bottom);
            for (int i = 0; i < count(); ++i) {
                const bool isChosen = i == currentIndex();
                const QRect place = tabRect(i);
                painter.setPen(
                    palette().color(isEnabled() && isChosen ? QPalette::Active : QPalette::Disabled,
                                    QPalette::WindowText));
                painter.drawText(place, Qt::AlignCenter | Qt::TextShowMnemonic, tabText(i));
                if (isChosen)
                    painter.fillRect(place.left(), bottom - 1, place.width(), 2,
                                     palette().color(QPalette::Link));
                if (isChosen && parentWidget()->hasFocus() &&
                    window()->testAttribute(Qt::WA_KeyboardFocusChange))
                    drawFocusRing(painter, place.adjusted(1, 1, -1, -4));
            }
        }
    };

    class Frame : public QWidget {
    public:
        explicit Frame(QWidget* parent) : QWidget(parent), bar(new Captions(this)) {
            bar->setDrawBase(false);
            bar->setExpanding(false);
        }
        /// Where the captions end.
        int top() const { return bar->sizeHint().height(); }

        QTabBar* bar;

    protected:
        void resizeEvent(QResizeEvent*) override { bar->setGeometry(0, 0, width(), top()); }
    };

    std::optional<LRESULT> handleOwn(uint32_t message, WPARAM wParam, LPARAM lParam) {
        QTabBar& bar = *frame_->bar;
        const int index = int(wParam);
        const bool exists = index >= 0 && index < bar.count();
        auto* item = reinterpret_cast<TCITEM*>(lParam);
        switch (message) {
        case TCM_INSERTITEM: {
            const int made = bar.insertTab(index, toQt(item->pszText));
            bar.setTabData(made, qlonglong(item->lParam));
            bar.setGeometry(0, 0, frame_->width(), frame_->top());
            return made;
        }
        case TCM_SETITEM:
            if (exists && item->mask & TCIF_TEXT)
                bar.setTabText(index, toQt(item->pszText));
            if (exists && item->mask & TCIF_PARAM)
                bar.setTabData(index, qlonglong(item->lParam));
            return exists;
        case TCM_GETITEM:
            if (!exists)
                return 0;
            text_ = fromQt(bar.tabText(index));
            item->pszText = text_.c_str();
            item->lParam = LPARAM(bar.tabData(index).toLongLong());
            return 1;
        case TCM_GETITEMCOUNT:
            return bar.count();
        case TCM_DELETEITEM:
            if (exists)
                bar.removeTab(index);
            return exists;
        case TCM_DELETEALLITEMS:
            while (bar.count())
                bar.removeTab(0);
            return 1;
        case TCM_GETCURSEL:
            return bar.currentIndex();
        case TCM_SETCURSEL: {
            const int before = bar.currentIndex();
            bar.setCurrentIndex(index);
            return before;
        }
        case TCM_ADJUSTRECT: {
            constexpr int kEdge = 3;
            auto& rect = *reinterpret_cast<RECT*>(lParam);
            const int sign = wParam ? -1 : 1, top = frame_->top() + kEdge;
            rect = {rect.left + sign * kEdge, rect.top + sign * top, rect.right - sign * kEdge,
                    rect.bottom - sign * kEdge};
            return 0;
        }
        }
        return std::nullopt;
    }

    Frame* frame_ = nullptr;
    std::u16string text_; ///< lent to the caller of TCM_GETITEM
    bool isOwn_ = false;
};

/// From a date picture to Qt's form: only the letters for "AM or PM" differ.
QString qtFormat(const QString& picture) {
    QString format;
    bool isQuoted = false;
    for (qsizetype i = 0; i < picture.size(); ++i) {
        isQuoted ^= picture[i] == u'\'';
        if (!isQuoted && picture[i] == u't') {
            while (i + 1 < picture.size() && picture[i + 1] == u't')
                ++i;
            format += QStringLiteral("AP");
        } else {
            format += picture[i];
        }
    }
    return format;
}

class DateTime : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        field_ = new QDateTimeEdit(parent);
        field_->setTimeSpec(Qt::UTC); // else typing goes astray at times that the clocks skip
        show(QDate::currentDate(), QTime::currentTime());
        const bool isTime = (create.style & DTS_TIMEFORMAT) == DTS_TIMEFORMAT;
        field_->setDisplayFormat(isTime ? QLocale().timeFormat(QLocale::ShortFormat)
                                        : QLocale().dateFormat(QLocale::ShortFormat));
        field_->setCalendarPopup(!(create.style & DTS_UPDOWN));
        for (const auto& [name, arrow] : {std::pair("qt_calendar_prevmonth", Qt::LeftArrow),
                                          std::pair("qt_calendar_nextmonth", Qt::RightArrow)})
            if (const QWidget* month = field_->calendarWidget())
                if (auto* button = month->findChild<QToolButton*>(QLatin1String(name)))
                    button->setArrowType(arrow); // in place of Qt's green pictures
        connect(field_, &QDateTimeEdit::dateTimeChanged, this, [this] {
            if (isOwn_)
                return;
            Backend::get().notice([window = handle_] {
                const Body* body = bodyOf(window);
                NMHDR header;
                if (body && body->control)
                    static_cast<DateTime*>(body->control.get())->notify(header, DTN_DATETIMECHANGE);
            });
        });
        return field_;
    }

protected:
    intptr_t dialogCode(int) const override { return DLGC_WANTARROWS | DLGC_WANTCHARS; }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        auto* time = reinterpret_cast<SYSTEMTIME*>(lParam);
        switch (message) {
        case WM_KEYDOWN:
            onKey(wParam, lParam);
            return 0;
        case WM_LBUTTONDOWN:
        case WM_KILLFOCUS:
            typing_ = Typing::No;
            typedDay_ = 0;
            break;
        case DTM_GETSYSTEMTIME: {
            const QDate date = field_->date();
            const QTime clock = field_->time();
            *time = {uint16_t(date.year()),          uint16_t(date.month()),
                     uint16_t(date.dayOfWeek() % 7), uint16_t(date.day()),
                     uint16_t(clock.hour()),         uint16_t(clock.minute()),
                     uint16_t(clock.second()),       uint16_t(clock.msec())};
            return 0;
        }
        case DTM_SETSYSTEMTIME: {
            const QDate date(time->wYear, time->wMonth, time->wDay);
            const QTime clock(time->wHour, time->wMinute, time->wSecond, time->wMilliseconds);
            if (!date.isValid() || !clock.isValid())
                return 0;
            isOwn_ = true;
            show(date, clock);
            isOwn_ = false;
            return 1;
        }
        case DTM_SETFORMAT:
            field_->setDisplayFormat(qtFormat(toQt(reinterpret_cast<const char16_t*>(lParam))));
            return 1;
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    enum class Typing { No, InPart, MovedOn };

    void show(const QDate& date, const QTime& clock) {
        field_->setDateTime(QDateTime(date, clock, Qt::UTC));
    }

    /// After a full part Qt moves on by itself: the "/" or the arrow that follows means that same
    /// step.
    void onKey(WPARAM key, LPARAM details) {
        if (key == VK_SHIFT)
            return;
        const Input* input = Backend::get().inputOf(handle_, WM_KEYDOWN);
        const QString text = input ? static_cast<QKeyEvent&>(*input->event).text() : QString();
        const QChar typed = text.isEmpty() ? QChar() : text[0];
        if (typed.isDigit())
            return typeDigit(typed.digitValue(), key, details);
        const bool hasMovedOn = typing_ == Typing::MovedOn;
        typing_ = key == VK_BACK || key == VK_DELETE ? Typing::InPart : Typing::No;
        const bool isStep = typed.isPunct() || typed == u' ' || key == VK_RIGHT;
        if (!isStep)
            typedDay_ = 0;
        else if (hasMovedOn)
            return;
        if (key == VK_LEFT || key == VK_RIGHT)
            selectNeighbour(key == VK_LEFT ? -1 : 1);
        else if (typed.isLetter() && field_->currentSection() == QDateTimeEdit::AmPmSection)
            typeHalfOfDay(typed);
        else
            replay(WM_KEYDOWN, key, details);
    }

    /// The first one replaces its part, wherever the caret stands in it.
    void typeDigit(int digit, WPARAM key, LPARAM details) {
        if (typing_ == Typing::No) {
            const bool isAll = field_->findChild<QLineEdit*>()->selectedText() == field_->text();
            field_->setSelectedSection(isAll ? field_->sectionAt(0) : field_->currentSection());
        }
        const QDateTimeEdit::Section part = field_->currentSection();
        if (part == QDateTimeEdit::DaySection)
            typedDay_ = (typing_ == Typing::InPart ? typedDay_ % 10 * 10 : 0) + digit;
        replay(WM_KEYDOWN, key, details);
        typing_ = field_->currentSection() == part ? Typing::InPart : Typing::MovedOn;

        // The 29th of February may be typed before its year, and Qt has made it the 28th.
        const QDate now = field_->date(), meant(now.year(), now.month(), typedDay_);
        if (part == QDateTimeEdit::YearSection && meant > now) {
            field_->setDate(meant);
            field_->setSelectedSection(field_->currentSection());
        }
    }

    /// Qt would show "A" and keep the afternoon until the "M" has come.
    void typeHalfOfDay(QChar letter) {
        constexpr int kHalfDay = 12;
        const QTime time = field_->time();
        const int hour = time.hour() % kHalfDay;
        if (field_->locale().amText().startsWith(letter, Qt::CaseInsensitive))
            field_->setTime({hour, time.minute()});
        else if (field_->locale().pmText().startsWith(letter, Qt::CaseInsensitive))
            field_->setTime({hour + kHalfDay, time.minute()});
        field_->setSelectedSection(QDateTimeEdit::AmPmSection);
    }

    /// Qt goes from part to part with the Tab key, which here leaves the field.
    void selectNeighbour(int direction) {
        const int count = field_->sectionCount();
        field_->setSelectedSection(
            field_->sectionAt((field_->currentSectionIndex() + direction + count) % count));
    }

    QDateTimeEdit* field_ = nullptr;
    Typing typing_ = Typing::No;
    int typedDay_ = 0;
    bool isOwn_ = false;
};

class Address : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT&) override {
        line_ = new QLineEdit(parent);
        // Whatever may still become an address.
        static const QRegularExpression kAddress(
            QStringLiteral("((25[0-5]|2[0-4][0-9]|1[0-9]{2}|[1-9]?[0-9])(\\.|$)){4}"));
        line_->setValidator(new QRegularExpressionValidator(kAddress, line_));
        line_->setPlaceholderText(QStringLiteral("0.0.0.0"));
        connect(line_, &QLineEdit::textChanged, this, [this] { command(EN_CHANGE); });
        return line_;
    }

protected:
    intptr_t dialogCode(int) const override {
        return DLGC_HASSETSEL | DLGC_WANTARROWS | DLGC_WANTCHARS;
    }
    QString text() const override { return line_->text(); }
    void focusChanged(bool hasFocus) override { command(hasFocus ? EN_SETFOCUS : EN_KILLFOCUS); }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_LBUTTONDOWN:
            if (GetFocus() == handle_)
                break;
            SetFocus(handle_);
            [[fallthrough]]; // a whole address has no room for another digit
        case EM_SETSEL:
            line_->selectAll();
            return 0;
        case IPM_CLEARADDRESS:
            line_->clear();
            return 0;
        case IPM_SETADDRESS: {
            QStringList fields;
            for (const int shift : {24, 16, 8, 0})
                fields << QString::number(uint32_t(lParam) >> shift & 0xFF);
            line_->setText(uint32_t(lParam) ? fields.join(u'.') : QString());
            return 0;
        }
        case IPM_GETADDRESS: {
            uint32_t address = 0;
            int filled = 0;
            const QStringList fields = line_->text().split(u'.');
            for (int i = 0; i < 4; ++i) {
                address = address << 8 | (fields.value(i).toUInt() & 0xFF);
                filled += !fields.value(i).isEmpty();
            }
            if (lParam)
                *reinterpret_cast<uint32_t*>(lParam) = address;
            return filled;
        }
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    QLineEdit* line_ = nullptr;
};

const bool isRegistered = registerControl<Tab>(WC_TABCONTROL) &&
                          registerControl<DateTime>(DATETIMEPICK_CLASS) &&
                          registerControl<Address>(WC_IPADDRESS);

} // namespace
} // namespace platform
