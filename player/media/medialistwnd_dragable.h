#pragma once
// Media lists whose rows can be dragged, where the user decides their order.

#include "base/transmachine.h"
#include "player/media/medialistwnd.h"

namespace MEDIALISTWND1 {

/// Drags through the desktop, which also reaches the tree.
class XS_MEDIALISTWND_DRAGABLE_OLE : public XS_MEDIALISTWND {
public:
    XS_MEDIALISTWND_DRAGABLE_OLE();

private:
    void onBeginDrag();
};

/// Drags within the program, by the messages of media_drag.h.
class XS_MEDIALISTWND_DRAGABLE : public XS_MEDIALISTWND {
public:
    XS_MEDIALISTWND_DRAGABLE();
    ~XS_MEDIALISTWND_DRAGABLE() override { DestroyWindow(); }

private:
    enum State { IDLE, DRAGGING, STATE_COUNT };
    enum Event { EV_BEGIN, EV_DROP, EV_CANCEL, EV_MOVE };

    void onBeginDrag();
    void onPointer();

    void begin();
    void move();
    void drop();
    void cancel();
    void end(uint32_t message);
    bool tellTarget(uint32_t message);

    /// Its data is the pointer's place on the screen.
    TRANS_MACHINE<XS_MEDIALISTWND_DRAGABLE, POINT> machine_{this};
    HWND target_ = 0;
};

} // namespace MEDIALISTWND1
