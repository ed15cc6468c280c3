#pragma once

class QApplication;

namespace platform {

/// Gives the desktop's controls the colours and the quiet shapes of the program.
void applyTheme(QApplication& application);

} // namespace platform
