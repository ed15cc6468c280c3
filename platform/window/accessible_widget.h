#pragma once
// How Qt's side of accessibility learns of our windows.

#include "platform/core/types.h"

#include <QString>

class QWidget;

namespace platform {

/// Once, when Qt has started.
void describeHostWidgets();
/// For the toolkit's own widgets too.
void identify(QWidget& widget, const QString& kind, intptr_t id, const QString& description = {});
/// Gives the window's widget its identifier, and a control without a caption a name.
void nameWidget(HWND window);
void announceEnabled(HWND window);

} // namespace platform
