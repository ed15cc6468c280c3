#include "ui/core/postmessagewnd1.h"

XS_POSTMESSAGEWND_postmessagewnd1::XS_POSTMESSAGEWND_postmessagewnd1() {
    AddCallback(WM_USER, &XS_POSTMESSAGEWND_postmessagewnd1::onPosted);
}

void XS_POSTMESSAGEWND_postmessagewnd1::Register(HINSTANCE instance, Function function,
                                                 void* context) {
    function_ = function;
    context_ = context;
    RegisterClass(instance, u"PostMessageWnd1");
}

bool XS_POSTMESSAGEWND_postmessagewnd1::Create() {
    return CreateWithParentHwnd(0, u"", WS_POPUP, 0, 0, 0, 0, 0, 0, 100);
}

void XS_POSTMESSAGEWND_postmessagewnd1::Post() {
    if (const HWND window = GetHwnd())
        PostMessage(window, WM_USER, 0, 0);
}

void XS_POSTMESSAGEWND_postmessagewnd1::onPosted() {
    if (GetMessageId() == WM_USER && function_)
        function_(context_);
}
