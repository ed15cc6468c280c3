#pragma once

class QImage;
class QWidget;

namespace platform {

/// False on an X server without a compositor, where what is transparent shows black.
bool desktopBlendsWindows();

/// On such a server: cuts the window out along its picture, in pixels of the screen. Qt's mask has
/// logical ones, whose corners stand out black on a finer screen.
void cutOutFinely(QWidget& window, const QImage& picture);

} // namespace platform
