#pragma once

#include "ui/core/wndctrl1.h"

/// A hidden window that runs a function later, on the thread that made it. Destroying it drops
/// what is still posted.
class XS_POSTMESSAGEWND_postmessagewnd1 : public XS_WNDCTRL_wndctrl1 {
public:
    using Function = void (*)(void* context);

    XS_POSTMESSAGEWND_postmessagewnd1();

    void Register(HINSTANCE instance, Function function, void* context);
    bool Create();
    /// Once for each call. From any thread.
    void Post();

private:
    void onPosted();

    Function function_ = nullptr;
    void* context_ = nullptr;
};
