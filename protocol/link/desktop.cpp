#include "protocol/link/desktop.h"

#include "platform/core/display.h"

bool lumex::hasDesktop() {
    return platform::findDisplay() != platform::DisplayKind::None;
}
