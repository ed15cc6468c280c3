#include "platform/window/drawing/theme.h"

#include "platform/window/controls.h"
#include "platform/window/drawing/qt_color.h"

#include <QAbstractScrollArea>
#include <QApplication>
#include <QCheckBox>
#include <QPainter>
#include <QProxyStyle>
#include <QRadioButton>
#include <QStyleFactory>
#include <QStyleOption>

#include <algorithm>

namespace platform {
namespace {

QPalette palette() {
    const QColor face = systemColor(COLOR_BTNFACE), text = systemColor(COLOR_WINDOWTEXT);
    const QColor window = systemColor(COLOR_WINDOW), quiet = systemColor(COLOR_GRAYTEXT);
    QPalette palette(face, face);
    palette.setColor(QPalette::Base, window);
    palette.setColor(QPalette::AlternateBase, face);
    palette.setColor(QPalette::Button, QColor(252, 253, 254));
    palette.setColor(QPalette::Mid, systemColor(COLOR_WINDOWFRAME));
    palette.setColor(QPalette::Dark, systemColor(COLOR_WINDOWFRAME));
    palette.setColor(QPalette::Highlight, systemColor(COLOR_HIGHLIGHT));
    palette.setColor(QPalette::HighlightedText, systemColor(COLOR_HIGHLIGHTTEXT));
    palette.setColor(QPalette::Link, systemColor(COLOR_HOTLIGHT));
    palette.setColor(QPalette::ToolTipBase, systemColor(COLOR_INFOBK));
    palette.setColor(QPalette::ToolTipText, systemColor(COLOR_INFOTEXT));
    palette.setColor(QPalette::PlaceholderText, quiet);
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(role, text);
        palette.setColor(QPalette::Disabled, role, quiet);
    }
    palette.setColor(QPalette::Disabled, QPalette::Highlight, systemColor(COLOR_BTNSHADOW));
    return palette;
}

bool isDefault(const QStyleOption* option) {
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
    return button && button->features & QStyleOptionButton::DefaultButton &&
           button->state & QStyle::State_Enabled;
}

/// Or a text of several lines.
bool isList(const QWidget* widget) {
    return qobject_cast<const QAbstractScrollArea*>(widget) != nullptr;
}

/// Fusion without its gradients and shadows: flat fields with one thin line round them.
class Style : public QProxyStyle {
public:
    Style() : QProxyStyle(QStyleFactory::create("Fusion")) {}

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        const bool isOn = option->state & State_Enabled;
        const bool isOver = isOn && option->state & State_MouseOver;
        const bool isHeld = option->state & (State_Sunken | State_On);
        const QColor line = option->palette.color(QPalette::Mid);
        const QColor accent = systemColor(COLOR_HOTLIGHT);
        const bool hasFocus = isOn && option->state & State_HasFocus;
        switch (element) {
        case PE_PanelButtonCommand: {
            const int radius = std::min(5, option->rect.height() / 4);
            if (isDefault(option)) {
                const QColor fill = isHeld   ? accent.darker(125)
                                    : isOver ? accent.lighter(115)
                                             : accent;
                drawField(*painter, option->rect, radius, fill, fill);
                if (hasFocus) // on its own colour the ring needs a gap
                    drawField(*painter, option->rect.adjusted(2, 2, -2, -2), 3, fill, Qt::white);
                return;
            }
            const QColor fill = !isOn    ? QColor(240, 242, 245)
                                : isHeld ? QColor(214, 228, 231)
                                : isOver ? QColor(236, 246, 247)
                                         : QColor(255, 255, 255);
            drawField(*painter, option->rect, radius, fill, isOver ? accent : line);
            if (hasFocus)
                drawFocusRing(*painter, option->rect);
            return;
        }
        case PE_FrameFocusRect:
            if (qobject_cast<const QCheckBox*>(widget) || qobject_cast<const QRadioButton*>(widget))
                drawFocusRing(*painter, option->rect.adjusted(-2, -2, 3, 2) & widget->rect());
            if (isList(widget))
                break; // its row
            return;
        case PE_Frame:
            if (!isList(widget))
                break;
            [[fallthrough]];
        case PE_FrameLineEdit:
        case PE_PanelLineEdit: {
            const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
            if (frame && frame->lineWidth <= 0)
                break;
            drawField(*painter, option->rect, 4,
                      isOn ? option->palette.color(QPalette::Base) : QColor(240, 242, 245), line);
            if (hasFocus)
                drawFocusRing(*painter, option->rect);
            return;
        }
        case PE_IndicatorCheckBox:
        case PE_IndicatorRadioButton:
            drawMark(*painter, *option, element == PE_IndicatorRadioButton, accent, line);
            return;
        default:
            break;
        }
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option);
        if (element == CE_PushButtonLabel && isDefault(option)) {
            QStyleOptionButton light = *static_cast<const QStyleOptionButton*>(option);
            light.palette.setColor(QPalette::ButtonText, Qt::white);
            QProxyStyle::drawControl(element, &light, painter, widget);
        } else if (element == CE_ProgressBarGroove) {
            drawField(*painter, option->rect, 4, systemColor(COLOR_APPWORKSPACE),
                      systemColor(COLOR_APPWORKSPACE));
        } else if (element == CE_HeaderSection || element == CE_HeaderEmptyArea) {
            const QRect& rect = option->rect;
            const QColor line = systemColor(COLOR_BTNSHADOW);
            painter->fillRect(rect, systemColor(COLOR_BTNFACE));
            painter->fillRect(rect.left(), rect.bottom(), rect.width(), 1, line);
            if (element == CE_HeaderSection)
                painter->fillRect(rect.right(), rect.top() + 4, 1, rect.height() - 8, line);
        } else if (element == CE_ProgressBarContents && bar && bar->maximum > bar->minimum) {
            const double part =
                double(bar->progress - bar->minimum) / (bar->maximum - bar->minimum);
            QRect filled = bar->rect;
            filled.setWidth(int(part * filled.width()));
            const QColor accent = systemColor(COLOR_HOTLIGHT);
            if (filled.width() > 1)
                drawField(*painter, filled, 4, accent, accent);
        } else {
            QProxyStyle::drawControl(element, option, painter, widget);
        }
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                            QPainter* painter, const QWidget* widget) const override {
        if (control == CC_ScrollBar) {
            drawScrollBar(*option, *painter, widget);
        } else if (const auto* slider = qstyleoption_cast<const QStyleOptionSlider*>(option);
                   slider && control == CC_Slider) {
            QStyleOptionSlider colored = *slider;
            colored.palette.setColor(QPalette::Highlight, systemColor(COLOR_HOTLIGHT));
            colored.state &= ~State_HasFocus;
            QProxyStyle::drawComplexControl(control, &colored, painter, widget);
            if (option->state & State_HasFocus)
                drawFocusRing(*painter, option->rect);
        } else if (control == CC_SpinBox) {
            QProxyStyle::drawComplexControl(control, option, painter, widget);
            if (option->state & State_HasFocus)
                drawFocusRing(*painter, option->rect);
        } else if (const auto* combo = qstyleoption_cast<const QStyleOptionComboBox*>(option);
                   combo && combo->editable) {
            // A text field with an arrow in it. Dates look the same.
            drawPrimitive(PE_PanelLineEdit, option, painter, widget);
            QStyleOption arrow = *option;
            arrow.rect = subControlRect(control, option, SC_ComboBoxArrow, widget);
            drawPrimitive(PE_IndicatorArrowDown, &arrow, painter, widget);
        } else {
            QProxyStyle::drawComplexControl(control, option, painter, widget);
        }
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* data) const override {
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons)
            return 0;
        return QProxyStyle::styleHint(hint, option, widget, data);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option,
                    const QWidget* widget) const override {
        if (metric == PM_DefaultFrameWidth && isList(widget))
            return 2; // room for the round corners and the ring
        if (metric == PM_ScrollBarExtent)
            return kScrollBarSize;
        if (metric == PM_ScrollBarSliderMin)
            return 28;
        if (metric == PM_HeaderMargin)
            return 5;
        if (metric == PM_MenuVMargin)
            return 4;
        return QProxyStyle::pixelMetric(metric, option, widget);
    }

    QRect subElementRect(SubElement element, const QStyleOption* option,
                         const QWidget* widget) const override {
        const QRect rect = QProxyStyle::subElementRect(element, option, widget);
        const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
        // Text begins where that of a combo box does.
        return element == SE_LineEditContents && frame && frame->lineWidth > 0
                   ? rect.adjusted(2, 0, -2, 0)
                   : rect;
    }

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override {
        const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
        if (control != CC_ScrollBar || !bar)
            return QProxyStyle::subControlRect(control, option, part, widget);
        // No arrow buttons: the slider has the whole length.
        const bool isHorizontal = bar->orientation == Qt::Horizontal;
        const int length = isHorizontal ? bar->rect.width() : bar->rect.height();
        const int64_t range = int64_t(bar->maximum) - bar->minimum;
        int size = length;
        if (range > 0)
            size = std::clamp<int64_t>(int64_t(bar->pageStep) * length / (range + bar->pageStep),
                                       std::min(28, length), length);
        const int start = sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition,
                                                  length - size, bar->upsideDown);
        const auto along = [&](int from, int count) {
            return isHorizontal ? QRect(from, 0, count, bar->rect.height())
                                : QRect(0, from, bar->rect.width(), count);
        };
        switch (part) {
        case SC_ScrollBarSlider:
            return along(start, size);
        case SC_ScrollBarSubPage:
            return along(0, start);
        case SC_ScrollBarAddPage:
            return along(start + size, length - start - size);
        case SC_ScrollBarGroove:
            return along(0, length);
        default:
            return {};
        }
    }

