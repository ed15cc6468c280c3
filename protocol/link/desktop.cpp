#include "protocol/link/desktop.h"

#include <cstdlib>
#include <string>

bool lumex::hasDesktop() {
    const auto value = [](const char* name) {
        const char* text = getenv(name);
        return std::string(text ? text : "");
    };
    return value("QT_QPA_PLATFORM") != "offscreen" &&
           (!value("DISPLAY").empty() || !value("WAYLAND_DISPLAY").empty());
}
