#include "linkclient/display.h"

#include "platform/files/log.h"
#include "platform/modules/component.h"
#include "protocol/link/desktop.h"

namespace {

LumexDisplay noDisplay;
LumexDisplay* lent = nullptr;

LumexDisplay* openDisplay() {
    if (!lumex::hasDesktop())
        return &noDisplay;
    void* component = platform::loadComponent("LUMEXClientWindows.dll");
    auto* create = reinterpret_cast<LumexDisplay* (*)()>(
        platform::findExport(component, "CreateLumexDisplay"));
    return create ? create() : &noDisplay;
}

} // namespace

void LumexDisplay::showError(const char* text) {
    platform::logError("link", "%s", text);
}

LumexDisplay& lumexDisplay() {
    static LumexDisplay* const own = openDisplay(); // lives as long as the program
    return lent ? *lent : *own;
}

void setLumexDisplay(LumexDisplay* display) {
    lent = display;
}
