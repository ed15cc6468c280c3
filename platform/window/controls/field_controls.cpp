// Tab control, date and time, network address.
#include "platform/window/control.h"
#include "platform/window/drawing/theme.h"

#include <QCalendarWidget>
#include <QDateTimeEdit>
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
        field_ = new QDateTimeEdit(QDateTime::currentDateTime(), parent);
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
            if (wParam != VK_LEFT && wParam != VK_RIGHT)
                break;
            selectNeighbour(wParam == VK_LEFT ? -1 : 1);
            return 0;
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
            field_->setDateTime(QDateTime(date, clock));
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
    /// Qt goes from part to part with the Tab key, which here leaves the field.
    void selectNeighbour(int direction) {
        const int count = field_->sectionCount();
        field_->setSelectedSection(
            field_->sectionAt((field_->currentSectionIndex() + direction + count) % count));
    }

    QDateTimeEdit* field_ = nullptr;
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
