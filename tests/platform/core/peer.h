#pragma once
// What the tests ask of `message_peer`, a second program with one window.
#include "platform/core/messages.h"

enum PeerMessage : uint32_t {
    PEER_READY = WM_APP, ///< posted to the parent; wParam: the peer's window
    PEER_ADD,            ///< answers wParam + lParam
    PEER_CALL_BACK,      ///< sends PEER_ADD (lParam, 1) to window wParam, answers its answer
    PEER_CALL_OFTEN,     ///< posted; 1000 x PEER_ADD to wParam, then posts PEER_DONE to the parent
    PEER_DONE,           ///< wParam: number of right answers
    PEER_DIE,            ///< killed while it handles the message
    PEER_SLEEP,          ///< wParam milliseconds, then answers 7
    PEER_NAME_NUMBER,    ///< answers the number of "Test message"
    PEER_HOLD_BLOCK,     ///< opens the block "test" and writes 42 into it
    PEER_QUIT,           ///< ends with exit code wParam
};
