#pragma once
// The visible side of a window; private to this folder.

#include "platform/core/window_backend.h"
#include "platform/window/accessible.h"
#include "platform/window/drawing/qt_color.h"
#include "platform/window/window.h"

#include <QDeadlineTimer>
#include <QIcon>
#include <QImage>
#include <QPointer>
#include <QRegion>
#include <QString>
#include <QWidget>

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace platform {

class Control;
class DropTarget;

/// Every window has a body; a widget joins it when the window is first shown, or at once when it
/// is a control.
struct Body : WindowBody {
    explicit Body(const Window& window);
    ~Body() override;

    QString toolTipAt(QPoint at) const { return toolTipSource ? toolTipSource(at) : toolTip; }

    HWND handle;
    QPointer<QWidget> widget;
    std::unique_ptr<Control> control; ///< of a standard control
    std::vector<HWND> children;       ///< in the order of the Tab key

    /// What was drawn. Shared with open device contexts, which may outlive a change of size.
    std::shared_ptr<QImage> picture;
    QRegion invalid;
    bool isEraseDue = false;

    std::optional<QRegion> shape;
    uint8_t alpha = 255;
    uint32_t cursor = 0;
    QIcon icon;
    HWND lastFocus = 0; ///< of a top-level window: where the focus was when it lost it
    bool wantsLeave = false;
    bool isMinimized = false; ///< as the program was told
    QDeadlineTimer restoring; ///< the desktop may still speak of the time before
    QString toolTip;
    std::function<QString(QPoint)> toolTipSource;
    Accessible accessible;
    QString formName; ///< of a dialog's template
    DropTarget* dropTarget = nullptr;
    HWND scrollBar = 0;
};

/// Null when the window is gone, belongs to another thread or never gets a body.
Body* bodyOf(const Window* window);
inline Body* bodyOf(HWND window) {
    return bodyOf(findWindow(window));
}

/// Makes the widget, and those above it, where they are missing. Null for windows without body.
QWidget* ensureWidget(HWND window);
/// The widget in which children of this window lie.
QWidget* contentOf(HWND window);

/// With the windows inside, which painted nothing while they could not be seen.
void invalidateAll(HWND window);
/// The first screen for a point that none shows.
QScreen* screenAt(const QPoint& point);
/// Brings forward the dialog for whose sake this top-level window is disabled.
void showDialogOf(HWND window);

inline QString toQt(const char16_t* text) {
    return text ? QString::fromUtf16(text) : QString();
}
inline QString toQt(const std::u16string& text) {
    return QString::fromUtf16(text.data(), qsizetype(text.size()));
}
inline std::u16string fromQt(const QString& text) {
    return text.toStdU16String();
}
inline QRect toQt(const RECT& r) {
    return {r.left, r.top, r.width(), r.height()};
}
inline RECT fromQt(const QRect& r) {
    return {r.left(), r.top(), r.left() + r.width(), r.top() + r.height()};
}
inline QPoint toQt(POINT p) {
    return {p.x, p.y};
}
inline POINT fromQt(const QPoint& p) {
    return {p.x(), p.y()};
}

} // namespace platform
