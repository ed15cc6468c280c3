#include "linkclient/display.h"

#include "platform/files/log.h"

namespace {

LumexDisplay noDisplay;
LumexDisplay* lent = nullptr;

} // namespace

void LumexDisplay::showError(const char* text) {
    platform::logError("link", "%s", text);
}

LumexDisplay& lumexDisplay() {
    return lent ? *lent : noDisplay;
}

void setLumexDisplay(LumexDisplay* display) {
    lent = display;
}
