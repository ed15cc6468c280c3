#include "platform/window/accessible_widget.h"

#include "platform/window/control.h"
#include "platform/window/host_widget.h"

#include <QAbstractButton>
#include <QAccessibleWidget>
#include <QComboBox>
#include <QLabel>

#include <algorithm>

namespace platform {
namespace {

using Role = Accessible::Role;

/// Qt hands out no identifiers yet. A screen reader would speak them, hence the switch.
QString descriptionOf(const QWidget& widget, const QString& text) {
    static const bool showsIds = !qEnvironmentVariableIsEmpty("QUILLON_WINDOW_IDS");
    return showsIds ? (widget.objectName() + u' ' + text).trimmed() : text;
}

/// The caption of the label, check box or group that comes just before the control. Two drop-down
/// lists in a row share one.
QString labelOf(const Window& control) {
    const std::vector<HWND> siblings = GetChildWindows(control.parent);
    const auto self = std::find(siblings.begin(), siblings.end(), control.handle);
    if (self == siblings.begin() || self == siblings.end())
        return {};
    const Window* before = findWindow(*(self - 1));
    const QWidget* label = bodyOf(before)->widget;
    if (!label)
        return {};
    const bool isPlaceholder = label->inherits("QLabel") && before->text.empty();
    if (qobject_cast<QComboBox*>(bodyOf(&control)->widget) &&
        (isPlaceholder || label->inherits("QComboBox")))
        return labelOf(*before);
    return label->inherits("QLabel") || label->inherits("QCheckBox") || label->inherits("QGroupBox")
               ? withoutMarks(toQt(before->text))
               : QString();
}

class AccessibleHost : public QAccessibleWidget, public QAccessibleValueInterface {
public:
    explicit AccessibleHost(HostWidget* host) : QAccessibleWidget(host), window_(host->handle()) {}

    QAccessible::Role role() const override {
        constexpr QAccessible::Role kRoles[] = {QAccessible::Pane,        QAccessible::Button,
                                                QAccessible::CheckBox,    QAccessible::Slider,
                                                QAccessible::ProgressBar, QAccessible::StaticText,
                                                QAccessible::Graphic};
        if (!widget()->isWindow())
            return kRoles[int(described().role)];
        return widget()->parentWidget() ? QAccessible::Dialog : QAccessible::Window;
    }

    QString text(QAccessible::Text which) const override {
        const QString own = toQt(described().text), tip = toolTip();
        // A line of text is what it says, as a label is.
        const bool isNamedByTip = !tip.isEmpty() && described().role != Role::Text;
        if (which == QAccessible::Description)
            return descriptionOf(*widget(), isNamedByTip ? own : tip == own ? QString() : tip);
        if (which != QAccessible::Name)
            return {};
        const Window* window = findWindow(window_);
        if (isNamedByTip || !own.isEmpty() || !window)
            return isNamedByTip ? tip : own;
        return window->text.empty() && window->style & WS_TABSTOP ? labelOf(*window)
                                                                  : toQt(window->text);
    }

    QAccessible::State state() const override {
        QAccessible::State state = QAccessibleWidget::state();
        for (const Window* each = findWindow(window_); each; each = findWindow(each->parent))
            state.disabled |= (each->style & WS_DISABLED) != 0;
        state.checkable = described().role == Role::ToggleButton;
        state.checked = described().isChecked;
        return state;
    }

    void* interface_cast(QAccessible::InterfaceType type) override {
        if (type == QAccessible::ValueInterface && described().value)
            return static_cast<QAccessibleValueInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }

    QVariant currentValue() const override { return described().value.value_or(0); }
    QVariant minimumValue() const override { return 0.0; }
    QVariant maximumValue() const override { return described().most; }
    QVariant minimumStepSize() const override { return 0.0; }
    void setCurrentValue(const QVariant&) override {}

    QStringList actionNames() const override {
        const Role role = described().role;
        const bool isButton = role == Role::Button || role == Role::ToggleButton;
        return isButton && !state().disabled ? QStringList{pressAction()} : QStringList();
    }

