#include "ui/core/wndcallback1.h"

#include "platform/core/messages.h"

XS_WNDCALLBACK_wndcallback1::~XS_WNDCALLBACK_wndcallback1() = default;

bool XS_WNDCALLBACK_wndcallback1::CallSlot(uint32_t slot) {
    const size_t count = handlers_.size(); // what a handler adds waits for the next message
    bool called = false;
    for (size_t i = 0; i < count; ++i) {
        const Handler& handler = handlers_[slot == WM_DESTROY ? count - 1 - i : i];
        if (handler.slot != slot)
            continue;
        handler.run();
        called = true;
    }
    return called;
}

void XS_WNDCALLBACK_wndcallback1::dropHandlers() {
    handlers_.clear();
    commands_.clear();
}

bool XS_WNDCALLBACK_wndcallback1::callCommand(int controlId, int code) {
    const size_t count = commands_.size();
    bool called = false;
    for (size_t i = 0; i < count; ++i) {
        const Command& command = commands_[i];
        if ((command.controlId != kAnyControl && command.controlId != controlId) ||
            (command.code != kAnyCode && command.code != code))
            continue;
        command.run();
        called = true;
    }
    return called;
}