private:
    void drawScrollBar(const QStyleOptionComplex& option, QPainter& painter,
                       const QWidget* widget) const {
        painter.fillRect(option.rect, systemColor(COLOR_BTNFACE));
        const QRect slider = subControlRect(CC_ScrollBar, &option, SC_ScrollBarSlider, widget);
        const bool isHot = option.state & (State_MouseOver | State_Sunken);
        const QColor color = systemColor(isHot ? COLOR_GRAYTEXT : COLOR_WINDOWFRAME);
        if (option.state & State_Enabled)
            drawField(painter, slider.adjusted(3, 3, -3, -3), 3, color, color);
    }

    static void drawField(QPainter& painter, const QRect& rect, int radius, const QColor& fill,
                          const QColor& line) {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(line);
        painter.setBrush(fill);
        painter.drawRoundedRect(QRectF(rect).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
        painter.restore();
    }

    static void drawMark(QPainter& painter, const QStyleOption& option, bool isRound,
                         const QColor& accent, const QColor& line) {
        const bool isEnabled = option.state & State_Enabled;
        const bool isSet = option.state & (State_On | State_NoChange);
        const bool isOver = isEnabled && option.state & State_MouseOver;
        const QColor color = isEnabled ? accent : line;
        const double side = std::min(option.rect.width(), option.rect.height()) - 1;
        const QRectF box(option.rect.x() + 0.5, option.rect.y() + 0.5, side, side);
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(isSet || isOver ? color : line);
        painter.setBrush(isSet ? color : QColor(255, 255, 255));
        const double radius = isRound ? side / 2 : 3;
        painter.drawRoundedRect(box, radius, radius);
        const QPointF middle = box.center();
        if (isSet && isRound) {
            painter.setPen(Qt::NoPen);
            painter.setBrush(QColor(255, 255, 255));
            painter.drawEllipse(middle, side * 0.19, side * 0.19);
        } else if (isSet) {
            painter.setPen(
                QPen(QColor(255, 255, 255), 1.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
            painter.setBrush(Qt::NoBrush);
            const double u = side / 12;
            if (option.state & State_NoChange)
                painter.drawLine(middle - QPointF(3 * u, 0), middle + QPointF(3 * u, 0));
            else
                painter.drawPolyline(QPolygonF({middle + QPointF(-3 * u, 0.2 * u),
                                                middle + QPointF(-0.8 * u, 2.4 * u),
                                                middle + QPointF(3.2 * u, -2.4 * u)}));
        }
        painter.restore();
    }
};

} // namespace

void drawFocusRing(QPainter& painter, const QRect& rect) {
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(systemColor(COLOR_HOTLIGHT), 2));
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(QRectF(rect).adjusted(1, 1, -1, -1), 3.5, 3.5);
    painter.restore();
}

void applyTheme(QApplication& application) {
    application.setStyle(new Style);
    application.setPalette(palette());
}

} // namespace platform
