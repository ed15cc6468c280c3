#include "platform/window/accessible_widget.h"
#include "platform/window/backend.h"
#include "platform/window/controls.h"

using namespace platform;

void SetToolTip(HWND window, const char16_t* text) {
    if (Body* body = bodyOf(window))
        body->toolTip = toQt(text);
    nameWidget(window);
}

void SetToolTipSource(HWND window, std::u16string (*text)(void* context, POINT client),
                      void* context) {
    Body* body = bodyOf(window);
    if (!body)
        return;
    if (text)
        body->toolTipSource = [=](QPoint at) { return toQt(text(context, fromQt(at))); };
    else
        body->toolTipSource = nullptr;
}
