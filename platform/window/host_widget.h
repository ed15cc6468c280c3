#pragma once

#include "platform/core/types.h"

#include <QWidget>

namespace platform {

/// The body of a window that paints itself: shows its picture, and reports what the desktop does.
class HostWidget : public QWidget {
public:
    HostWidget(HWND window, QWidget* parent, Qt::WindowFlags flags);
    HWND handle() const { return window_; }

    /// Held while the program itself places windows: what they report then is no news.
    struct Placing {
        Placing() { ++depth; }
        ~Placing() { --depth; }
        static inline int depth = 0;
    };

protected:
    void paintEvent(QPaintEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void followDesktop();

    const HWND window_;
};

/// Tells the window of the place, size and state that it has on the screen now.
void reportPlace(HWND window);

} // namespace platform