    void doAction(const QString& action) override {
        if (!actionNames().contains(action))
            return;
        const LPARAM middle = MAKELPARAM(widget()->width() / 2, widget()->height() / 2);
        for (const uint32_t message : {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_MOUSELEAVE})
            Backend::get().queueInput({.hwnd = window_, .message = message, .lParam = middle});
    }

private:
    const Accessible& described() const {
        static const Accessible nothing;
        const Body* body = bodyOf(window_);
        return body ? body->accessible : nothing;
    }

    QString toolTip() const {
        const Body* body = bodyOf(window_);
        if (body && !described().text.empty()) // better than the tip of one of its parts
            return body->toolTip;
        return body ? body->toolTipAt(widget()->rect().center()) : QString();
    }

    const HWND window_;
};

/// Qt gives the chosen line as the name of a drop-down list, and knows its label only as a buddy.
void setLabel(QComboBox& box, QString text) {
    const QList<QLabel*> labels = box.parentWidget()->findChildren<QLabel*>();
    const auto known = std::ranges::find(labels, &box, &QLabel::buddy);
    QLabel* label = known != labels.end() ? *known : new QLabel(box.parentWidget());
    label->hide();
    label->setBuddy(&box);
    label->setText(text.replace(u'&', QStringLiteral("&&")));
}

void announce(QWidget* widget, QAccessible::State changed) {
    QAccessibleStateChangeEvent event(widget, changed);
    QAccessible::updateAccessibility(&event);
}

} // namespace

void describeHostWidgets() {
    QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
        auto* host = dynamic_cast<HostWidget*>(object);
        return host ? new AccessibleHost(host) : nullptr;
    });
}

void identify(QWidget& widget, const QString& kind, intptr_t id, const QString& description) {
    widget.setObjectName(kind + u'#' + QString::number(id));
    widget.setAccessibleDescription(descriptionOf(widget, description));
}

void nameWidget(HWND handle) {
    const Window* window = findWindow(handle);
    const Body* body = bodyOf(window);
    QWidget* widget = body ? body->widget.data() : nullptr;
    if (!widget)
        return;
    const QString kind =
        body->formName.isEmpty() ? toQt(window->windowClass->name) : body->formName;
    const auto* button = qobject_cast<QAbstractButton*>(widget);
    const bool hasCaption = button ? !button->text().isEmpty()
                                   : widget->inherits("QLabel") || widget->inherits("QGroupBox");
    const QString tip = body->toolTip;
    identify(*widget, kind, window->id, hasCaption ? tip : QString());
    if (!body->control || hasCaption)
        return;
    QString name = tip.isEmpty() ? labelOf(*window) : tip;
    if (name.isEmpty())
        name = toQt(body->accessible.text);
    widget->setAccessibleName(name);
    if (auto* box = qobject_cast<QComboBox*>(widget); box && box->parentWidget())
        setLabel(*box, name);
}

void announceEnabled(HWND window) {
    const Body* body = bodyOf(window);
    if (!body || !body->widget || body->control || !QAccessible::isActive())
        return;
    QAccessible::State changed;
    changed.disabled = true;
    announce(body->widget, changed);
}

} // namespace platform

void SetAccessible(HWND window, const platform::Accessible& now) {
    platform::Body* body = platform::bodyOf(window);
    if (!body || body->accessible == now)
        return;
    const platform::Accessible before = std::exchange(body->accessible, now);
    if (body->control)
        return platform::nameWidget(window);
    if (!body->widget || !QAccessible::isActive())
        return;
    if (before.isChecked != now.isChecked) {
        QAccessible::State changed;
        changed.checked = true;
        platform::announce(body->widget, changed);
    }
    if (before.text != now.text) {
        QAccessibleEvent event(body->widget.data(), QAccessible::NameChanged);
        QAccessible::updateAccessibility(&event);
    }
}
