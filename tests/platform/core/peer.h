#pragma once
// What the tests ask of `message_peer`, a second program with one window.
#include "platform/core/messages.h"

enum PeerMessage : uint32_t {
    kPeerReady = WM_APP, ///< posted to the parent; wParam: the peer's window
    kPeerAdd,            ///< answers wParam + lParam
    kPeerCallBack,       ///< sends kPeerAdd (lParam, 1) to window wParam, answers its answer
    kPeerCallOften,      ///< posted; 1000 x kPeerAdd to wParam, then posts kPeerDone to the parent
    kPeerDone,           ///< wParam: number of right answers
    kPeerDie,            ///< killed while it handles the message
    kPeerSleep,          ///< wParam milliseconds, then answers 7
    kPeerNameNumber,     ///< answers the number of "Test message"
    kPeerHoldBlock,      ///< opens the block "test" and writes 42 into it
    kPeerQuit,           ///< ends with exit code wParam
};
