#include "platform/window/drawing/popup_picture.h"

#include <QApplication>
#include <QWidget>

namespace platform {
namespace {

QWidget* topPopup() {
    if (!QCoreApplication::instance())
        return nullptr;
    if (QWidget* menu = QApplication::activePopupWidget())
        return menu;
    QWidget* top = nullptr;
    for (QWidget* each : QApplication::topLevelWidgets())
        if (each->isVisible() && each->inherits("QDialog"))
            top = each;
    return top;
}

} // namespace

Raster grabPopup() {
    QWidget* popup = topPopup();
    return popup ? Raster(popup->grab().toImage()) : Raster();
}

void closePopup() {
    if (QWidget* popup = topPopup())
        popup->close();
}

} // namespace platform
