#include "player/play/readaloud/readplaytrans.h"

namespace READPLAYTRANS2 {

void READPLAY_TRANS::Init(const PlayServices& services) {
    read_.Init(services);
    sequence_.Init(services, nullptr);
}

void READPLAY_TRANS::StartItem(int item) {
    item_ = item;
    post(EV_START);
}

void READPLAY_TRANS::Step() {
    read_.Step();
    sequence_.Step();
    post(EV_STEP);
}

void READPLAY_TRANS::OnStart() {
    if (item_ == kNoItem)
        read_.Start();
    else
        sequence_.PlayOnly(item_);
}

void READPLAY_TRANS::OnStop() {
    read_.Stop();
    sequence_.Stop();
}

} // namespace READPLAYTRANS2
