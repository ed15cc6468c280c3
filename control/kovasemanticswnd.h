#pragma once

#include "control/link_event.h"
#include "ui/core/wndctrl1.h"

namespace KOVASEMANTICSWND1 {

class INTERFACECTRL {
public:
    virtual void OnNotice(LinkNotice notice, WPARAM wParam, LPARAM lParam) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// The hidden window that the link client tells its news.
class XS_KOVASEMANTICSWND : public XS_WNDCTRL_wndctrl1 {
public:
    XS_KOVASEMANTICSWND();
    void Register(HINSTANCE module, INTERFACECTRL* handler);
    bool Create();

private:
    void dispatch();

    INTERFACECTRL* handler_ = nullptr;
};

} // namespace KOVASEMANTICSWND1
