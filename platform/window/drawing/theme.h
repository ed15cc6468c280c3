#pragma once

class QApplication;
class QPainter;
class QRect;

namespace platform {

/// Gives the desktop's controls the colours and the quiet shapes of the program.
void applyTheme(QApplication& application);

/// The one sign of the keyboard focus, just inside the rectangle.
void drawFocusRing(QPainter& painter, const QRect& rect);

} // namespace platform
